/*
 * Checks how the log of an instance is asked for by day and how its entries are put into words.
 * The API method is replaced by a spy, so each test sets the reply before it fetches. The words
 * are compared in English.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { applyAppLocale } from '@/locale'
import { parseUtc8Date } from '@/platform/days'
import { fetchSignalLog, logLine } from './records/signalLog'

const answer = (data: unknown) => vi.spyOn(bitgetApi, 'getAuditLogs').mockResolvedValue({ data })
beforeEach(() => applyAppLocale('en'))

const day = parseUtc8Date('2025-03-01')!
const range = { first: day, last: day }

async function lineOf(row: object) {
  answer([row])
  const [entry] = (await fetchSignalLog('bgi-1', range))!
  const { title, text } = logLine(entry!)
  return [title, text]
}

test('a day of the log is one of the service’s clock, to its last millisecond', async () => {
  const ask = answer([])
  await fetchSignalLog('bgi-1', range)
  // Midnight at UTC+8 is 16:00 UTC on the day before. The end is 86,399,999 ms later, so the next
  // day's first entry stays out.
  expect(ask).toHaveBeenCalledWith({
    instance_id: 'bgi-1',
    since_ms: 1740758400000,
    until_ms: 1740844799999,
    limit: 200,
  })
})

// A direction other than long or short reads as contradictory. Capitals in an action don't matter,
// a reason outranks the result, and an unknown action shows its code.
test.each([
  [
    {
      action: 'strategy.signal',
      reason: 'OPENED',
      detail: { direction: 'long', intent: 'OPEN', bar_ms: day },
    },
    ['Signal: Long · Open', 'Opened; check the fills · Bar of 03-01 00:00'],
  ],
  [
    { action: 'strategy.signal', detail: { direction: 'BOTH', state: 'skipped_conflict' } },
    ['Signal: Contradictory', 'Signals contradict each other; not executed'],
  ],
  [{ action: 'Instance.Pause', result: 'ok' }, ['Strategy paused', 'Succeeded']],
  [{ action: 'instance.start', result: 'failed', reason: 'No funds' }, ['Strategy started', 'No funds']],
  [{ action: 'runner.moved' }, ['runner.moved', '--']],
])('%j reads %j', async (row, line) => expect(await lineOf(row)).toEqual(line))

test('a reply without a list is no empty log', async () => {
  answer({})
  // Null lets the caller tell a useless reply from a day without signals.
  expect(await fetchSignalLog('bgi-1', range)).toBeNull()
})
