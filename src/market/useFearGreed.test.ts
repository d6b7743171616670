/*
 * Checks the mood texts, the limits between moods and the sharing of requests against a mocked
 * service. The tests share one reading, so their order matters: the first needs a state in which
 * nothing has been fetched, and the last starts from what the table left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { marketApi } from '@/api/market'
import { useFearGreed } from './useFearGreed'

vi.mock('@/api/market')
const ask = vi.mocked(marketApi.getFearGreed)
const mood = useFearGreed()

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('without a reading there is no mood', () =>
  expect([mood.currentValue.value, mood.currentLabel.value, mood.displayText.value]).toEqual([
    null,
    '--',
    '--',
  ]))

test.each([
  [24, 'Extreme Fear', '极度恐惧'],
  ['25', 'Fear', '恐惧'],
  [50, 'Neutral', '中性'],
  [49.5, 'Greed', '贪婪'],
  [75, 'Extreme Greed', '极度贪婪'],
])('%s is %s', async (value, name, text) => {
  ask.mockResolvedValueOnce({ data: { now: { value } } })
  // Without force, the reading from the row before would still be fresh and nothing would be
  // asked.
  await mood.fetchFearGreed({ force: true })
  expect([mood.displayText.value, mood.currentLabel.value]).toEqual([`${name} ${value}`, text])
})

test('one question serves everybody for five minutes; a failure keeps the reading', async () => {
  // Makes the table's last reading too old, so that the next call asks.
  vi.advanceTimersByTime(300_000)
  ask.mockClear()
  ask.mockResolvedValueOnce({ data: { now: { value: 62 }, yesterday: { value: 40 }, last_month: {} } })
  await Promise.all([mood.fetchFearGreed(), mood.fetchFearGreed()])
  await mood.fetchFearGreed()
  expect(ask).toHaveBeenCalledOnce()
  // last_week is missing and last_month has no value, so only yesterday is listed.
  expect(mood.historyItems.value).toEqual([{ label: '昨天', status: '恐惧', value: 40 }])

  vi.advanceTimersByTime(300_000)
  ask.mockRejectedValueOnce(new Error('offline'))
  await mood.fetchFearGreed()
  expect(mood.displayText.value).toBe('Greed 62')
})
