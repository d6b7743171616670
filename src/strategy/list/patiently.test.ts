/*
 * Checks when a question is asked again, with fake timers so that the waits take no real time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BusinessError, NetworkError } from '@/api/failure'
import { askPatiently } from './patiently'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

const never = () => new Promise<string>(() => {})
const lost = () => Promise.reject(new NetworkError('lost'))
/**
 * The service did answer, so this must not lead to a second attempt.
 */
const refused = () => Promise.reject(new BusinessError({ statusCode: 200, data: { code: 1 } }))

test.each<[string, (() => Promise<string>)[], string, number]>([
  ['two time-outs', [never, never], 'failed', 2],
  ['a time-out, then an answer', [never, async () => 'rows'], 'rows', 2],
  ['a lost connection', [lost, async () => 'rows'], 'rows', 2],
  ['a refusal', [refused, async () => 'rows'], 'failed', 1],
])('%s', async (_, answers, end, attempts) => {
  const left = [...answers]
  const ask = vi.fn<() => Promise<string>>(() => left.shift()!())
  // The catch is attached before the clock moves, or a rejection meanwhile would count as
  // unhandled.
  const result = askPatiently(ask, () => true).catch(() => 'failed')
  // Long enough for two waits of 15 s, one after the other.
  await vi.advanceTimersByTimeAsync(30_000)
  expect([await result, ask.mock.calls.length]).toEqual([end, attempts])
})

test('what nobody waits for any more is not asked a second time', async () => {
  const ask = vi.fn<() => Promise<string>>(lost)
  // A lost connection would allow a second attempt; only `isWanted` prevents it here.
  await expect(askPatiently(ask, () => false)).rejects.toThrow('lost')
  expect(ask).toHaveBeenCalledOnce()
})
