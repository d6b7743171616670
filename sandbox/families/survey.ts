/*
 * Serves the questions of the assessment, takes in answers and reports the result and the finished
 * stages. A question is known by its place in QUESTIONS counted from 1: that number is its id, the
 * key of its answer in a submitted body and the key it is stored under. Reordering the list would
 * therefore change what stored answers refer to. `submit` checks the answers one by one and saves
 * them together, and the result row is derived from the saved survey.
 */
import { notFound, Refusal, type Call, type Text } from '../call.ts'
import { QUESTIONS, STAGES, type Question, type Stage } from '../data/survey.ts'
import { textOf } from '../fields.ts'
import { pageOf } from '../paging.ts'
import { get, post } from '../router.ts'
import {
  answersOf,
  canStartStrategy,
  isStageDone,
  isSurveyDone,
  profileOf,
  resetSurveys,
  saveAnswers,
  surveysOf,
  type Answer,
  type Survey,
} from '../surveys.ts'

const isStage = (value: string): value is Stage => STAGES.some((stage) => stage === value)

/**
 * Null stands for all stages. An unknown stage is refused instead of being treated as none.
 */
function stageOf(value: string): Stage | null {
  if (!value) return null
  if (!isStage(value)) throw new Refusal(['没有这个测评阶段', 'There is no such stage'])
  return value
}

function questions(call: Call) {
  const stage = stageOf(call.query.get('stage') ?? '')
  return QUESTIONS.flatMap((question, i) => {
    // Skipped questions still advance `i`, so a stage that begins with the fifth question starts
    // at id 5. Filtering first would renumber them and break the match with `submit`.
    if (stage && question.stage !== stage) return []
    return {
      id: i + 1,
      stage: question.stage,
      title: call.say(question.title),
      order_num: i + 1,
      question_type: question.type,
      input_unit: question.unit ? call.say(question.unit) : '',
      required: !question.optional,
      options: (question.options ?? []).map((option, place) => ({ id: place + 1, label: call.say(option) })),
    }
  })
}

function status(call: Call) {
  // Undefined before the first survey, which gives a null id. The next required stage is the first
  // unfinished one in the order of STAGES.
  const latest = surveysOf(call.world, call.user.id).at(-1)
  return {
    is_completed: isSurveyDone(call.world, call.user.id),
    latest_survey_id: latest?.id ?? null,
    next_required_stage: STAGES.find((stage) => !isStageDone(latest, stage)) ?? null,
    can_start_strategy: canStartStrategy(call.world, call.user.id),
    can_bind_weex: isStageDone(latest, 'basic'),
    stages: STAGES.map((stage) => ({
      stage,
      is_completed: isStageDone(latest, stage),
      answered_questions: answersOf(latest, stage).length,
    })),
  }
}

/**
 * Null means that an optional question was skipped. Otherwise this returns a valid answer or
 * throws with code 422.
 */
function readAnswer(question: Question, value: unknown, wrong: Text): Answer | null {
  if (value === undefined || value === null || value === '') {
    if (question.optional) return null
    throw new Refusal(wrong, { code: 422 })
  }
  // With four options, 1 to 4 pass, while 0, 5, 2.5 and NaN don't.
  const isOption = (place: number) =>
    Number.isInteger(place) && place >= 1 && place <= (question.options?.length ?? 0)
  if (question.type === 'multiple') {
    // A single value counts as a list of one, so '2' becomes [2]. One invalid place, or an empty
    // list, refuses the whole answer.
    const places = (Array.isArray(value) ? value : [value]).map(Number)
    if (places.length && places.every(isOption)) return places
  } else {
    const number = Number(value)
    // A number has no upper limit here. Text that isn't numeric becomes NaN, which fails both
    // tests.
    if (question.type === 'number' ? number >= 0 : isOption(number)) return number
  }
  throw new Refusal(wrong, { code: 422 })
}

function submit(call: Call) {
  const stage = stageOf(textOf(call.body, 'stage'))
  const given = call.body.answers
  if (!given || typeof given !== 'object')
    throw new Refusal(['请先回答问题', 'Please answer the questions first'])
  const byNumber = new Map(Object.entries(given))
  const answers = new Map<number, Answer>()
  for (const [i, question] of QUESTIONS.entries()) {
    // With a stage, only its questions are checked; without one, the whole questionnaire must be
    // answered.
    if (stage && question.stage !== stage) continue
    const wrong: Text = [`第 ${i + 1} 题未正确作答`, `Question ${i + 1} has no valid answer`]
    const answer = readAnswer(question, byNumber.get(String(i + 1)), wrong)
    if (answer !== null) answers.set(i + 1, answer)
  }
  // Reached only if no question was refused, so an invalid seventh answer keeps the first six from
  // being saved as well.
  return resultRow(call, saveAnswers(call.world, call.user.id, answers))
}

function resultRow(call: Call, survey: Survey) {
  const { level, name, about } = profileOf(survey)
  // The answers are turned from a Map into a plain object, since a Map would come out empty in
  // JSON.
  return {
    id: survey.id,
    created_at: survey.takenAt,
    answers: Object.fromEntries(survey.answers),
    user_type: level,
    user_type_display: call.say(name),
    result_description: call.say(about),
    risk_level: level,
  }
}

function latest(call: Call) {
  const survey = surveysOf(call.world, call.user.id).at(-1)
  return survey ? resultRow(call, survey) : null
}

function one(call: Call) {
  // Searches only the caller's surveys, so the id of someone else's gives the same reply as an
  // unknown one.
  const survey = surveysOf(call.world, call.user.id).find((it) => it.id === call.params.id)
  if (!survey) throw notFound(['测评不存在', 'There is no such assessment'])
  return resultRow(call, survey)
}

const V = '/api/v1/survey'

/**
 * The history reverses a copy, because `reverse` works in place and could disturb the order that
 * `at(-1)` relies on.
 */
export const surveyCalls = [
  get(`${V}/questions`, 'none', questions),
  get(`${V}/status`, 'required', status),
  post(`${V}/submit`, 'required', submit),
  post(`${V}/reset`, 'required', (call) => {
    resetSurveys(call.world, call.user.id)
    return status(call)
  }),
  get(`${V}/latest`, 'required', latest),
  get(`${V}/history`, 'required', (call) =>
    pageOf(
      call,
      [...surveysOf(call.world, call.user.id)].reverse().map((survey) => resultRow(call, survey)),
    ),
  ),
  get(`${V}/{id}`, 'required', one),
]
