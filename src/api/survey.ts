/*
 * Fetches the survey's questions without a login option, and submits, resets and reads the user's
 * own results with one, bringing listed answers into record form before they are sent.
 */
import { client, path, type Id, type Paging } from './client'
import { fieldsOf } from './fields'
import { hasValue } from './reply'

interface SurveyAnswers {
  stage?: string | number
  /** The chosen answer by the id of its question, or a list with both. */
  answers?: Record<string, unknown> | object[]
}

/** The questions that find out how much risk suits the user. */
export const surveyApi = {
  getQuestions: (stage?: string | number) => client.get('/api/v1/survey/questions', { query: { stage } }),
  getStatus: () => client.get('/api/v1/survey/status', { auth: true }),
  submit: (survey: SurveyAnswers = {}) =>
    client.post('/api/v1/survey/submit', answersBody(survey), { auth: true }),
  reset: () => client.post('/api/v1/survey/reset', {}, { auth: true }),
  getLatest: () => client.get('/api/v1/survey/latest', { auth: true }),
  getDetail: (id: Id) => client.get(path`/api/v1/survey/${id}`, { auth: true }),
  getHistory: (query?: Paging) => client.get('/api/v1/survey/history', { auth: true, query }),
}

function answersBody(survey: SurveyAnswers): SurveyAnswers {
  if (!Array.isArray(survey.answers)) return survey
  // Rows may call their parts question_id and option_id, or id and value. A row with question 3
  // and option "b" ends up as the entry "3": "b".
  const answers = survey.answers.map((row) => {
    const field = fieldsOf(row)
    return [field.value('question_id', 'id'), field.value('option_id', 'value')] as [string, unknown]
  })
  // Pairs lacking either part are dropped. If a question occurs twice, the later row wins. The
  // caller's survey stays unchanged.
  return { ...survey, answers: Object.fromEntries(answers.filter((pair) => pair.every(hasValue))) }
}
