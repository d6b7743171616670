import { $tr } from '@/locale'
import { campaignText, readCampaign, rewardsOf, type Campaign } from './campaign'

/** The campaign as the home tab advertises it. */
export interface CampaignEntry {
  code: string
  title: string
  /** The user's progress, or an invitation to take part. */
  badge: string
}

/** The popup that invites to the campaign. */
export interface CampaignInvitation {
  code: string
  title: string
  body: string
  stages: { amount: string; text: string }[]
  /** What the first stage asks for besides its days; "" if nothing. */
  condition: string
}

/** Null once the campaign pays nothing more. Whether a visitor can take part isn't known. */
export function buildCampaignEntry(reply: unknown, isVisitor = false): CampaignEntry | null {
  const campaign = readCampaign(reply)
  if (!campaign?.isOpen) return null
  const title = campaignText(campaign, 'popup_title', 'entry_title', 'page_title') || campaign.name
  return {
    code: campaign.code,
    title: title || $tr('campaign_title_fallback'),
    badge: isVisitor ? '' : badgeOf(campaign),
  }
}

function badgeOf({ enrolled, isInvited, me, terms }: Campaign): string {
  if (!enrolled) return isInvited ? $tr('campaign_entry_can_enroll') : ''
  if (me.line('stage2_at', 'stage1_at')) return $tr('campaign_entry_pending')
  if (me.value('status') === 'pool_blocked') return ''
  return $tr('campaign_progress_days', { done: me.number('streak_days') ?? 0, total: terms.days[0] })
}

/** Null when the user can't take part. */
export function buildCampaignInvitation(reply: unknown): CampaignInvitation | null {
  const campaign = readCampaign(reply)
  if (!campaign?.isOpen || !campaign.code || !campaign.isInvited) return null
  const { days, fee } = campaign.terms
  const [first, second] = rewardsOf(campaign.terms)
  return {
    code: campaign.code,
    title: campaignText(campaign, 'popup_title', 'page_title') || $tr('campaign_popup_default_title'),
    body: campaignText(campaign, 'popup_body', 'subtitle') || $tr('campaign_popup_default_desc'),
    stages: [
      { amount: first, text: $tr('campaign_popup_stage1', { days: days[0] }) },
      { amount: second, text: $tr('campaign_popup_stage2', { days: days[1] }) },
    ],
    condition: Number(fee) === 0 ? '' : $tr('campaign_popup_fee', { fee }),
  }
}
