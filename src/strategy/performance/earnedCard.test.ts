/*
 * Mounts the card on a report read from raw data, with the chart stubbed.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import EarnedCard from './EarnedCard.vue'
import { readPerformanceReport } from './report'

test('the drawdown of a period is its largest, also once the curve has recovered', () => {
  // 1.067 lies 3% below the peak of 1.1, while 1.2 sets a new peak with a drawdown of 0.
  const series = [1, 1.1, 1.067, 1.2].map((nav, day) => ({ captured_at: `2026-05-0${day + 1} 08:00`, nav }))
  const report = readPerformanceReport({ performance: { series } }, '7d')
  const card = mount(EarnedCard, {
    props: { report, window: '7d', loading: false },
    global: { stubs: { StrategyPerformanceChart: true } },
  })
  expect(card.text()).toMatch(/区间回撤\s*-?3\.00%/)
})
