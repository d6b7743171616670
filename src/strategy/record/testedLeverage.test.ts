/*
 * Checks whose leverage a copy reports: that of the strategy it was copied from, or its own if
 * that one stays unanswered.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { fetchTestedLeverage } from './testedLeverage'

vi.mock('@/api/strategy')
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  ['that of its original', async () => ({ id: 3, backtest_config: { leverage: 3 } }), '3x'],
  ['its own if the original hangs', () => new Promise(() => {}), '5x'],
])('the tested leverage of a copy is %s', async (_, answer, leverage) => {
  vi.mocked(strategyApi.getDetail).mockImplementation(answer)
  const tested = vi.fn<(leverage: string) => void>()
  void fetchTestedLeverage({ id: 7, template_id: leverage, backtest_config: { leverage: 5 } }).then(tested)
  // Exactly the 3000 ms that the lookup waits: with less, the hanging case would have no answer
  // yet.
  await vi.advanceTimersByTimeAsync(3000)
  expect(tested).toHaveBeenCalledWith(leverage)
})
