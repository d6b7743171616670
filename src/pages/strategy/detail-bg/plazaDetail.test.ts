/*
 * Checks what the plaza page of a strategy shows: sections, test settings, start settings and live
 * figures, and how a fetch can end. Plain rows go straight to the readers, while the fetching
 * functions run against a mocked bitgetApi. Values are compared as the text that a user sees.
 */
import { expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { runOf } from '@/bitget/runs'
import type { Figure } from '@/ui/FigureGrid.vue'
import { readPlazaStrategy } from '@/bitget/plaza/plazaStrategy'
import { fetchPlazaDetail, readPlazaDetail } from './plazaDetail'
import { fetchStartSettings } from './startSettings'

/**
 * Cuts a label down to what follows its last "bitget", so mine_index_pages_bitgetDetailNetPnl
 * becomes DetailNetPnl; a label without that word, such as sharpe, stays whole.
 */
const textsOf = (figures: readonly Figure[] = []) =>
  figures.map(({ label, value }) => [label.replace(/.*bitget/, ''), value])
const detailOf = (metrics: object, more = {}) => readPlazaDetail({ bg_strategy_id: 's', metrics, ...more })

test('counts that make up a whole are a bar, and the others stay figures', () => {
  const backtest = {
    win_trades: 5,
    lose_trades: '3',
    flat_trades: 0,
    long_trades: 8,
    net_pnl: '-12.5',
    take_profit_exits: 0,
    stop_loss_exits: 0,
  }
  const { sections } = detailOf({ source: 'BG_BACKTEST', backtest })
  expect(sections.map(({ key, badge }) => [key, badge?.text])).toEqual([
    ['trades', '本地回测'],
    ['exits', '本地回测'],
  ])
  const [trades, exits] = sections
  // Wins of 5 and losses of 3 form a bar, while the flat count of 0 is dropped. Long trades have
  // no short counterpart, so that 8 moves to the figures.
  expect(trades!.bars.map((parts) => parts.map(({ amount }) => amount))).toEqual([[5, 3]])
  expect(textsOf(trades!.figures)).toEqual([
    ['DetailLongTrades', '8'],
    ['DetailNetPnl', '-12.50'],
  ])
  // No exits at all have no shares.
  expect(exits!.bars).toEqual([])
  // The zeros are known counts and still show; the third kind of exit isn't in the data and is
  // left out.
  expect(textsOf(exits!.figures)).toEqual([
    ['DetailExitTakeProfit', '0'],
    ['DetailExitStopLoss', '0'],
  ])
})

test('what a strategy was tested with has its exits, else those of its backtest; unknown is not 0', () => {
  const backtest = {
    leverage: 10,
    take_profit_roe: 0.8,
    stop_loss_roe: '0.105',
    execution_model: 'CONTINUOUS',
  }
  const exit_display = { take_profit_roe_pct: '30', take_profit_price_pct: '1.5' }
  const { tested } = detailOf({ backtest }, { exit_display })
  // Take profit follows exit_display with 30%, although the backtest says 0.8. Stop loss has no
  // entry there, so the backtest's 0.105 shows as 10.50%.
  expect(tested.map(({ value, note }) => [value, note])).toEqual([
    ['10x', undefined],
    ['30%', '≈\u00a0价格波动 1.5%'],
    ['10.50%', undefined],
    ['连续回测', undefined],
  ])
  expect(detailOf({})).toMatchObject({ tested: [], sections: [], updatedAt: '', source: '', range: '' })
})

const startSettings = (engine: string, backtest = {}) =>
  fetchStartSettings(
    readPlazaStrategy({ bg_strategy_id: 's', symbol: 'LTCUSDT', engine, metrics: { backtest } }),
  )

test('what a strategy starts with comes from where its start has it, not from the backtest', async () => {
  const exit = { params: { take_profit_margin_ratio: '0.8', stop_loss_margin_ratio: '0.5' } }
  const values = { leverage: 10, sizing_mode: 'quantity', fixed_qty: '20', position_actions: { exit } }
  const options = { symbols: ['LTCUSDT'], timeframes: ['30m'], default_config: { values } }
  vi.spyOn(bitgetApi, 'getStrategyRuntimeOptions').mockResolvedValue({ data: options })
  // At 10x, 80% of the margin is a price move of 8%, and 50% is one of 5%.
  expect((await startSettings('signal')).figures.map(({ value, note }) => [value, note])).toEqual([
    ['10x', undefined],
    ['20', undefined],
    ['80%', '≈\u00a0价格波动 8%'],
    ['50%', '≈\u00a0价格波动 5%'],
  ])
  expect((await startSettings('martingale')).figures).toHaveLength(4)
  // The backtest's 3x changes only the note; the leverage shown is still the 10x of the defaults.
  const { figures } = await startSettings('signal', { leverage: 3 })
  expect(figures[0]).toMatchObject({ value: '10x', note: '只在 3x 杠杆下回测过，亏损可能更大' })
})

test('live figures have the names that the app knows, else those of the service', () => {
  const { sections } = detailOf({ live: { net_pnl: 1.5, sharpe: '0.80', phase: 'warm', updated_at_ms: 0 } })
  // A time of 0 shows as -- and keeps its row. sharpe isn't a name with a label of its own, and
  // warm isn't a number, so both pass through.
  expect(sections.map(({ key, rows }) => [key, textsOf(rows)])).toEqual([
    [
      'live',
      [
        ['DetailNetPnl', '+1.50'],
        ['sharpe', '0.8'],
        ['phase', 'warm'],
        ['DetailUpdatedAt', '--'],
      ],
    ],
  ])
})

/**
 * An error with the reason two data levels deep, and also as its message, by which the last case
 * recognises it.
 */
const refusal = (reason: string) => Object.assign(new Error(reason), { data: { data: { reason } } })

test('a strategy that has left the plaza is told from one that could not be read', async () => {
  const ask = vi.spyOn(bitgetApi, 'getStrategyPlazaDetail')
  ask.mockResolvedValueOnce({
    data: { bg_strategy_id: 's', user_run_status: 'paused', user_run_instance_id: 7 },
  })
  expect(await fetchPlazaDetail('s')).toMatchObject({ strategy: { id: 's' } })
  // The fetch also records the user's run, with the numeric id 7 as text.
  expect(runOf('s')).toEqual({ status: 'paused', instanceId: '7' })

  ask.mockResolvedValueOnce({ data: {} })
  expect(await fetchPlazaDetail('s')).toBeUndefined()

  ask.mockRejectedValueOnce(refusal('STRATEGY_NOT_LISTED'))
  expect(await fetchPlazaDetail('s')).toBe('unlisted')
  ask.mockRejectedValueOnce(refusal('OTHER'))
  await expect(fetchPlazaDetail('s')).rejects.toThrow('OTHER')
})
