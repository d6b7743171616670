/*
 * Checks how open positions are summed per strategy and when their mark changes. Only the snapshot
 * request and the connection are replaced, so the replies still pass through the real parsing. The
 * tests share `weex`, and its status carries over from one to the next.
 */
import { expect, test, vi } from 'vitest'
import { exchangeApi } from '@/api/exchange'
import { fetchOpenPositions, holdingOf } from './openPositions'

const weex = vi.hoisted(() => ({ status: 'connected', load: async () => [] }))
vi.mock('@/account/weexConnection', () => ({ useWeexConnection: () => weex }))

const priced = (unrealizedPnl: string) => ({ markPrice: '5', unrealizedPnl })

test('positions count in all and for their strategy; what nobody knows is not 0', async () => {
  const positions = [
    { strategyId: 'AB12', openValue: 100, ...priced('-40') },
    { strategy_id: 'AB12', open_value: '50.5', ...priced('4.5') },
    { strategyId: 'CD34', openValue: 10, ...priced('1') },
    // Without a price, a gain of 0 is none.
    { strategyId: 'CD34', openValue: 20, unrealizedPnl: '0' },
    { openValue: 7, ...priced('3') },
  ]
  const snapshot = vi
    .spyOn(exchangeApi, 'getWeexSnapshot')
    .mockResolvedValue({ code: 0, data: { positions } })
  const open = await fetchOpenPositions({ force: true })
  // The position without a strategy counts here, but is in no holding.
  expect(open.count).toBe(5)
  // AB12 has 100 + 50.5 = 150.5 and -40 + 4.5 = -35.5. One unknown result makes the whole sum for
  // CD34 null, though its value still adds up.
  expect(['AB12', 'CD34', 'EF56'].map((id) => holdingOf(open, id))).toEqual([
    { value: 150.5, pnl: -35.5 },
    { value: 30, pnl: null },
    { value: 0, pnl: 0 },
  ])

  // A reply without positions must fail rather than pass for an empty account. An ended
  // authorisation gives unknown holdings instead.
  snapshot.mockResolvedValue({ code: 0, data: {} })
  await expect(fetchOpenPositions({ force: true })).rejects.toThrow('no snapshot')
  snapshot.mockRejectedValue({ data: { code: 20005 } })
  expect(holdingOf(await fetchOpenPositions({ force: true }), 'AB12')).toBeNull()
  weex.status = 'missing'
  expect(await fetchOpenPositions()).toEqual({ count: null, holdings: null })
})

async function markOf(...positions: object[]) {
  vi.spyOn(exchangeApi, 'getWeexSnapshot').mockResolvedValue({ code: 0, data: { positions } })
  return (await fetchOpenPositions({ force: true })).mark
}

test('another position than before is noticed, another price or order is not', async () => {
  weex.status = 'connected'
  const held = {
    contractId: 1,
    side: 'LONG',
    strategyId: 'AB12',
    size: '2',
    openValue: '100',
    markPrice: '51',
  }
  const other = { ...held, strategyId: 'CD34' }
  const before = await markOf(held, other)
  // The marks of the positions are sorted before they are joined, so the order in the reply
  // doesn't matter.
  expect(await markOf(other, { ...held, markPrice: '52' })).toBe(before)
  expect(await markOf(other, { ...held, openValue: '104' })).not.toBe(before)
  expect(await markOf(other, { ...held, contractId: 2 })).not.toBe(before)
})
