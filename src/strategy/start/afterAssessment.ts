import { clearSurveyStartContext, type SurveyStartContext } from '@/account/survey'
import { goBackOrHome } from '@/platform/pages'
import { buildStrategyDetailUrl } from '@/strategy/card/detailPage'
import { goToStrategyPlaza } from '@/strategy/tabRequests'
import { returnToStartPage } from './startDraft'

/**
 * The start that led to the assessment waits on the page below, with all that the user has set. After a restart only
 * its strategy is known.
 */
export async function goOnAfterAssessment({ strategyId, strategyName }: SurveyStartContext): Promise<void> {
  clearSurveyStartContext()
  if (await returnToStartPage(strategyId)) return
  if (strategyId) await goBackOrHome(buildStrategyDetailUrl(strategyId))
  else if (strategyName) await goBackOrHome('/pages/strategy/index')
  else await goToStrategyPlaza()
}
