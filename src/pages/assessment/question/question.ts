import { fieldsOf, readFlag, toWireId } from '@/api/fields'
import { unwrapList } from '@/api/reply'

export interface SurveyQuestion {
  id: string
  title: string
  questionType: 'single' | 'multiple' | 'number'
  /** Stands after the number. */
  inputUnit: string
  optional: boolean
  options: { value: string; label: string }[]
}

/** The value of an option, those of several, or the text typed so far. */
export type Answer = string | string[]
export type Answers = Readonly<Record<string, Answer>>

/** Optional whatever the service says: how much users plan to put in is their own business. */
const ALWAYS_OPTIONAL = 15

/** A question needs a title and something to choose from. */
export const readSurveyQuestions = (reply: unknown): SurveyQuestion[] =>
  unwrapList(reply)
    .map(readQuestion)
    .filter(({ title, questionType, options }) => title && (questionType === 'number' || options.length > 0))

function readQuestion(row: unknown, index: number): SurveyQuestion {
  const field = fieldsOf(row)
  const id = field.id('id', 'question_id') || String(index + 1)
  const place = field.number('order_num', 'sort', 'sort_order') ?? index + 1
  const type = field.text('question_type')
  const isRequired = ['required', 'is_required'].every((name) => readFlag(field.value(name)) !== false)
  return {
    id,
    title: field.line('title', 'question', 'content'),
    questionType: type === 'number' || type === 'multiple' ? type : 'single',
    inputUnit: field.text('input_unit'),
    optional:
      !isRequired ||
      field.flag('is_optional') ||
      field.flag('optional') ||
      place === ALWAYS_OPTIONAL ||
      Number(id) === ALWAYS_OPTIONAL,
    options: field.list('options', 'choices', 'answers').map(readOption),
  }
}

function readOption(row: unknown, index: number): { value: string; label: string } {
  const field = fieldsOf(row)
  const value = field.id('id', 'option_id', 'value') || String(index)
  return { value, label: field.text('label', 'text', 'content', 'name') || value }
}

const isEmpty = (answer: Answer | undefined) =>
  !answer || (typeof answer === 'string' ? !answer.trim() : answer.length === 0)

export function isAnswered({ questionType, optional }: SurveyQuestion, answer: Answer | undefined): boolean {
  if (isEmpty(answer)) return optional
  return questionType !== 'number' || (Number.isFinite(Number(answer)) && Number(answer) >= 0)
}

/** The answers to these questions in the service's form. Open questions are left out. */
export function toWireAnswers(
  questions: readonly SurveyQuestion[],
  answers: Answers,
): Record<string, unknown> {
  const given = questions.filter(({ id }) => !isEmpty(answers[id]))
  return Object.fromEntries(
    given.map(({ id, questionType }) => [id, toWireAnswer(questionType, answers[id])]),
  )
}

function toWireAnswer(type: SurveyQuestion['questionType'], answer: Answer | undefined): unknown {
  if (Array.isArray(answer)) return answer.map(toWireId)
  return type === 'number' ? Number(answer) : answer
}
