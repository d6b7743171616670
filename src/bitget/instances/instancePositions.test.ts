import { beforeEach, expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { NetworkError } from '@/api/failure'
import { emptyUserState } from '@/session/userState'
import { fetchInstancePositions } from './instancePositions'

vi.mock('@/api/bitget')

const api = vi.mocked(bitgetApi)
const list = (...items: object[]) => ({ code: 0, data: { items } })
const lost = new NetworkError('no answer')

const position = {
  symbol: 'BTCUSDT',
  pos_side: 'LONG',
  quantity: '0.05',
  contributors: [{ instance_id: 'i1', remaining_quantity: '0.05' }],
}
const lot = { symbol: 'BTCUSDT', pos_side: 'LONG', state: 'open', remaining_quantity: '0.05' }
const astray = { ...lot, current_position_state: 'stale', opened_at_ms: 1 }

beforeEach(() => {
  vi.resetAllMocks()
  emptyUserState()
})

test.each([
  ['its own account is read', [7, 8], { 7: [position], 8: lost }, lost, [1, ['B'], 0]],
  ['only the one where it traded before is', [7, 8], { 7: lost, 8: [position] }, lost, [1, ['A'], 0]],
  ['its account is unbound', [8], { 8: [] }, [lot], [0, [], 1]],
  ['its account is unbound, but it never traded there', [8], { 8: [position] }, [lot], [1, [], 0]],
  ['its account is unbound, and nobody knows', [8], { 8: [] }, lost, [0, [], undefined]],
  ['the one where it traded before is unbound', [7], { 7: [] }, [astray], [0, [], 1]],
  [
    'the exchange knows better than the books',
    [7],
    { 7: [] },
    [{ ...astray, current_position_state: 'confirmed' }],
    [0, [], 0],
  ],
  ['it has just opened', [7], { 7: [] }, [{ ...astray, opened_at_ms: Date.now() }], [0, [], 0]],
])('if %s, what is known shows, and where there may be more', async (_, bound, held, booked, result) => {
  const names: Record<number, string> = { 7: 'A', 8: 'B' }
  const answer = async (rows: object[] | Error = []) => {
    if (rows instanceof Error) throw rows
    return list(...rows)
  }
  api.getAccounts.mockResolvedValue(list(...bound.map((id) => ({ credential_id: id, label: names[id] }))))
  api.getPositions.mockImplementation((id) => answer((held as Record<string, object[] | Error>)[id]))
  api.getInstanceLots.mockImplementation(() => answer(booked))
  const found = await fetchInstancePositions({ id: 'i1', credentialId: '7', symbol: 'BTCUSDT' }, {})
  expect([found.own.length, found.unread, found.left?.length]).toEqual(result)
})

test('if no account can be read, nothing is known', async () => {
  api.getAccounts.mockResolvedValue(list({ credential_id: 7 }, { credential_id: 8 }))
  api.getPositions.mockRejectedValue(lost)
  await expect(fetchInstancePositions({ id: 'i1', credentialId: '7', symbol: '' }, {})).rejects.toThrow(
    'no account',
  )
})
