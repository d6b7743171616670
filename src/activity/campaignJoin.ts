import { readonly, ref, shallowRef } from 'vue'
import { belongsToUser } from '@/account/userState'
import { trackClick } from '@/api/analytics'
import { campaignApi } from '@/api/campaign'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { toast } from '@/platform/dialogs'
import { usePopupAnswer } from '@/ui/usePopupAnswer'
import { readCampaign, type Campaign } from './campaign'
import { useCampaignOffer } from './campaignOffer'

/** The campaign that the user has joined here: a reply that doesn't know of it yet doesn't offer it to him again. */
const joined = shallowRef('')
/** Starts that he has chosen to make without joining. */
const skipped = new Set<string>()
belongsToUser(() => {
  joined.value = ''
  skipped.clear()
})
export const joinedCampaign = readonly(joined)

const joining = ref(false)
export const isJoining = readonly(joining)

export const takesPart = ({ enrolled, code }: Campaign) => enrolled || (code !== '' && code === joined.value)

/** Whether the user takes part now; if not, he has been told why. */
export async function joinCampaign(code: string): Promise<boolean> {
  if (joining.value || !code) return false
  trackClick('campaign_enroll_click', { campaign_code: code })
  joining.value = true
  try {
    await campaignApi.enroll(code)
    joined.value = code
    useCampaignOffer().expire()
    return true
  } catch (error) {
    showFailure(error)
    return false
  } finally {
    joining.value = false
  }
}

/**
 * Whoever starts one of the campaign's strategies before he has joined can no longer do so. This tells him, and lets
 * him join first. It goes by what the app knows of the campaign, so that no start waits for it.
 */
export function useJoinStep() {
  const { reply } = useCampaignOffer()
  const { open, ask, answer } = usePopupAnswer<'join' | 'skip'>()
  const title = ref('')

  async function ensureJoined(strategy: { id: string; title: string }): Promise<boolean> {
    const campaign = readCampaign(reply.value)
    if (!campaign?.mayJoin || takesPart(campaign) || skipped.has(strategy.id)) return true
    if (!campaign.details.strategies.some((row) => fieldsOf(row).id('strategy_id') === strategy.id))
      return true
    title.value = strategy.title
    const choice = await ask()
    if (choice === 'skip') skipped.add(strategy.id)
    if (choice !== 'join') return choice === 'skip'
    const hasJoined = await joinCampaign(campaign.code)
    if (hasJoined) toast('campaign_joined_toast', { icon: 'success' })
    return hasJoined
  }

  return { open, title, answer, ensureJoined }
}
