import { expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { fetchSharing, findPublished, publish } from './sharing'

const record = (fields: object) =>
  vi.spyOn(strategyApi, 'getDetail').mockResolvedValue({ code: 0, data: { id: 7, name: 'A', ...fields } })

test.each([
  [{}, {}],
  [
    { marketplaceAccess: 'public_free', marketplace_status: 'published' },
    { access: 'public_free', status: 'published' },
  ],
  [{ marketplace_access: 'private', marketplace_status: 'rejected' }, {}],
  [{ pine_source: '//@version=5' }, { hasPineSource: true }],
  [{ description: 'Created from BTC/USDT' }, {}],
  [{ description: 'Quiet range' }, { description: 'Quiet range' }],
])('a record with %o is shared as %o', async (fields, expected) => {
  record(fields)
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
])('the answer "%s" to a publication says that it is %s', async (status, expected) => {
  vi.spyOn(strategyApi, 'strategyPublish').mockResolvedValue({ code: 0, data: { status } })
  expect(await publish('7', 'public_free')).toBe(expected)
})

test('a publication without an answer is found by what was asked for', async () => {
  record({ marketplace_access: 'public_invite', marketplace_status: 'pending' })
  expect(await findPublished('7', 'public_invite')).toBe('pending')
  expect(await findPublished('7', 'public_free')).toBeNull()
  vi.spyOn(strategyApi, 'getDetail').mockResolvedValue({ code: 0, data: null })
  await expect(findPublished('7', 'public_invite')).rejects.toThrow('no record')
})
