import { readonly, ref, shallowRef } from 'vue'
import { belongsToUser } from '@/session/userState'
import { trackClick } from '@/api/analytics'
import { campaignApi } from '@/api/campaign'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { sendForSure } from '@/api/sendForSure'
import { currentToken } from '@/api/session'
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
    await sendForSure<unknown>(
      { what: 'campaign_btn_join', where: 'page.campaign.firstRun' },
      () => campaignApi.enroll(code),
      async () => {
        const campaign = readCampaign(await fetchCampaign(code))
        if (!campaign) throw new Error('no campaign')
        return campaign.enrolled || null
      },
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

interface StartedStrategy {
  id: string
  title: string
  /** The one that it copies: for the campaign, a copy counts like its original. */
  templateId?: string
}

/** The campaign that the user could no longer join after starting this strategy; null if the start costs nothing. */
function campaignAtStake(reply: unknown, { id, templateId }: StartedStrategy): Campaign | null {
  const campaign = readCampaign(reply)
  if (!campaign?.mayJoin || takesPart(campaign)) return null
  const listed = campaign.details.strategies.map((row) => fieldsOf(row).id('strategy_id'))
  return listed.some((it) => it === id || it === templateId) ? campaign : null
}

export type EnsureJoined = (isWanted?: () => boolean) => Promise<boolean>

/** In ms. A start waits this much longer for the campaign than for its own checks. */
const PATIENCE = 3000

/**
 * Lets users join the campaign before a start that would cost them the right to. Call `expectCampaign` when a start
 * begins, and the returned function after its first checks: it says whether the start may go on. Call it again right
 * before the start: the campaign may have become known while the user was reading. It doesn't ask about a start that
 * isn't `isWanted` any more.
 */
export function useJoinStep() {
  const { reply, get, expire } = useCampaignOffer()
  const { open, ask, answer } = usePopupAnswer<'join' | 'skip'>()
  const title = ref('')

  function expectCampaign(strategy: StartedStrategy): EnsureJoined {
    const { id } = strategy
    if (skipped.has(id) || !currentToken.value) return async () => true
    const known = get().catch(() => null)
    let patience: Promise<unknown> | undefined

    return async (isWanted = () => true) => {
      patience ??= new Promise((resolve) => setTimeout(resolve, PATIENCE))
      await Promise.race([known, patience])
      if (!isWanted()) return false
      const campaign = campaignAtStake(reply.value, strategy)
      if (!campaign || skipped.has(id)) return true
      title.value = strategy.title
      const choice = await ask()
      if (choice === 'skip') skipped.add(id)
      if (choice !== 'join') return choice === 'skip'
      const hasJoined = await joinCampaign(campaign.code)
      if (hasJoined) toast('campaign_joined_toast', { icon: 'success' })
      return hasJoined
    }
  }

  /** After a start, the user can no longer join, or has begun to make progress. */
  const noteStart = expire

  return { open, title, answer, expectCampaign, noteStart }
}
