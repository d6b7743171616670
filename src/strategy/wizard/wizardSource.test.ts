/*
 * Runs `loadNewStrategy` on a mocked strategy API and checks what a new strategy starts with.
 * Replies are set on the mock, `readOrigin` turns page parameters into an origin, and the result
 * is read directly or passed through `buildStrategyPayload`. A failed tag request must not stop
 * the loading, while a lost draft must.
 */
import { expect, test, vi } from 'vitest'
import { NetworkError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { dialogs } from '@/platform/dialogs'
import { readOrigin } from '@/strategy/create/origin'
import { buildStrategyPayload } from '@/strategy/settings/payload'
import { loadNewStrategy } from './wizardSource'

vi.mock('@/api/strategy')

test('a strategy made from one whose signals end its positions closes them by signal, too', async () => {
  const data = { id: 8, symbol: 'TIA/USDT', leverage: 20, tp_sl_mode: 'signal', stop_loss_pct: 3 }
  vi.mocked(strategyApi.getDetail).mockResolvedValue({ code: 0, data })
  vi.mocked(strategyApi.categoryOptions).mockRejectedValue(null)
  vi.mocked(strategyApi.labelOptions).mockRejectedValue(null)
  const { rest, form } = await loadNewStrategy(readOrigin({ id: '8' }))
  // `rest` carries what the form doesn't show, such as filters and engine, so the payload needs
  // both parts.
  const made = { ...rest, ...form }
  expect(buildStrategyPayload(made)).toMatchObject({
    stop_loss_pct: 0,
    tp_sl_mode: 'none',
    exit_execution_mode: 'signal_close',
  })
  // A typed stop loss of 2 moves the mode from `none` to `sl_only`.
  expect(buildStrategyPayload({ ...made, stopLoss: '2' })).toMatchObject({ tp_sl_mode: 'sl_only' })
})

test('if the labels cannot be loaded, the user hears why, and goes on with the categories', async () => {
  const children = [{ id: 3, name: '趋势' }]
  vi.mocked(strategyApi.categoryOptions).mockResolvedValue({ data: [{ children }] })
  vi.mocked(strategyApi.labelOptions).mockRejectedValue(new NetworkError('网络异常'))
  const { tags } = await loadNewStrategy(readOrigin({}))
  expect(tags?.categories).toEqual(children)
  expect(dialogs.toast?.text).toBe('网络异常')
})

// `loadOrigin` throws before it builds a form, so 'AI ETH' can't end up on default settings.
test("without the AI's proposal, no other settings take its name", async () => {
  await expect(loadNewStrategy(readOrigin({ name: 'AI ETH', draft: 'gone' }))).rejects.toThrow(
    'no such draft',
  )
})
