import { readonly, ref, shallowRef } from 'vue'
import { belongsToUser } from '@/session/userState'
import { trackClick } from '@/api/analytics'
import { campaignApi } from '@/api/campaign'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { sendOrFind } from '@/api/lostAnswer'
import { toast } from '@/platform/dialogs'
import { usePopupAnswer } from '@/ui/usePopupAnswer'
import { readCampaign, type Campaign } from './campaign'
import { fetchCampaign, useCampaignOffer } from './campaignOffer'

/** The campaign that the user has joined in this app: a reply that doesn't know that yet doesn't offer it again. */
const joined = shallowRef('')
/** Strategies that the user has chosen to start without joining. */
const skipped = new Set<string>()
belongsToUser(() => {
  joined.value = ''
  skipped.clear()
})
export const joinedCampaign = readonly(joined)

const joining = ref(false)
export const isJoining = readonly(joining)

export const takesPart = ({ enrolled, code }: Campaign) => enrolled || (code !== '' && code === joined.value)

/** Whether the user takes part now. If not, a message has said why. */
export async function joinCampaign(code: string): Promise<boolean> {
  if (joining.value || !code) return false
  trackClick('campaign_enroll_click', { campaign_code: code })
  joining.value = true
  try {
    await sendOrFind<unknown>(
      () => campaignApi.enroll(code),
      async () => readCampaign(await fetchCampaign(code))?.enrolled || null,
    )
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

/** The campaign that the user could no longer join after starting this strategy; null if the start costs nothing. */
function campaignAtStake(reply: unknown, strategyId: string): Campaign | null {
  const campaign = readCampaign(reply)
  if (!campaign?.mayJoin || takesPart(campaign)) return null
  const isListed = campaign.details.strategies.some((row) => fieldsOf(row).id('strategy_id') === strategyId)
  return isListed ? campaign : null
}

/**
 * Tells users who would lose the right to join the campaign by a start, and lets them join first. Other starts don't
 * wait for it.
 */
export function useJoinStep() {
  const { reply, get } = useCampaignOffer()
  const { open, ask, answer } = usePopupAnswer<'join' | 'skip'>()
  const title = ref('')

  async function ensureJoined(strategy: { id: string; title: string }): Promise<boolean> {
    const { id } = strategy
    if (skipped.has(id) || !campaignAtStake(reply.value, id)) return true
    const campaign = campaignAtStake(await get().catch(() => reply.value), id)
    if (!campaign) return true
    title.value = strategy.title
    const choice = await ask()
    if (choice === 'skip') skipped.add(id)
    if (choice !== 'join') return choice === 'skip'
    const hasJoined = await joinCampaign(campaign.code)
    if (hasJoined) toast('campaign_joined_toast', { icon: 'success' })
    return hasJoined
  }

  return { open, title, answer, ensureJoined }
}
