import { fieldsOf } from '@/api/fields'
import { compactBody, isPlainObject, unwrapData } from '@/api/reply'
import { currentSession } from '@/api/session'
import { surveyApi } from '@/api/survey'
import { storage } from '@/platform/storage'
import { saveUserInfo } from '@/session/userInfo'
import { storeForUser } from '@/session/userState'

/** The assessment's result for the user, as the service sent it. */
export type SurveyResult = Readonly<Record<string, unknown>>

const KEY = 'survey-result'

export function readSurveyResult(): SurveyResult | null {
  const result = storage.get(KEY)
  return isPlainObject(result) ? result : null
}

export const keepSurveyResult = (result: SurveyResult) => storeForUser(KEY, result)

/** The user's type or, failing that, the level of risk. */
export const userTypeOf = (result: SurveyResult) =>
  fieldsOf(result).line('user_type_display', 'user_type', 'risk_level', 'risk_personality', 'user_level')

const hasUserType = (result: SurveyResult) => fieldsOf(result).line('user_type_display', 'user_type') !== ''

export const descriptionOf = (result: SurveyResult) =>
  fieldsOf(result).line(
    'result_description',
    'result_desc',
    'description',
    'risk_level_description',
    'user_level_description',
    'ai_comment',
  )

/** Copies the user's type to the profile, where other screens find it. */
export function saveSurveyProfileFields(result: SurveyResult): void {
  const field = fieldsOf(result)
  const type = field.line('user_type_display')
  const result_description = field.line('result_description')
  saveUserInfo(compactBody({ user_type_display: type, userTypeDisplay: type, result_description }))
}

/**
 * The service's result counts, unless its reply to the last answers had more. Null if neither says anything about the
 * user.
 */
export async function fetchSurveyResult(): Promise<SurveyResult | null> {
  const session = currentSession()
  const reply = unwrapData(await surveyApi.getLatest())
  const kept = readSurveyResult()
  if (!isPlainObject(reply) || !(kept ? hasUserType(reply) : userTypeOf(reply) || descriptionOf(reply)))
    return kept
  if (session === currentSession()) {
    keepSurveyResult(reply)
    saveSurveyProfileFields(reply)
  }
  return reply
}
