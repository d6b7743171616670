import { clearSurveyStartContext, type SurveyStartContext } from '@/account/survey'
import { backBeforeReload, goBackOrHome, open, pages } from '@/platform/pages'
import { buildStrategyDetailUrl } from '@/strategy/card/detailPage'
import { goToStrategyPlaza } from '@/strategy/tabRequests'
import { returnToStartPage } from './startDraft'

/**
 * The start that led to the assessment waits on the page below, with all that the user has set. After a restart only
 * its strategy is known.
 */
export async function goOnAfterAssessment({ strategyId, strategyName }: SurveyStartContext): Promise<void> {
  clearSurveyStartContext()
  if (!strategyId && !strategyName) return void (await goToStrategyPlaza())
  if (await backBeforeReload()) {
    // Who came from a card has no page of the strategy below.
    const isThere = pages.value.at(-1)?.query.id === strategyId
    if (strategyId && !isThere) await open(buildStrategyDetailUrl(strategyId))
    return
  }
  if (await returnToStartPage(strategyId)) return
  await goBackOrHome(strategyId ? buildStrategyDetailUrl(strategyId) : '/pages/strategy/index')
}
