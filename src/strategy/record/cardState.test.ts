/*
 * Checks which action a library card's button gets from its risk and the atAnyRisk switch.
 */
import { expect, test } from 'vitest'
import { normalizeStrategyCard } from './card'
import { primaryActionOf } from './cardState'

test.each([
  ['low', false, 'use-now'],
  ['high', false, 'detail'],
  ['high', true, 'use-now'],
] as const)('at a risk that is %s, the button (at any risk: %s) means "%s"', (level, atAnyRisk, action) => {
  const card = normalizeStrategyCard({ id: 1, risk_level_override: level })
  expect(primaryActionOf(card, atAnyRisk).action).toBe(action)
  // A paused run is looked at before the risk, so it wins in every row.
  expect(primaryActionOf({ ...card, userRunStatus: 'paused' }, atAnyRisk).action).toBe('view-run')
})
