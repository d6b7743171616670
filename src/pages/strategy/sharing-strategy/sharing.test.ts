/*
 * Checks how the record of a strategy tells whether it is shared, and how `publish` relies on
 * that. `record` replaces the detail call, which `publish` makes before it sends anything. The
 * tests therefore set up a record first, even where only the answer to the publication matters.
 */
import { expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { fetchSharing, publish } from './sharing'

const record = (fields: object) =>
  vi.spyOn(strategyApi, 'getDetail').mockResolvedValue({ code: 0, data: { id: 7, name: 'A', ...fields } })

// "new" says nothing of a review, so a private strategy with it has no status. "reviewing" does,
// and "second_look" counts as pending only because the access is public. A rejected strategy keeps
// its access but loses its status, so it can be submitted again.
test.each([
  [{}, {}],
  [
    { marketplaceAccess: 'public_free', marketplace_status: 'published' },
    { access: 'public_free', status: 'published' },
  ],
  [{ marketplace_access: 'private', marketplace_status: 'rejected' }, {}],
  [{ marketplace_access: 'private', marketplace_status: 'new' }, {}],
  [{ marketplace_access: 'private', marketplace_status: 'reviewing' }, { status: 'pending' }],
  [
    { marketplace_access: 'public_free', marketplace_status: 'second_look' },
    { access: 'public_free', status: 'pending' },
  ],
  [{ marketplace_access: 'public_free', marketplace_status: 'rejected' }, { access: 'public_free' }],
  [{ pine_source: '//@version=5' }, { hasPineSource: true }],
  [{ description: 'Created from BTC/USDT' }, {}],
  [{ description: 'Quiet range' }, { description: 'Quiet range' }],
])('a record with %o is shared as %o', async (fields, expected) => {
  record(fields)
  // `toEqual` treats undefined fields as absent, so a private strategy needs no `access` or
  // `status` here.
  expect(await fetchSharing('7')).toEqual({
    card: expect.objectContaining({ id: '7', title: 'A' }),
    description: '',
    hasPineSource: false,
    ...expected,
  })
})

test.each([
  ['published', 'published'],
  ['queued', 'pending'],
  [undefined, 'pending'],
])('the answer "%s" to a publication says that it is %s', async (answer, status) => {
  record({})
  vi.spyOn(strategyApi, 'strategyPublish').mockResolvedValue({ code: 0, data: { status: answer } })
  expect(await publish('7', 'public_free')).toEqual({ access: 'public_free', status })
})

test('what was submitted already stays as it is, and nothing is sent if nobody knows', async () => {
  // Clears calls left by the test above, since the last line expects none at all.
  const send = vi.spyOn(strategyApi, 'strategyPublish').mockClear()
  const submitted = { access: 'public_invite', status: 'pending' }
  record({ marketplace_access: 'public_invite', marketplace_status: 'pending' })
  expect(await publish('7', 'public_free')).toMatchObject(submitted)
  // Without a record it is unknown whether the strategy was submitted, so `publish` rejects before
  // it sends.
  vi.spyOn(strategyApi, 'getDetail').mockResolvedValue({ code: 0, data: null })
  await expect(publish('7', 'public_free')).rejects.toThrow('no record')
  expect(send).not.toHaveBeenCalled()
})
