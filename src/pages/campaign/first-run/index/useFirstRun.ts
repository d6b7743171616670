import { computed, ref, shallowRef } from 'vue'
import { campaignText, readCampaign } from '@/activity/campaign'
import { joinCampaign } from '@/activity/campaignOffer'
import { belongsToUser } from '@/account/userState'
import { trackClick } from '@/api/analytics'
import { campaignApi } from '@/api/campaign'
import { showFailure } from '@/api/failure'
import { unwrapData } from '@/api/reply'
import { currentToken } from '@/api/session'
import { $tr } from '@/locale'
import { usePage } from '@/platform/pages'
import { useLoaded } from '@/ui/useLoaded'

/** The campaign that the user has joined here. A reply that knows nothing of it yet doesn't offer it to him again. */
const joined = shallowRef('')
belongsToUser(() => (joined.value = ''))

/** The campaign of the page, and how the user joins it. */
export function useFirstRun() {
  const asked = usePage().query.code?.trim() ?? ''
  let code = /^[\w-]+$/.test(asked) ? asked : ''
  const loaded = useLoaded(
    async () => {
      const reply = unwrapData(await campaignApi.current(code))
      code = readCampaign(reply)?.code || code
      return { reply }
    },
    { about: () => currentToken.value !== '' },
  )

  const campaign = computed(() => {
    const known = readCampaign(loaded.data?.reply)
    if (known && known.code !== '' && known.code === joined.value) known.enrolled = true
    return known
  })
  const title = computed(
    () =>
      (campaign.value && (campaignText(campaign.value, 'page_title') || campaign.value.name)) ||
      $tr('campaign_title_fallback'),
  )

  const joining = ref(false)

  /** Whether the user takes part now; if not, he has been told why. */
  async function join(): Promise<boolean> {
    if (joining.value || !code) return false
    trackClick('campaign_enroll_click', { campaign_code: code })
    joining.value = true
    try {
      await joinCampaign(code)
      joined.value = code
      return true
    } catch (error) {
      showFailure(error)
      return false
    } finally {
      joining.value = false
      // Also after a failure: the answer may have been lost, or the user may no longer join.
      void loaded.reload()
    }
  }

  return { loaded, campaign, title, joining, join }
}

export type FirstRun = ReturnType<typeof useFirstRun>
