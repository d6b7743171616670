/*
 * Checks that the values shown when a strategy is started also appear among its configuration
 * rows, apart from three that `buildConfigRows` leaves out.
 */
import { expect, test } from 'vitest'
import { buildStartSettingRows } from '@/strategy/settings/shownSettings'
import { DEFAULT_START_FORM } from '@/strategy/settings/startForm'
import type { Figure } from '@/ui/FigureGrid.vue'
import { buildConfigRows } from './configRows'

const valuesOf = (rows: Figure[]) => rows.map(({ value }) => value)

test('a strategy that runs shows the settings with which it was started', () => {
  const form = {
    ...DEFAULT_START_FORM,
    openMode: 'short',
    exitExecutionMode: 'signal_reverse',
    runMode: '[1]',
    startTime: '08:45',
  } as const
  // The first case leaves the limits at their defaults, the second sets them to zero, with a
  // different take-profit and stop-loss mode. Both must lack exactly the same three values, in
  // this order.
  for (const [limits, tpSlMode] of [
    [{}, 'both'],
    [{ maxPositions: '0', takeProfit: '0', stopLoss: '0' }, 'signal'],
  ] as const) {
    const confirmed = valuesOf(buildStartSettingRows({ ...form, ...limits }, tpSlMode))
    const shown = valuesOf(buildConfigRows({ ...form, ...limits }, tpSlMode))
    expect(confirmed.filter((value) => !shown.includes(value))).toEqual(['BTC/USDT', '15m', '10x'])
  }
})
