import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import { SURVEY_STAGES, type SurveyOrigin, type SurveyStage } from './survey'
import { storeForUser } from '@/session/userState'

/** How far the user is in the assessment: after a reload, or when his login has run out, he goes on from there. */
export interface SurveyDraft {
  /** How the assessment was opened. Another one begins anew. */
  opened: `${SurveyOrigin} ${SurveyStage}`
  stage: SurveyStage
  index: number
  /** By the question's id: the value of an option, those of several, or a number as typed. */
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
