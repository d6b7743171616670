/*
 * Checks how an equity curve is read and what is worked out from it: return, drawdown, days
 * covered and chart labels. curveOf puts its points on consecutive days from 1 March and has room
 * for nine, since one digit follows the 0.
 */
import { expect, test } from 'vitest'
import { curveChart, curveDays, curveKinds, curveValues, readEquityCurve } from './equityCurve'

const curveOf = (equities: unknown[], rest: object = {}) =>
  readEquityCurve({
    points: equities.map((equity, i) => ({ timestamp: `2025-03-0${i + 1}T00:00:00Z`, equity })),
    ...rest,
  })

test('return is measured against the money that the curve began with, drawdown against its peak so far', () => {
  const curve = curveOf([550, '450'], { init_cash: 500, source: ' Backtest ' })
  expect(curve.isBacktest).toBe(true)
  expect(curveValues(curve, 'return')).toEqual([10, -10])
  // After the peak of 120, an equity of 90 is a fall of 25 percent; 130 is a new peak and brings
  // it back to 0.
  expect(curveValues(curveOf([100, 120, 90, 130]), 'drawdown')).toEqual([0, 0, -25, 0])
  expect(curveValues(curveOf([0, -5]), 'drawdown')).toEqual([0, 0])
})

test('without that money there is no return to choose, only equity', () => {
  const curve = curveOf([550, 450], { init_cash: 0 })
  expect(curveKinds(curve)).toEqual(['equity', 'drawdown'])
  expect(curveChart(curve, 'equity').axis?.format?.(1550)).toBe('1,550')
})

test('a point without a time or an equity is left out; a day is the one that the service writes', () => {
  const curve = readEquityCurve({
    points: [
      { equity: 1 },
      { timestamp: '2025-03-01', equity: null },
      { timestamp: '2025-03-02T23:30:00Z', equity: 2 },
    ],
  })
  expect(curve.points).toEqual([{ day: '2025-03-02', equity: 2 }])
  // A single point covers 0 days, and 1 to 3 March covers 2. Without points the result is 0, not
  // NaN.
  expect([curve, curveOf([1, 2, 3]), readEquityCurve({})].map(curveDays)).toEqual([0, 2, 0])
  expect(curveChart(curve, 'equity').label(0)).toBe('03-02')
  expect(readEquityCurve({}).points).toEqual([])
})
