import { fieldsOf, type Fields } from '@/api/fields'
import { compactBody } from '@/api/reply'
import { inOwnLanguage } from '@/api/texts'
import { $tr } from '@/locale'
import { formatTrimmedNumber } from '@/ui/format'

/** What the two stages of a campaign ask for and pay. Amounts are in USDT, as the service writes them. */
export interface CampaignTerms {
  days: [number, number]
  /** For how long strategies must run: days, unless the service gives this user hours. */
  hours: [number, number]
  /** The trading fees that the first stage also asks for. */
  fee: string
  amounts: [string, string]
  /** Paid on top of the second amount. */
  bonus: number
}

/** The campaign for users who run a strategy for the first time, and how this user is doing in it. */
export interface Campaign {
  code: string
  name: string
  about: string
  copy: Fields
  /** It is worth advertising. */
  isOpen: boolean
  /** Nothing more can be earned, for example because the prize money is spent. */
  isOver: boolean
  isSpent: boolean
  /** For everybody. */
  rule: CampaignTerms
  /** For this user. */
  terms: CampaignTerms
  enrolled: boolean
  /** The service doesn't turn this user down. */
  mayJoin: boolean
  /** The service says outright that the user can join. */
  isInvited: boolean
  me: Fields
  pool: Fields
  /** Only the campaign's own page reads these. */
  details: { endAt: string; rule: Fields; strategies: unknown[]; standing: Record<string, unknown> }
}

/** Null when there is no campaign. */
export function readCampaign(reply: unknown): Campaign | null {
  const field = fieldsOf(reply)
  const record = field.record('campaign')
  if (Object.keys(record).length === 0) return null
  const campaign = fieldsOf(record)
  const status = campaign.line('status')
  const rule = campaign.record('rule')
  const standing = field.record('me')
  const me = fieldsOf(standing)
  const pool = fieldsOf(field.value('pool') ? field.record('pool') : me.record('pool'))
  const isSpent = pool.flag('exhausted') || status === 'budget_exhausted'
  const isOver = isSpent || status === 'ended' || status === 'disabled'
  return {
    code: campaign.id('code'),
    name: campaign.line(...inOwnLanguage('name')),
    about: campaign.line(...inOwnLanguage('description')),
    copy: fieldsOf(campaign.record('copy')),
    isOpen: status === 'active' && campaign.value('enabled') !== false && !isSpent,
    isOver,
    isSpent,
    rule: readTerms(rule),
    terms: readTerms({ ...rule, ...compactBody(standing) }),
    enrolled: me.flag('enrolled'),
    mayJoin: me.value('can_enroll') !== false && !isOver,
    isInvited: me.flag('can_enroll'),
    me,
    pool,
    details: {
      endAt: campaign.line('end_at'),
      rule: fieldsOf(rule),
      strategies: field.list('strategies'),
      standing,
    },
  }
}

function readTerms(record: object): CampaignTerms {
  const field = fieldsOf(record)
  const positive = (name: string, otherwise: number) => Math.max(0, field.number(name) ?? 0) || otherwise
  const days: CampaignTerms['days'] = [positive('stage1_days', 5), positive('stage2_extra_days', 10)]
  const pays = field.value('stage2_bonus_enabled') !== false
  return {
    days,
    hours: [positive('stage1_runtime_hours', 24 * days[0]), positive('stage2_runtime_hours', 24 * days[1])],
    fee: amountText(field.line('stage1_fee') || '3'),
    amounts: [
      amountText(field.line('stage1_amount') || '10'),
      amountText(field.line('stage2_amount') || '10'),
    ],
    bonus: pays ? (field.number('stage2_bonus_amount') ?? 0) : 0,
  }
}

/** "10U", or "10 USDT" in English; an unknown amount gets no unit. */
export const rewardText = (amount: string) =>
  /\d/.test(amount) ? $tr('campaign_amount', { amount }) : amount

/** Whole amounts come as 10 or "10.00". */
export const amountText = (amount: string) => amount.replace(/\.00$/, '')

/** What each stage pays, the second with its bonus. */
export const rewardsOf = ({ amounts: [first, second], bonus }: CampaignTerms): [string, string] => [
  first,
  bonus ? formatTrimmedNumber(Number(second) + bonus) : second,
]

/** The first of these texts that the campaign has, in the app's language if possible. */
export const campaignText = ({ copy }: Campaign, ...names: string[]) =>
  copy.line(...names.flatMap(inOwnLanguage))
