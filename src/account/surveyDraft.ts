import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import { SURVEY_STAGES, type SurveyOrigin, type SurveyStage } from './survey'
import { storeForUser } from '@/session/userState'

/** The user's progress in the assessment. After a reload or a new login, it continues from there. */
export interface SurveyDraft {
  /** How the assessment was opened. If that differs, it starts over. */
  opened: `${SurveyOrigin} ${SurveyStage}`
  stage: SurveyStage
  index: number
  /** By the question's id: the value of an option, several values, or a number as it was typed. */
  answers: Readonly<Record<string, string | string[]>>
  stageComplete: boolean
}

const KEY = 'survey-draft'

export function readSurveyDraft(): SurveyDraft | null {
  const draft = storage.get(KEY) as SurveyDraft | undefined
  const isWhole = isPlainObject(draft) && SURVEY_STAGES.includes(draft.stage) && isPlainObject(draft.answers)
  return isWhole ? draft : null
}

export const keepSurveyDraft = (draft: SurveyDraft) => storeForUser(KEY, draft)
export const forgetSurveyDraft = () => storage.remove(KEY)
