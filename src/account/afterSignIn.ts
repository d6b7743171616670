import { fieldsOf } from '@/api/fields'
import { redirect, switchTab } from '@/platform/pages'
import { PASSWORD_PAGE } from './missingPassword'
import { fetchSurveyStatus, isSurveyStageCompleted } from './survey'
import type { Profile } from './userInfo'

const HOME = '/pages/index/index'

/** Where a user goes who has just signed in: whatever he was doing before, he may be another one now. */
export async function routeAfterSignIn(user: Profile): Promise<void> {
  if (fieldsOf(user).flag('need_set_password')) await redirect(PASSWORD_PAGE)
  else if (await isAssessmentDue()) await openFirstAssessment(redirect)
  else await switchTab(HOME)
}

/** A new user is welcomed before the assessment. */
export async function routeAfterPasswordSet(): Promise<void> {
  if (await isAssessmentDue()) await redirect('/pages/first-login/index')
  else await switchTab(HOME)
}

export const openFirstAssessment = (go: typeof redirect) =>
  go('/pages/assessment/question', { stage: 'basic', origin: 'login' })

/** A status that can't be read holds nobody up. */
async function isAssessmentDue(): Promise<boolean> {
  const status = await fetchSurveyStatus()
  return status !== null && !isSurveyStageCompleted(status, 'basic')
}
