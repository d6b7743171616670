/*
 * Checks what the app says about accounts on which strategies can't trade, and which account it
 * picks. The mocked service supplies two lists, accounts and authorisations, and the tests load
 * them separately because the answers depend on which of them is known. Both live in shared state,
 * which is emptied before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { emptyUserState } from '@/session/userState'
import { bitgetAccounts, bitgetAuthorizations, useBitgetAccounts } from './accounts'
import { accountChoiceText, noticeAbout, obstacleOn, remedyFor } from './obstacles'

vi.mock('@/api/bitget')
const api = vi.mocked(bitgetApi)

beforeEach(() => {
  emptyUserState()
  // An account without is_active counts as active. 'revoked' looks usable by status and remaining
  // time, but its revoked_at_ms ends it.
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
  // 'old' has no authorisation either, but stays 'inactive', since that is looked at first.
  expect(IDS.map(obstacleOn)).toEqual([null, 'ended', 'inactive', 'unbound', null])
})

const lasting = (credential_id: string, remaining_seconds: number) => ({ credential_id, remaining_seconds })

// The limit of a day is inclusive: 86,400 seconds bring the early notice, 86,401 don't.
test('an authorisation that has ended, or is no longer listed, can be renewed, whatever its key is called, and one that ends within a day is told before', async () => {
  api.getAccounts.mockResolvedValue({
    data: [
      { id: 'old', scope: 'read' },
      { id: 'gone', scope: 'read' },
      { id: 'ends', label: 'Main' },
      { id: 'lasts' },
    ],
  })
  // 'gone' is a listed account here that lacks an authorisation, so it counts as ended, just like
  // 'old' with 0 seconds left.
  api.getCurrentAuthorizations.mockResolvedValue({
    data: [lasting('old', 0), lasting('ends', 86_400), lasting('lasts', 86_401)],
  })
  await Promise.all([bitgetAccounts.get(), bitgetAuthorizations.get()])
  expect(useBitgetAccounts().accounts?.map(accountChoiceText)).toEqual([
    'ID old · 无法交易',
    'ID gone · 无法交易',
    'Main · 授权即将到期',
    'ID lasts',
  ])
  expect(['old', 'gone'].map((id) => remedyFor(id)?.action)).toEqual(
    Array(2).fill('mine_index_pages_bitgetReauthorize'),
  )
  expect(noticeAbout('ends')?.text).toContain('Main 的授权即将到期（剩余 1天）')
  // An authorisation that is about to end is no obstacle yet, so only noticeAbout speaks of it.
  expect([remedyFor('ends'), noticeAbout('lasts')]).toEqual([null, null])
})

/** The account that the app trades on once the service has listed these. */
async function shown(...data: object[]) {
  api.getAccounts.mockResolvedValue({ data })
  // Without `force`, the list loaded by an earlier call could be used again.
  await bitgetAccounts.get({ force: true })
  return useBitgetAccounts().credentialId
}

test('the account that the app has picked stays as long as it is active, even without an authorisation', async () => {
  // Loaded first, so that 'revoked' is known to have ended and is still picked below.
  await bitgetAuthorizations.get()
  // Each call starts from the account that the one before has left picked, so the order of these
  // lines matters: 'revoked' stays until it is inactive, then 'good' until it is no longer listed.
  expect(await shown({ id: 'old', is_active: false }, { id: 'revoked' })).toBe('revoked')
  expect(await shown({ id: 'good' }, { id: 'revoked' })).toBe('revoked')
  expect(await shown({ id: 'good' }, { id: 'revoked', is_active: false })).toBe('good')
  expect(await shown({ id: 'new' }, { id: 'revoked' }, { id: 'good' })).toBe('good')
  expect(await shown({ id: 'new' }, { id: 'revoked' })).toBe('new')
})

test('strategies of an account that is gone move to another one, where there is one', async () => {
  await bitgetAccounts.get()
  // Another account is bound, so the text is about moving there and offers no action. Once the
  // list is empty, binding an account is offered instead.
  expect(remedyFor('gone')).toMatchObject({ action: undefined })
  api.getAccounts.mockResolvedValue({ data: [] })
  await bitgetAccounts.get({ force: true })
  expect(remedyFor('gone')).toMatchObject({ action: 'mine_index_pages_bitgetBindAction' })
})
