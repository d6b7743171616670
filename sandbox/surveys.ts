import { DEMO_ID, MIKA_ID } from './accounts.ts'
import { PROFILES, QUESTIONS, STAGES, type Stage } from './data/survey.ts'
import { scenarioOf } from './scenarios.ts'
import { worldState, type World } from './world.ts'

export type Answer = number | number[]

export interface Survey {
  id: string
  takenAt: string
  /** By the question's number. */
  answers: Map<number, Answer>
}

const demoSurvey: Survey = {
  id: '3001',
  takenAt: '2026-10-02T09:30:00.000Z',
  answers: new Map(
    QUESTIONS.map(({ type }, i) => [
      i + 1,
      type === 'number' ? 2000 : type === 'multiple' ? [2, 3] : 2 + (i % 2),
    ]),
  ),
}

/** By user, all surveys, the latest last. */
const surveys = worldState(
  () => new Map<string, Survey[]>([DEMO_ID, MIKA_ID].map((userId) => [userId, [demoSurvey]])),
)

/** A user who is told to take the assessment again has none of the earlier surveys. */
const keyOf = (world: World, userId: string) =>
  scenarioOf(world).survey === 'open' ? `${userId} anew` : userId

export const surveysOf = (world: World, userId: string) => surveys(world).get(keyOf(world, userId)) ?? []

export const answersOf = (survey: Survey | undefined, stage: Stage) =>
  QUESTIONS.flatMap((question, i) => (question.stage === stage && survey?.answers.has(i + 1) ? [i + 1] : []))

export const isStageDone = (survey: Survey | undefined, stage: Stage) =>
  QUESTIONS.every(
    (question, i) => question.stage !== stage || question.optional || survey?.answers.has(i + 1),
  )

export function isSurveyDone(world: World, userId: string): boolean {
  const latest = surveysOf(world, userId).at(-1)
  return STAGES.every((stage) => isStageDone(latest, stage))
}

/** Whether the user may start strategies. The last stage isn't needed for that. */
export function canStartStrategy(world: World, userId: string): boolean {
  const latest = surveysOf(world, userId).at(-1)
  return isStageDone(latest, 'basic') && isStageDone(latest, 'experience_strategy')
}

/** Adds answers to an unfinished survey. After a finished one, a new survey begins with its answers. */
export function saveAnswers(world: World, userId: string, answers: Map<number, Answer>): Survey {
  const all = surveysOf(world, userId)
  const latest = all.at(-1)
  if (latest && !STAGES.every((stage) => isStageDone(latest, stage))) {
    for (const [number, answer] of answers) latest.answers.set(number, answer)
    return latest
  }
  const made = {
    id: String(3002 + all.length),
    takenAt: new Date().toISOString(),
    answers: new Map([...(latest?.answers ?? []), ...answers]),
  }
  surveys(world).set(keyOf(world, userId), [...all, made])
  return made
}

/** The profile depends on how bold the answers are on average, judged by their position among the options. */
export function profileOf(survey: Survey) {
  const places = [...survey.answers].flatMap(([number, answer]) => {
    const { type, options = [], boldFirst } = QUESTIONS[number - 1]
    if (type !== 'single' || typeof answer !== 'number') return []
    return boldFirst ? options.length + 1 - answer : answer
  })
  const average = places.reduce((sum, place) => sum + place, 0) / (places.length || 1)
  return PROFILES[average < 2 ? 0 : average < 3 ? 1 : 2]
}

/** The risk that suits a user. Nobody knows it before the assessment. */
export function riskLevelOf(world: World, userId: string) {
  const latest = surveysOf(world, userId).at(-1)
  return latest && profileOf(latest).level
}

export const resetSurveys = (world: World, userId: string) => surveys(world).delete(keyOf(world, userId))
