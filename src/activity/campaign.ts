import { fieldsOf, type Fields } from '@/api/fields'
import { inOwnLanguage } from '@/api/texts'
import { $tr } from '@/locale'

/** The campaign as the home tab advertises it. */
export interface CampaignEntry {
  code: string
  title: string
  /** The user's progress, or that he can take part. */
  badge: string
}

/** The popup that invites to the campaign. */
export interface CampaignInvitation {
  code: string
  title: string
  body: string
  stages: { amount: string; text: string }[]
}

const STAGE_1_DAYS = 5
const STAGE_2_DAYS = 10
const STAGE_AMOUNT = 10

/** The campaign of a reply; null once nothing can be earned by it. */
function openCampaign(reply: unknown) {
  const field = fieldsOf(reply)
  const campaign = fieldsOf(field.record('campaign'))
  const isOpen = campaign.value('status') === 'active' && campaign.value('enabled') !== false
  if (!isOpen || field.record('pool').exhausted === true) return null
  return {
    code: campaign.id('code'),
    name: campaign.line('name'),
    copy: fieldsOf(campaign.record('copy')),
    rule: fieldsOf(campaign.record('rule')),
    me: fieldsOf(field.record('me')),
  }
}

const daysOf = (place: Fields, name: string, otherwise: number) => place.number(name) || otherwise

const firstCopy = (copy: Fields, ...names: string[]) => copy.line(...names.flatMap(inOwnLanguage))

export function buildCampaignEntry(reply: unknown): CampaignEntry | null {
  const campaign = openCampaign(reply)
  if (!campaign) return null
  const { code, name, copy } = campaign
  const title = firstCopy(copy, 'popup_title', 'entry_title', 'page_title') || name
  return { code, title: title || $tr('campaign_title_fallback'), badge: badgeOf(campaign) }
}

function badgeOf({ me, rule }: { me: Fields; rule: Fields }): string {
  if (!me.flag('enrolled')) return me.flag('can_enroll') ? $tr('campaign_entry_can_enroll') : ''
  if (me.line('stage2_at', 'stage1_at')) return $tr('campaign_entry_pending')
  if (me.value('status') === 'pool_blocked') return ''
  const total = me.number('stage1_days') || daysOf(rule, 'stage1_days', STAGE_1_DAYS)
  return $tr('campaign_progress_days', { done: me.number('streak_days') ?? 0, total })
}

/** Null when the user can't take part. */
export function buildCampaignInvitation(reply: unknown): CampaignInvitation | null {
  const campaign = openCampaign(reply)
  if (!campaign?.code || !campaign.me.flag('can_enroll')) return null
  const { code, copy, rule } = campaign
  const bonus = rule.value('stage2_bonus_enabled') === false ? 0 : (rule.number('stage2_bonus_amount') ?? 0)
  return {
    code,
    title: firstCopy(copy, 'popup_title', 'page_title') || $tr('campaign_popup_default_title'),
    body: firstCopy(copy, 'popup_body', 'subtitle') || $tr('campaign_popup_default_desc'),
    stages: [
      {
        amount: (rule.line('stage1_amount') || String(STAGE_AMOUNT)).replace(/\.00$/, ''),
        text: $tr('campaign_popup_stage1', { days: daysOf(rule, 'stage1_days', STAGE_1_DAYS) }),
      },
      {
        amount: String((rule.number('stage2_amount') ?? STAGE_AMOUNT) + bonus),
        text: $tr('campaign_popup_stage2', { days: daysOf(rule, 'stage2_extra_days', STAGE_2_DAYS) }),
      },
    ],
  }
}
