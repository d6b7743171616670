/*
 * Explains why a user can't join a campaign and which of the listed conditions fails. Both follow
 * from the reason code in the user's record, but the service's own message comes before the
 * translated text.
 */
import type { Campaign } from '@/activity/campaign'
import { $tr } from '@/locale'

const REASONS: Record<string, string> = {
  not_partner_line: 'campaign_reason_not_partner_line',
  no_weex_account: 'campaign_reason_no_weex_account',
  already_ran: 'campaign_reason_already_ran',
  user_inactive: 'campaign_reason_user_inactive',
  campaign_pool_exhausted: 'campaign_reason_pool_exhausted',
}

/** Which condition a reason is about. The others are met. */
const CONDITIONS = [
  { label: 'campaign_cond_partner', reasons: ['not_partner_line', 'user_inactive', 'too_old_account'] },
  { label: 'campaign_cond_weex', reasons: ['no_weex_account'] },
  { label: 'campaign_cond_first', reasons: ['already_ran'] },
]

export interface Eligibility {
  /** Why the user can't join; "" if nothing is in the way. */
  reason: string
  /**
   * False once the campaign is over, as linking an account would no longer help.
   */
  needsWeex: boolean
  /**
   * A code that no condition lists leaves all of them met, so there can be a reason without an
   * unmet condition.
   */
  conditions: { label: string; isMet: boolean }[]
}

export function readEligibility({ mayJoin, isOver, me }: Campaign): Eligibility {
  const code = me.line('not_eligible_reason')
  return {
    reason: mayJoin ? '' : me.line('not_eligible_msg') || $tr(reasonOf(code, isOver)),
    needsWeex: !mayJoin && !isOver && code === 'no_weex_account',
    conditions: CONDITIONS.map(({ label, reasons }) => ({ label, isMet: !reasons.includes(code) })),
  }
}

/**
 * The end of the campaign hides other reasons, except that the pool has run out. Codes without a
 * text of their own, such as too_old_account, get the general one.
 */
function reasonOf(code: string, isOver: boolean): string {
  if (isOver && code !== 'campaign_pool_exhausted') return 'campaign_reason_over'
  return REASONS[code] ?? 'campaign_reason_other'
}
