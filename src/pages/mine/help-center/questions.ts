import { sharedAnswer } from '@/session/sharedAnswer'
import { fieldsOf } from '@/api/fields'
import { helpArticleApi } from '@/api/helpArticle'
import { isPlainObject, readList, unwrapData } from '@/api/reply'
import { answerOf } from './answer'

interface HelpQuestion {
  id: string
  question: string
  answer: string
}

/**
 * The questions that the service's articles answer, in their order. Each needs a call of its own, and they rarely
 * change.
 */
export const { get: fetchHelpQuestions } = sharedAnswer(requestQuestions, { fresh: 5 * 60_000 })

async function requestQuestions(): Promise<HelpQuestion[]> {
  const rows = readList(await helpArticleApi.getList({ page: 1, size: 50 }))
  const questions = await Promise.all(rows.map(async (row) => readQuestion(await withDetail(row))))
  return questions.filter(({ question, answer }) => question && answer)
}

const idOf = (row: unknown) => fieldsOf(row).id('id', 'article_id')

/** The list may contain only the beginning of an article. */
async function withDetail(row: unknown): Promise<unknown> {
  const id = idOf(row)
  if (!id || id === '0') return row
  const detail = unwrapData(await helpArticleApi.getDetail(id).catch(() => null))
  return isPlainObject(row) && isPlainObject(detail) ? { ...row, ...detail } : row
}

function readQuestion(row: unknown): HelpQuestion {
  const field = fieldsOf(row)
  const question = field.line('title', 'name', 'question')
  const answer = answerOf(field.line('content', 'body', 'answer', 'summary'), question)
  return { id: idOf(row) || question, question, answer }
}
