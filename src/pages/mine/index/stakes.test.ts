/*
 * Feeds prepared promises to describeStakes and checks its text for the three results a part can
 * have: rows, a failed call and an empty list. No exchange is called.
 */
import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { describeStakes } from './stakes'

beforeAll(() => applyAppLocale('en'))

const position = { pair: 'BTC/USDT', side: 'long' as const, size: 0.05, entryPrice: null }

test('what runs and what is open is named, and what nobody can say is not called none', async () => {
  const running = Promise.resolve(['A', 'B', 'C', 'D', 'E'])
  const named = await describeStakes({ running, positions: Promise.resolve([position]) })
  expect(named).toContain('strategies (5)')
  // Five rows are two above the limit of three, so three are named and two counted.
  expect(named).toContain('A\nB\nC\nand 2 more')
  expect(named).toContain('BTC/USDT Long 0.05 BTC')

  const lost = Promise.reject(new Error('no answer'))
  const unknown = await describeStakes({ running: lost, positions: lost })
  expect(unknown.match(/We can't tell/g)).toHaveLength(2)

  const none = Promise.resolve([])
  expect(await describeStakes({ running: none, positions: none })).toBe('')
})
