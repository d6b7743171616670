import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { surveyApi } from '@/api/survey'
import { open } from '@/platform/pages'
import { readPageUrl, type PageUrl } from '@/platform/pageTable'
import { storage } from '@/platform/storage'
import { storeForUser } from '@/session/userState'

/** The parts of the risk assessment, in order. */
export const SURVEY_STAGES = ['basic', 'experience_strategy', 'risk_assessment'] as const
export type SurveyStage = (typeof SURVEY_STAGES)[number]

/** Why the user takes the assessment. This decides what comes after it. */
export const SURVEY_ORIGINS = ['login', 'start_strategy', 'ask_ai', 'bind_weex', 'retest'] as const
export type SurveyOrigin = (typeof SURVEY_ORIGINS)[number]

/** How far the user is, and what that allows. */
export interface SurveyStatus {
  isCompleted: boolean
  latestSurveyId: string
  nextRequiredStage: string
  canStartStrategy: boolean
  canBindWeex: boolean
  stages: { stage: string; isCompleted: boolean; answeredQuestions: number }[]
}

/** What waits for the assessment: the start of a strategy, or the AI on a page. */
export interface SurveyStartContext {
  strategyId: string
  strategyName: string
  page?: PageUrl
}

const START_CONTEXT = 'survey-start-strategy-context'

/** Null if it can't be read. */
export async function fetchSurveyStatus(): Promise<SurveyStatus | null> {
  const data = unwrapData(await surveyApi.getStatus().catch(() => null))
  if (!isPlainObject(data)) return null
  const field = fieldsOf(data)
  return {
    isCompleted: field.flag('is_completed'),
    latestSurveyId: field.id('latest_survey_id'),
    nextRequiredStage: field.line('next_required_stage'),
    canStartStrategy: field.flag('can_start_strategy'),
    canBindWeex: field.flag('can_bind_weex'),
    stages: field.list('stages').map((row) => {
      const stage = fieldsOf(row)
      return {
        stage: stage.line('stage'),
        isCompleted: stage.flag('is_completed'),
        answeredQuestions: stage.number('answered_questions') ?? 0,
      }
    }),
  }
}

export function isSurveyStageCompleted(status: SurveyStatus | null, stage: SurveyStage): boolean {
  if (!status) return false
  return status.isCompleted || status.stages.some((entry) => entry.stage === stage && entry.isCompleted)
}

export const nextSurveyStage = (status: SurveyStatus, fallback: SurveyStage = 'basic'): SurveyStage =>
  SURVEY_STAGES.find((stage) => stage === status.nextRequiredStage) ?? fallback

/**
 * Opens the questions of a stage. What waits for them is remembered, even through a restart, and replaces what has
 * waited for an earlier assessment.
 */
export async function openSurveyQuestion(
  stage: SurveyStage,
  origin: SurveyOrigin,
  waiting?: Partial<SurveyStartContext>,
): Promise<void> {
  const context = toSurveyStartContext(waiting)
  if (isWaiting(context)) storeForUser(START_CONTEXT, context)
  else clearSurveyStartContext()
  await open('/pages/assessment/question', { stage, origin, ...context })
}

export function toSurveyStartContext(context: unknown): SurveyStartContext {
  const field = fieldsOf(context)
  const page = readPageUrl(field.line('page')) ?? undefined
  return { strategyId: field.id('strategyId'), strategyName: field.line('strategyName'), page }
}

export const isWaiting = ({ strategyId, strategyName, page }: SurveyStartContext) =>
  Boolean(strategyId || strategyName || page)

export const readSurveyStartContext = () => toSurveyStartContext(storage.get(START_CONTEXT))
export const clearSurveyStartContext = () => storage.remove(START_CONTEXT)
