/*
 * Loads the campaign for the page and keeps it up to date. A reply that the app already holds is
 * shown first if it fits the address, and joining a campaign triggers a reload. Campaign and title
 * are computed from the latest reply.
 */
import { computed, watch } from 'vue'
import { campaignText, readCampaign } from '@/activity/campaign'
import { joinedCampaign, takesPart } from '@/activity/campaignJoin'
import { fetchCampaign, useCampaignOffer } from '@/activity/campaignOffer'
import { currentToken } from '@/api/session'
import { $tr } from '@/locale'
import { usePage } from '@/platform/pages'
import { strategyDeeds } from '@/session/strategyDeeds'
import { useLoaded } from '@/ui/useLoaded'

/** The page's campaign: the one in its address, or else the current one. */
export function useFirstRun() {
  const asked = usePage().query.code?.trim() ?? ''
  // Anything but letters, digits, "_" and "-" counts as no code: "first-run" passes, "a/b"
  // doesn't.
  let code = /^[\w-]+$/.test(asked) ? asked : ''
  const known = useCampaignOffer().reply.value
  const knownCode = readCampaign(known)?.code

  const loaded = useLoaded(
    async () => {
      const reply = await fetchCampaign(code)
      // Keeps the code of the campaign that came, so that later reloads ask for the same one even
      // if the address named none.
      code = readCampaign(reply)?.code || code
      return { reply }
    },
    {
      about: () => currentToken.value !== '',
      outdatedBy: strategyDeeds,
      initial: knownCode && (!code || code === knownCode) ? { reply: known } : null,
    },
  )
  watch(joinedCampaign, () => void loaded.reload())

  const campaign = computed(() => {
    const found = readCampaign(loaded.data?.reply)
    // takesPart decides on enrolled here, in place of the value read from the reply.
    return found && { ...found, enrolled: takesPart(found) }
  })
  const title = computed(
    () =>
      (campaign.value && (campaignText(campaign.value, 'page_title') || campaign.value.name)) ||
      $tr('campaign_title_fallback'),
  )

  return { loaded, campaign, title }
}
