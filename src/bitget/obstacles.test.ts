import { beforeEach, expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { emptyUserState } from '@/session/userState'
import { bitgetAccounts, bitgetAuthorizations, useBitgetAccounts } from './accounts'
import { accountChoiceText, noticeAbout, obstacleOn, remedyFor } from './obstacles'

vi.mock('@/api/bitget')
const api = vi.mocked(bitgetApi)

beforeEach(() => {
  emptyUserState()
  api.getAccounts.mockResolvedValue({
    data: [{ id: 'good' }, { id: 'revoked' }, { id: 'old', is_active: false }],
  })
  api.getCurrentAuthorizations.mockResolvedValue({
    data: [
      { credential_id: 'good', status: 'active' },
      { credential_id: 'revoked', status: 'active', revoked_at_ms: 1, remaining_seconds: 9999 },
    ],
  })
})

test('what keeps strategies from trading is known for each account, and nothing is said before', async () => {
  const IDS = ['good', 'revoked', 'old', 'gone', '']
  expect(IDS.map(obstacleOn)).toEqual([null, null, null, null, null])
  await bitgetAccounts.get()
  expect(IDS.map(obstacleOn)).toEqual([null, null, 'inactive', 'unbound', null])
  await bitgetAuthorizations.get()
  expect(IDS.map(obstacleOn)).toEqual([null, 'ended', 'inactive', 'unbound', null])
})

const lasting = (credential_id: string, remaining_seconds: number) => ({ credential_id, remaining_seconds })

test('a key that can trade comes first, whatever it is called, and an authorisation that ends within a day is told before', async () => {
  api.getAccounts.mockResolvedValue({
    data: [{ id: 'reads', scope: 'read' }, { id: 'ends', label: 'Main', scope: 'read' }, { id: 'lasts' }],
  })
  api.getCurrentAuthorizations.mockResolvedValue({
    data: [lasting('reads', 0), lasting('ends', 86_400), lasting('lasts', 86_401)],
  })
  await bitgetAccounts.get()
  const { accounts, credentialId } = useBitgetAccounts()
  expect(credentialId).toBe('ends')
  expect(accounts?.map(accountChoiceText)).toEqual(['Main · 授权即将到期', 'ID lasts', 'ID reads · 无法交易'])
  expect(noticeAbout('ends')?.text).toContain('Main 的授权即将到期（剩余 1天）')
  expect([remedyFor('ends'), noticeAbout('lasts'), obstacleOn('reads')]).toEqual([null, null, 'readOnly'])
})

test('strategies of an account that is gone move to another one, where there is one', async () => {
  await bitgetAccounts.get()
  expect(remedyFor('gone')).toMatchObject({ action: undefined })
  api.getAccounts.mockResolvedValue({ data: [] })
  await bitgetAccounts.get({ force: true })
  expect(remedyFor('gone')).toMatchObject({ action: 'mine_index_pages_bitgetBindAction' })
})
