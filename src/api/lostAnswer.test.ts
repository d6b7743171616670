/*
 * Checks when something that must not happen twice may be sent again. Each row scripts the answers
 * of `send` and `find` for two tries, then compares the results and the number of calls.
 */
import { expect, test, vi } from 'vitest'
import { BusinessError, NetworkError } from './failure'
import { sendOnce } from './lostAnswer'

const lost = new NetworkError('no answer')
/**
 * The HTTP status is 200, but the code in the body makes it a refusal, so `find` isn't asked.
 */
const refusal = new BusinessError({ statusCode: 200, data: { code: 400, msg: 'no' } })

/** Gives the answers one after the other, and throws the errors. */
const inTurn = (answers: unknown[]) => {
  // A copy, so that taking answers out leaves the table's row, and the `finds.length` checked
  // below, as they were.
  const left = [...answers]
  return vi.fn<() => Promise<unknown>>(async () => {
    const answer = left.shift()
    if (answer instanceof Error) throw answer
    return answer
  })
}

/** What send and find answer in turn, in two tries, and what is sent until the end. */
test.each([
  { what: 'a lost answer is looked up', sends: [lost], finds: ['found'], results: ['found'], sent: 1 },
  {
    what: 'a try after an unknown end asks first',
    sends: [lost],
    finds: [null, 'found'],
    results: [lost, 'found'],
    sent: 1,
  },
  {
    what: 'what has not come of it is sent again',
    sends: [lost, 'done'],
    finds: [null, null],
    results: [lost, 'done'],
    sent: 2,
  },
  {
    what: 'as long as nobody knows, nothing is sent again',
    sends: [lost],
    finds: [lost, lost],
    results: [lost, lost],
    sent: 1,
  },
  {
    what: 'a refusal is an answer',
    sends: [refusal, 'done'],
    finds: [],
    results: [refusal, 'done'],
    sent: 2,
  },
])('$what', async ({ sends, finds, results, sent }) => {
  const [send, find] = [inTurn(sends), inTurn(finds)]
  // Both tries share this one, which has to remember that the first ended unknown.
  const once = sendOnce()
  for (const result of results) {
    const answer = await once(send, find).catch((error: unknown) => error)
    // Compares identity: the caller must get the very error that was thrown.
    expect(answer).toBe(result)
  }
  expect(send).toHaveBeenCalledTimes(sent)
  expect(find).toHaveBeenCalledTimes(finds.length)
})
