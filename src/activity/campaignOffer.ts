import { computed } from 'vue'
import { sharedAnswer } from '@/account/sharedAnswer'
import { useExchangeStore } from '@/account/venue'
import { trackClick, trackCustom } from '@/api/analytics'
import { campaignApi } from '@/api/campaign'
import { unwrapData } from '@/api/reply'
import { open } from '@/platform/pages'
import { buildCampaignEntry, buildCampaignInvitation } from './campaign'

/** What the campaign is to this user. */
const current = sharedAnswer(async () => unwrapData(await campaignApi.current('', { silent: true })), {
  fresh: 60_000,
})
/** Both follow the language by themselves: the reply holds its texts in all. */
const entry = computed(() => buildCampaignEntry(current.answer.value))
const invitation = computed(() => buildCampaignInvitation(current.answer.value))

let shown = false

/** A failure leaves what is known. */
export async function loadCampaignEntry(): Promise<void> {
  if (useExchangeStore().isBitget) return
  await current.get().catch(() => null)
  if (shown || !entry.value?.code) return
  shown = true
  trackCustom('campaign_entry_show', { campaign_code: entry.value.code })
}

function openCampaignPage(code = entry.value?.code ?? ''): void {
  trackClick('campaign_entry_click', { campaign_code: code })
  // The user may come back as one who takes part.
  current.expire()
  void open('/pages/campaign/first-run/index', { code })
}

/** The campaign that is on, for whatever advertises it; `reply` changes with each answer of the service. */
export const useCampaignOffer = () => ({ reply: current.answer, entry, invitation, openCampaignPage })
