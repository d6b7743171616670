/*
 * Checks that positionScope joins what is known of a position and leaves no stray separator when
 * side and leverage are missing.
 */
import { expect, test } from 'vitest'
import type { ClosedPosition } from '@/account/records/positions'
import { positionScope } from './posterFigures'

test.each([
  [{ side: 'short', leverage: 20 }, '做空 · BTC/USDT · 20x'],
  [{ side: null, leverage: null }, 'BTC/USDT'],
])('a shared position says on its poster which way it went, and at which leverage: %j', (its, scope) =>
  expect(positionScope({ contract: { name: 'BTC/USDT' }, ...its } as ClosedPosition)).toBe(scope),
)
