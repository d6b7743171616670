import { computed, shallowRef } from 'vue'
import { belongsToUser } from '@/account/userState'
import { useExchangeStore } from '@/account/venue'
import { trackClick, trackCustom } from '@/api/analytics'
import { campaignApi } from '@/api/campaign'
import { unwrapData } from '@/api/reply'
import { currentSession } from '@/api/session'
import { open } from '@/platform/pages'
import { buildCampaignEntry, buildCampaignInvitation } from './campaign'

const ASK_EVERY = 60_000

const payload = shallowRef<unknown>(null)
/** Both speak the app's language: the reply holds its texts in all. */
const entry = computed(() => buildCampaignEntry(payload.value))
const invitation = computed(() => buildCampaignInvitation(payload.value))

/** What the campaign is to one user it may not be to the next. */
let asked = { session: -1, at: 0, answered: Promise.resolve() }
let shown = false

const askAgain = () => void (asked.session = -1)

belongsToUser(() => {
  asked = { session: -1, at: 0, answered: Promise.resolve() }
  payload.value = null
})

/** Asks anew after a minute, and at once for another user or after a visit. */
export function loadCampaignEntry(): Promise<void> {
  const session = currentSession()
  if (useExchangeStore().isBitget) return Promise.resolve()
  if (asked.session === session && Date.now() - asked.at < ASK_EVERY) return asked.answered
  const request = { session, at: Date.now(), answered: Promise.resolve() }
  request.answered = ask(() => request === asked)
  asked = request
  return request.answered
}

async function ask(wanted: () => boolean): Promise<void> {
  const reply = await campaignApi.current('', { silent: true }).catch(() => null)
  if (!wanted()) return
  payload.value = unwrapData(reply)
  if (shown || !entry.value?.code) return
  shown = true
  trackCustom('campaign_entry_show', { campaign_code: entry.value.code })
}

function openCampaignPage(code = entry.value?.code ?? ''): void {
  trackClick('campaign_entry_click', { campaign_code: code })
  // The user may come back as one who takes part.
  askAgain()
  void open('/pages/campaign/first-run/index', { code })
}

/** The campaign that is on, for whatever advertises it. */
export const useCampaignOffer = () => ({ payload, entry, invitation, openCampaignPage })
