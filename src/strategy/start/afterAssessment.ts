import { clearSurveyStartContext, type SurveyStartContext } from '@/account/survey'
import { hasEdits } from '@/session/useEditedForm'
import { back, backBeforeReload, goBackOrHome, leave, open, pages, redirect } from '@/platform/pages'
import { buildStrategyDetailUrl } from '@/strategy/card/detailPage'
import { goToStrategyPlaza } from '@/strategy/tabRequests'

/**
 * Continues what led to the assessment. It is waiting on the page below: a start with all of the user's settings, or
 * his wish to the AI. After a restart, only the strategy or the page is known.
 */
export async function goOnAfterAssessment(waiting: SurveyStartContext): Promise<void> {
  const { strategyId, strategyName, page } = waiting
  clearSurveyStartContext()
  if (page) return leave(page)
  if (!strategyId && !strategyName) return void (await goToStrategyPlaza())
  if (await backBeforeReload()) {
    // Users who came from a card have no page of the strategy below.
    const isThere = pages.value.at(-1)?.query.id === strategyId
    if (strategyId && !isThere) await open(buildStrategyDetailUrl(strategyId))
    return
  }
  if (await returnToStartPage(strategyId)) return
  await goBackOrHome(strategyId ? buildStrategyDetailUrl(strategyId) : '/pages/strategy/index')
}

/** Returns to the page where the user was setting up this start. False if there was none. */
async function returnToStartPage(strategyId: string): Promise<boolean> {
  const path = '/pages/strategy/start-strategy'
  const at = pages.value.findIndex((page) => page.path === path && page.query.id === strategyId)
  if (at >= 0) await back(pages.value.length - 1 - at)
  // After a reload, that page is gone, and only the form's texts are left.
  else if (hasEdits(path, strategyId)) await redirect(path, { id: strategyId })
  else return false
  return true
}
