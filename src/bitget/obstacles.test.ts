import { beforeEach, expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { emptyUserState } from '@/session/userState'
import { bitgetAccounts, bitgetAuthorizations } from './accounts'
import { obstacleOn, remedyFor } from './obstacles'

vi.mock('@/api/bitget')
const api = vi.mocked(bitgetApi)

beforeEach(() => {
  emptyUserState()
  api.getAccounts.mockResolvedValue({
    data: [
      { id: 'good' },
      { id: 'revoked' },
      { id: 'old', is_active: false },
      { id: 'reads', scope: 'read' },
    ],
  })
  api.getCurrentAuthorizations.mockResolvedValue({
    data: [
      { credential_id: 'good', status: 'active' },
      { credential_id: 'revoked', status: 'active', revoked_at_ms: 1, remaining_seconds: 9999 },
    ],
  })
})

test('what keeps strategies from trading is known for each account, and nothing is said before', async () => {
  const IDS = ['good', 'revoked', 'old', 'reads', 'gone', '']
  expect(IDS.map(obstacleOn)).toEqual([null, null, null, null, null, null])
  await bitgetAccounts.get()
  expect(IDS.map(obstacleOn)).toEqual([null, null, 'inactive', 'readOnly', 'unbound', null])
  await bitgetAuthorizations.get()
  expect(IDS.map(obstacleOn)).toEqual([null, 'ended', 'inactive', 'readOnly', 'unbound', null])
})

test('strategies of an account that is gone move to another one, where there is one', async () => {
  await bitgetAccounts.get()
  expect(remedyFor('gone')).toMatchObject({ action: undefined })
  api.getAccounts.mockResolvedValue({ data: [] })
  await bitgetAccounts.get({ force: true })
  expect(remedyFor('gone')).toMatchObject({ action: 'mine_index_pages_bitgetBindAction' })
})
