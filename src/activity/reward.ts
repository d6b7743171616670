/*
 * Turns the service's reply to a claim into a verdict, a count, rows to show and a reason for
 * failure. `readClaimReply` reads the reply as a whole and has `buildRewardClaimRow` make one row
 * per item; both judge an item by the same flags, so the count taken from items agrees with the
 * rows.
 */
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { anyFlag } from './status'

/** The result of claiming one reward, with texts that are ready to show. */
export interface RewardClaimRow {
  rewardLabel: string
  /** Lowers trading fees. Any other reward is money to trade with. */
  coupon: boolean
  /**
   * Empty if the service gives none or zero; `amountUnit` is then empty too.
   */
  amount: string
  amountUnit: string
  claimed: boolean
  description: string
  validityText: string
}

/**
 * A reward claimed earlier counts as well, so repeating a claim can still succeed.
 */
const isClaimedResult = (item: unknown) =>
  anyFlag(item, 'claimed', 'success', 'received', 'reward_claimed', 'already_claimed')

/**
 * Coupons are tested first, so a type of "coupon_gift" is a coupon. The name is only the label if
 * neither test matches.
 */
function rewardKind(type: string, name: string): string {
  if (/coupon/i.test(type) || /抵扣|Coupon/.test(name)) return $tr('activity_reward_pages_text10')
  if (/credit|gift/i.test(type) || /赠金|体验金/.test(name)) return $tr('activity_reward_pages_text11')
  return name || $tr('activity_reward_pages_text12')
}

export function buildRewardClaimRow(item: unknown): RewardClaimRow {
  const field = fieldsOf(item)
  const claim = fieldsOf(field.record('reward_claim'))
  // The nested claim goes before the item for type and name; the texts below go the other way
  // round.
  const either = (...names: string[]) => claim.line(...names) || field.line(...names)

  const rewardLabel = rewardKind(either('bonus_type'), either('bonus_name'))
  // The kind is recognised by its translated label, so that text must differ from the other
  // labels.
  const coupon = rewardLabel === $tr('activity_reward_pages_text10')
  // An empty text also converts to 0, so it is passed over like "0.00" and the item's own amount
  // gets its turn.
  const amount = [claim, field].map((it) => it.line('bonus_amount')).find((text) => Number(text) !== 0) ?? ''
  const claimed = isClaimedResult(item)
  return {
    rewardLabel,
    coupon,
    amount,
    amountUnit: amount && 'USDT',
    claimed,
    description:
      field.line('description', 'desc') ||
      claim.line('description', 'desc') ||
      $tr(`activity_success_popup_reward_${coupon ? 'coupon' : 'credit'}_desc`),
    validityText:
      field.line('validity_text') ||
      claim.line('validity_text') ||
      (claimed
        ? $tr('activity_success_popup_reward_validity', { days: coupon ? 30 : 7 })
        : field.line('error', 'message', 'msg') || $tr('activity_reward_pages_text5')),
  }
}

export interface ClaimReply {
  /** Something was claimed. */
  succeeded: boolean
  count: number
  rows: RewardClaimRow[]
  /** Why nothing was claimed, if the service says so. */
  reason: string
}

export function readClaimReply(reply: unknown): ClaimReply {
  const data = unwrapData(reply)
  const field = fieldsOf(data)
  const items = field.list('items')
  const stated = field.number('success_count', 'claimed_count', 'received_count')
  // A stated 0 stands, even if items look claimed. Only a missing or negative count is replaced by
  // counting them.
  const count = stated !== null && stated >= 0 ? stated : items.filter(isClaimedResult).length
  return {
    succeeded: count > 0 || (stated === null && anyFlag(data, 'claimed', 'success', 'received')),
    count,
    rows: items.map(buildRewardClaimRow),
    reason: reasonOf(data) || (items.map(reasonOf).find(Boolean) ?? '') || reasonOf(reply),
  }
}

/** Ignores "ok" and the like, which aren't reasons. */
function reasonOf(record: unknown): string {
  const field = fieldsOf(record)
  const texts = ['error', 'message', 'msg', 'reject_reason'].map((name) => field.line(name))
  return texts.find((text) => text && !/^(success|ok)$/i.test(text)) ?? ''
}
