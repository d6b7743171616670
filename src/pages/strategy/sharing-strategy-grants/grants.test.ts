/*
 * Checks how replies about the users of a code become a `GrantList`, with the service call
 * replaced by `answer`.
 */
import { expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { fetchGrants } from './grants'

const answer = (data: unknown) =>
  vi.spyOn(strategyApi, 'getGrantDetails').mockResolvedValue({ code: 0, data })

test('grants are read with their users, times and states', async () => {
  // The second row has no id, so its key is made of the user and `created_at`, "5_then". That time
  // isn't taken for the start of the grant, so `from` stays empty. `Date.parse` takes a text
  // without a zone as local time.
  answer({
    accessCode: 'X',
    grants: [
      { id: 1, nickname: 'Mika', granted_at: '2027-01-02 03:04:05', expires_at: 'some day' },
      { user_id: 5, created_at: 'then', grant_status: 'revoked' },
      { grantId: 3, user_name: 'lee', status: 'paused', granted_at: Date.parse('2027-01-02T03:04:05') },
    ],
  })
  const common = { avatar: '', until: '' }
  expect(await fetchGrants('1', '2')).toEqual({
    code: 'X',
    label: '',
    grants: [
      {
        ...common,
        key: '1',
        id: '1',
        name: 'Mika',
        status: 'active',
        from: '2027-01-02 03:04:05',
        until: 'some day',
      },
      { ...common, key: '5_then', id: '', name: '用户5', status: 'revoked', from: '' },
      { ...common, key: '3', id: '3', name: 'lee', status: 'paused', from: '2027-01-02 03:04:05' },
    ],
  })
})

// An empty list means that nobody uses the code. An object without a list must reject, or it would
// look the same.
test('a bare list has no code, and a reply without a list says nothing about users', async () => {
  answer([])
  expect(await fetchGrants('1', '2')).toEqual({ code: '', label: '', grants: [] })
  answer({ code: 'X' })
  await expect(fetchGrants('1', '2')).rejects.toThrow('no list')
})
