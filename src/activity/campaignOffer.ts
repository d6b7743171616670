import { computed } from 'vue'
import { sharedAnswer } from '@/account/sharedAnswer'
import { useExchangeStore } from '@/account/venue'
import { trackClick, trackCustom } from '@/api/analytics'
import { campaignApi } from '@/api/campaign'
import { unwrapData } from '@/api/reply'
import { open } from '@/platform/pages'
import { buildCampaignEntry, buildCampaignInvitation } from './campaignEntry'

const current = sharedAnswer(async () => unwrapData(await campaignApi.current('', { silent: true })), {
  fresh: 60_000,
})
/** The reply holds its texts in all languages, so both follow a change of language. */
const entry = computed(() => buildCampaignEntry(current.answer.value))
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
  // The user may take part by the time he comes back.
  current.expire()
  void open('/pages/campaign/first-run/index', { code })
}

export async function joinCampaign(code: string): Promise<void> {
  await campaignApi.enroll(code)
  current.expire()
}

/** The current campaign. `reply` changes with each answer of the service. */
export const useCampaignOffer = () => ({ reply: current.answer, entry, invitation, openCampaignPage })
