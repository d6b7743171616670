import { expect, test, vi } from 'vitest'
import { exchangeApi } from '@/api/exchange'
import { fetchOpenPositions } from './openPositions'

const weex = vi.hoisted(() => ({ status: 'connected', load: async () => [] }))
vi.mock('@/account/weexConnection', () => ({ useWeexConnection: () => weex }))

test('positions count in all and for their strategy; what nobody knows is not 0', async () => {
  const positions = [
    { strategyId: 'AB12', openValue: 100 },
    { strategy_id: 'AB12', open_value: '50.5' },
    { openValue: 7 },
  ]
  const snapshot = vi
    .spyOn(exchangeApi, 'getWeexSnapshot')
    .mockResolvedValue({ code: 0, data: { positions } })
  expect(await fetchOpenPositions({ force: true })).toEqual({ count: 3, values: new Map([['AB12', 150.5]]) })

  snapshot.mockResolvedValue({ code: 0, data: {} })
  await expect(fetchOpenPositions({ force: true })).rejects.toThrow('no snapshot')
  snapshot.mockRejectedValue({ data: { code: 20005 } })
  expect(await fetchOpenPositions({ force: true })).toEqual({ count: null, values: null })
  weex.status = 'missing'
  expect(await fetchOpenPositions()).toEqual({ count: null, values: null })
})
