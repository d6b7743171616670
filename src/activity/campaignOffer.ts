import { computed, watch } from 'vue'
import { useWeexConnection } from '@/account/weexConnection'
import { sharedAnswer } from '@/session/sharedAnswer'
import { useExchangeStore } from '@/session/venue'
import { trackClick, trackCustom } from '@/api/analytics'
import { campaignApi } from '@/api/campaign'
import { currentToken } from '@/api/session'
import { unwrapData } from '@/api/reply'
import { open } from '@/platform/pages'
import { readCampaign } from './campaign'
import { buildCampaignEntry, buildCampaignInvitation } from './campaignEntry'

const current = sharedAnswer(async () => unwrapData(await campaignApi.current()), {
  fresh: 60_000,
})
// Only users with an account can join.
watch(() => useWeexConnection().changes, current.expire, { flush: 'sync' })

/** The reply holds its texts in all languages, so both follow a change of language. */
const entry = computed(() => buildCampaignEntry(current.answer.value, !currentToken.value))
const invitation = computed(() => buildCampaignInvitation(current.answer.value))

let shown = false

/** After a failure the last answer stays. */
export async function loadCampaignEntry(): Promise<void> {
  if (useExchangeStore().isBitget) return
  await current.get().catch(() => null)
  if (shown || !entry.value?.code) return
  shown = true
  trackCustom('campaign_entry_show', { campaign_code: entry.value.code })
}

function openCampaignPage(code = entry.value?.code ?? ''): void {
  trackClick('campaign_entry_click', { campaign_code: code })
  // The user may join on the page that opens.
  current.expire()
  void open('/pages/campaign/first-run/index', { code })
}

/** A campaign by its code, or the one that is on now. The home tab's entry follows the answer. */
export async function fetchCampaign(code: string): Promise<unknown> {
  const reply = unwrapData(await campaignApi.current(code))
  const campaign = readCampaign(reply)
  if (campaign?.isOpen || campaign?.code === readCampaign(current.answer.value)?.code) current.keep(reply)
  return reply
}

/** The current campaign. `reply` changes with each answer of the service. */
export const useCampaignOffer = () => ({
  reply: current.answer,
  entry,
  invitation,
  openCampaignPage,
  /** Asks again if the last answer is old, or from before the user signed in. */
  get: current.get,
  expire: current.expire,
})
