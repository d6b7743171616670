/*
 * Gives tests of instance actions a mocked service, sample replies and someone to answer the
 * questions. Before each test, the hook resets the mocks and the user state and then sets default
 * replies, so that a test states only what differs. `asked` takes the promise of an action that
 * has already begun, and answers what the dialogs ask until that promise settles.
 */
import { beforeEach, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { BusinessError, NetworkError } from '@/api/failure'
import { dialogs, toast } from '@/platform/dialogs'
import { emptyUserState } from '@/session/userState'
import { readInstance, tradingScope } from './instance'
import { startQuestions } from './startQuestions'

// For tests of what users do with their instances. They mock `@/api/bitget`.

export const api = vi.mocked(bitgetApi)
export const instance = (more: object = {}) =>
  readInstance({ instance_id: 'i1', credential_id: 7, bg_strategy_id: 's1', status: 'paused', ...more })
export const refusal = (data: object, msg = 'refused') =>
  new BusinessError({ statusCode: 200, data: { code: 400, msg, data } })
export const lost = new NetworkError('no answer')

export const detail = (more: object) => ({
  code: 0,
  data: { instance_id: 'i1', credential_id: 7, symbol: 'BTCUSDT', ...more },
})

/** How it stands each time that it is read. */
export function stands(...records: object[]) {
  // Queued replies are used up in order, one per read. Later reads get the hook's default again, a
  // paused instance.
  for (const record of records) api.getInstanceDetail.mockResolvedValueOnce(detail(record))
}

/**
 * This id is a number and the next one a text, so what compares accounts must cope with both.
 */
export const main = { credential_id: 7, label: 'Main', is_current: true }
export const second = { credential_id: '8', label: 'Second', is_current: false }
export const options = (data: object) => ({
  code: 0,
  data: { accounts_readable: true, accounts: [main], ...data },
})

/** The questions during an action, answered as given: yes, no, or which choice. Without an answer, yes. */
export async function asked(run: Promise<boolean>, ...answers: (boolean | number)[]): Promise<string[]> {
  const read: string[] = []
  let isOver = false
  void run.finally(() => (isOver = true))
  // Polled until it returns true. Each round handles at most one question, and one about a start
  // goes before the others.
  await vi.waitUntil(() => {
    const [question] = dialogs.questions
    const [choice] = dialogs.choices
    const start = startQuestions.find(({ isStarting }) => !isStarting)
    if (start) {
      read.push(`${start.seen ? 'changed' : 'first'} ${tradingScope(start.instance)}`)
      // Once the answers have run out, `shift` gives undefined, which is not false and so counts
      // as yes.
      if (answers.shift() === false) start.close()
      else void start.start()
    } else if (question) {
      read.push(question.options.content ?? '')
      question.answer(answers.shift() !== false)
    } else if (choice) {
      read.push(choice.items.join(' | '))
      const answer = answers.shift()
      // Only a number picks something: a yes, a no or a missing answer leaves the choice with
      // null.
      choice.answer(typeof answer === 'number' ? answer : null)
    }
    return isOver
  })
  return read
}

beforeEach(() => {
  vi.resetAllMocks()
  emptyUserState()
  toast('nothing')
  api.getInstanceStartOptions.mockResolvedValue(options({ current_credential_id: 7 }))
  api.getInstanceDetail.mockResolvedValue(detail({ status: 'paused' }))
  api.getPositions.mockResolvedValue({ code: 0, data: { items: [] } })
  api.getAccounts.mockResolvedValue({ code: 0, data: { items: [main, second] } })
})
