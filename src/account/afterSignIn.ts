import { back, pages, redirect, switchTab } from '@/platform/pages'
import type { PagePath } from '@/platform/pageTable'
import { hasFormDraft } from '@/session/formDraft'
import { lacksPassword } from '@/session/loginReply'
import { PASSWORD_PAGE } from '@/session/missingPassword'
import { fetchSurveyStatus, isSurveyStageCompleted } from './survey'
import { readSurveyDraft } from './surveyDraft'
import type { Profile } from '@/session/userInfo'
import { goBackSignedIn } from './wayBack'

const HOME = '/pages/index/index'
const ASSESSMENT = '/pages/assessment/question'

/**
 * Where users go after signing in: back to what needed the login, or else home. Questions for new users come only when
 * something needs the answers.
 */
export async function routeAfterSignIn(user: Profile): Promise<void> {
  if (lacksPassword(user)) await redirect(PASSWORD_PAGE)
  else if (isUnfinished(pages.value.at(-2)?.path)) await back()
  else if (await goBackSignedIn()) return
  else if (await isAssessmentDue()) await openFirstAssessment(redirect)
  else await switchTab(HOME)
}

/** Whether the user had started something on this page before the login. */
const isUnfinished = (page?: PagePath) =>
  page !== undefined && (page === ASSESSMENT ? readSurveyDraft() !== null : hasFormDraft(page))

/** New users see a welcome before the assessment. */
export async function routeAfterPasswordSet(): Promise<void> {
  if (await goBackSignedIn()) return
  if (await isAssessmentDue()) await redirect('/pages/first-login/index')
  else await switchTab(HOME)
}

export const openFirstAssessment = (go: typeof redirect) =>
  go(ASSESSMENT, { stage: 'basic', origin: 'login' })

/** If the status can't be read, users go on without the assessment. */
async function isAssessmentDue(): Promise<boolean> {
  const status = await fetchSurveyStatus()
  return status !== null && !isSurveyStageCompleted(status, 'basic')
}
