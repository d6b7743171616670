/*
 * Loads one card's equity curve from a mocked reply and checks where it starts.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { strategyApi } from '@/api/strategy'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { useEquityTrends } from './equityTrend'

const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString()

// The point 29 days old is the first within 30 days, so the one before it, 1100, leads and the
// 1000 is dropped. From 1040 to 1060 alone, a loss of 40 would look like a gain.
test('the curve of a month begins with the equity that the month began with', async () => {
  const points = [
    { timestamp: daysAgo(50), equity: 1000 },
    { timestamp: daysAgo(31), equity: 1100 },
    { timestamp: daysAgo(29), equity: 1040 },
    { timestamp: daysAgo(1), equity: 1060 },
  ]
  vi.spyOn(strategyApi, 'getEquityCurve').mockResolvedValue({ data: { points } })
  const card = normalizeStrategyCard({ id: 7 })
  const curves = effectScope().run(() => useEquityTrends(() => card))!
  await flushPromises()
  expect(curves.get('7')).toEqual([1100, 1040, 1060])
})
