/*
 * Checks how an instance's open positions are pieced together from two sources that may disagree
 * or fail: the positions of each bound account and the lots in the service's books. Only the API
 * module is mocked, so the helpers that read accounts, match lots and attribute positions really
 * run. Small fixtures are varied by spreading and fed through tables of cases. Each case sets the
 * replies first, then fetches once for instance i1, whose own account is 7.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { NetworkError } from '@/api/failure'
import { emptyUserState } from '@/session/userState'
import { fetchInstancePositions } from './instancePositions'

// Vitest hoists this above the imports, so the code under test gets the mocked client too.
vi.mock('@/api/bitget')

const api = vi.mocked(bitgetApi)
const list = (...items: object[]) => ({ code: 0, data: { items } })
/**
 * As an account's reply it makes that account unread; as the reply of the books it leaves them
 * unknown, which differs from empty.
 */
const lost = new NetworkError('no answer')

const position = {
  symbol: 'BTCUSDT',
  pos_side: 'LONG',
  quantity: '0.05',
  mark_price: '81200',
  contributors: [{ instance_id: 'i1', remaining_quantity: '0.05' }],
}
/** The service may leave out who holds a position, and how a lot stands at the exchange. */
const bare = { symbol: 'BTCUSDT', pos_side: 'LONG', quantity: '0.05', mark_price: '81200' }
const lot = { symbol: 'BTCUSDT', pos_side: 'LONG', state: 'open', remaining_quantity: '0.05' }
/**
 * Opened at 1 ms after the epoch, so it is long past being new. With `Date.now()` instead, the
 * same lot isn't reported as left.
 */
const astray = { ...lot, current_position_state: 'stale', opened_at_ms: 1 }
const old = { ...lot, opened_at_ms: 1 }
/**
 * Matches `bare` in symbol, side and quantity, yet must not claim it.
 */
const gone = { ...lot, current_position_state: 'venue_flat_ledger_pending' }

beforeEach(() => {
  vi.resetAllMocks()
  // Resetting mocks doesn't touch state that modules keep for a user, which would carry over into
  // the next case.
  emptyUserState()
})

// After the name come the bound accounts, their positions, the lots, and the expected own count,
// unread names and left count. An undefined count means `left` is null: nobody can say. If 7 is
// empty, 8 fails and the books have one lot, that lot isn't found, so B stays unread. Had 7 held
// it, the books would be satisfied and B dropped from the list.
test.each([
  ['its own account is read', [7, 8], { 7: [position], 8: lost }, lost, [1, ['B'], 0]],
  ['only the one where it traded before is', [7, 8], { 7: lost, 8: [position] }, lost, [1, ['A'], 0]],
  [
    'another account can’t be read, and the books have nothing there',
    [7, 8],
    { 7: [], 8: lost },
    [],
    [0, [], 0],
  ],
  ['they have only what was found', [7, 8], { 7: [position], 8: lost }, [lot], [1, [], 0]],
  ['they have more', [7, 8], { 7: [], 8: lost }, [lot], [0, ['B'], 0]],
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
  ['its position doesn’t name it', [7], { 7: [bare] }, [old], [1, [], 0]],
  ['one where it traded before doesn’t', [7, 8], { 7: [], 8: [bare] }, [old], [1, [], 0]],
  ['another strategy holds the same elsewhere', [7, 8], { 7: [bare], 8: [bare] }, [old], [1, [], 0]],
  [
    'its account can’t be read, and another one has the same',
    [7, 8],
    { 7: lost, 8: [bare] },
    [old],
    [0, ['A'], 0],
  ],
  ['the exchange has closed its own', [7], { 7: [bare] }, [gone], [0, [], 0]],
  ['the books have what no account has', [7], { 7: [] }, [old], [0, [], undefined]],
])('if %s, what is known shows, and where there may be more', async (_, bound, held, booked, result) => {
  const names: Record<number, string> = { 7: 'A', 8: 'B' }
  // Being async, it turns the throw into a rejection, as a failed request would.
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

test.each([
  ['a whole position has the figures of the exchange', {}, '0.05', [0.05, 81_000], '+10.00'],
  ['in an account with one position for both sides, too', { pos_side: '' }, '0.05', [0.05, 81_000], '+10.00'],
  ['of a larger one only its lots are the strategy’s', {}, '0.2', [0.05, 80_000], '--'],
])('%s', async (_, more, quantity, share, gain) => {
  // With 0.05 held and a lot of 0.05, entry price and gain come from the exchange. With 0.2 held,
  // only 0.05 at the lot's 80000 is its share, and the gain shows as "--".
  const shared = { ...bare, ...more, quantity, avg_price: '81000', unrealized_pnl_usdt: '10' }
  api.getAccounts.mockResolvedValue(list({ credential_id: 7 }))
  api.getPositions.mockResolvedValue(list(shared))
  api.getInstanceLots.mockResolvedValue(list({ ...old, open_price: '80000' }))
  const found = await fetchInstancePositions(
    { id: 'i1', credentialId: '7', symbol: 'BTCUSDT' },
    { live: true },
  )
  expect(found.own.map(({ size, entryPrice }) => [size, entryPrice])).toEqual([share])
  expect([found.items[0]!.main![0]!.value, found.unattributed, found.left]).toEqual([gain, false, []])
  expect(api.getInstanceLots.mock.calls[0]![1]).toMatchObject({ live: true })
})

// Empty books make no claim, so the position stays as unattributed. One closed lot is enough to
// trust the books, and with no open lot nothing is claimed.
test.each([
  ['its first position is not in the books yet', [], true],
  ['the books know of others, but not of this one', [{ ...lot, state: 'closed' }], false],
])('if %s, one that names nobody may be its own: %s', async (_, booked, mayBe) => {
  api.getAccounts.mockResolvedValue(list({ credential_id: 7 }))
  api.getPositions.mockResolvedValue(list(bare))
  api.getInstanceLots.mockResolvedValue(list(...booked))
  const found = await fetchInstancePositions({ id: 'i1', credentialId: '7', symbol: 'BTCUSDT' }, {})
  expect([found.unattributed, found.items.length > 0]).toEqual([mayBe, mayBe])
})

test('if no account can be read, nothing is known', async () => {
  api.getAccounts.mockResolvedValue(list({ credential_id: 7 }, { credential_id: 8 }))
  // Both accounts fail, so the fetch rejects whatever the books say; that is why no lots are set
  // up.
  api.getPositions.mockRejectedValue(lost)
  await expect(fetchInstancePositions({ id: 'i1', credentialId: '7', symbol: '' }, {})).rejects.toThrow(
    'no account',
  )
})
