/*
 * Mounts the risk fields with an order of 100 in quote mode and checks the note in the loss
 * element for several pairs of leverage and stop loss.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { DEFAULT_START_FORM } from '@/strategy/settings/startForm'
import { fieldLocks } from './fieldLocks'
import RiskFields from './RiskFields.vue'

vi.mock('@/platform/pages')

// The loss is the amount times the stop loss, 100 × 5% = 5.00, whatever the leverage. The price
// move is the stop loss divided by leverage: 5 / 10 = 0.5%, 5 / 100 = 0.05%.
test.each([
  ['10', '5', '每单约亏 5.00 USDT，手续费另计 · ≈\u00a0价格波动 0.5%'],
  ['100', '5', '每单约亏 5.00 USDT，手续费另计 · ≈\u00a0价格波动 0.05%'],
  ['100', '70', '来不及生效'],
])('at %sx, a stop loss of %s %% says: %s', (leverage, stopLoss, note) => {
  const order = { mode: 'quote', amount: '100', percent: '' } as const
  const form = { ...DEFAULT_START_FORM, leverage, stopLoss, order }
  const errors = { takeProfit: '', stopLoss: '', maxOrders: '', maxLossStreak: '' }
  const fields = mount(RiskFields, { props: { form, errors, locks: fieldLocks() } })
  expect(fields.find('.loss').text()).toContain(note)
})
