/*
 * Combines the survey status, the last result and the stored profile into one label and one next
 * step. A status, if there is one, decides alone whether the assessment is done; the result
 * decides only without it.
 */
import {
  fetchSurveyStatus,
  nextSurveyStage,
  type SurveyOrigin,
  type SurveyStage,
  type SurveyStatus,
} from '@/account/survey'
import { fetchSurveyResult, userTypeOf, type SurveyResult } from '@/account/surveyResult'
import { getUserInfo } from '@/session/userInfo'

/** The result of the user's risk assessment, and how to continue. */
interface Assessment {
  label: string
  next: { stage?: SurveyStage; origin: SurveyOrigin }
}

/** Null if the service doesn't say. */
export async function fetchAssessment(): Promise<Assessment | null> {
  // Only a failure of the result is caught here. The status must come as null by itself when it
  // fails, or the whole call would reject.
  const [status, result] = await Promise.all([fetchSurveyStatus(), fetchSurveyResult().catch(() => null)])
  return status || result ? describe(status, result) : null
}

function describe(status: SurveyStatus | null, result: SurveyResult | null): Assessment {
  const type = result ? userTypeOf(result) : ''
  const isDone = status
    ? status.isCompleted || status.latestSurveyId !== '' || status.canBindWeex
    : type !== ''
  // This comes before any known type is used, so an old result such as "Old" doesn't hide a survey
  // that is still under way.
  if (status && !isDone && hasBegun(status)) {
    return { label: 'mine_index_pages_text92', next: { stage: nextSurveyStage(status), origin: 'login' } }
  }
  const known = isDone && (type || userTypeOf(getUserInfo()))
  return { label: known || 'mine_index_pages_text49', next: { origin: 'retest' } }
}

const hasBegun = ({ canStartStrategy, nextRequiredStage, stages }: SurveyStatus) =>
  canStartStrategy ||
  !['', 'basic'].includes(nextRequiredStage) ||
  stages.some((stage) => stage.isCompleted || stage.answeredQuestions > 0)
