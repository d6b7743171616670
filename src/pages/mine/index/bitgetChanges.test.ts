/*
 * Checks that unbinding and renaming end with what the service really holds, even if an answer is
 * late, lost or a refusal. The API and the dialogs are mocked, while the shared account list is
 * the real one, so each test reads the outcome from there.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { bitgetApi } from '@/api/bitget'
import { BusinessError, NetworkError } from '@/api/failure'
import { bitgetAccounts, useBitgetAccounts } from '@/bitget/accounts'
import { confirm, toast } from '@/platform/dialogs'
import { renameAccount, unbindAccount } from './bitgetChanges'

vi.mock('@/api/bitget')
vi.mock('@/platform/dialogs')
const api = vi.mocked(bitgetApi)

const [A, B] = [{ credential_id: 'A' }, { credential_id: 'B', label: 'old' }]
const list = (...items: object[]) => ({ data: { items } })
const ids = () => useBitgetAccounts().accounts?.map(({ credentialId }) => credentialId)
const find = (id: string) => useBitgetAccounts().accounts!.find(({ credentialId }) => credentialId === id)!
const refusal = (data: object) => new BusinessError({ statusCode: 200, data })

// The reset also removes the mocked answers, so they are set again before the list is loaded. Each
// test then starts with A and B known and a user who agrees to every question.
beforeEach(async () => {
  vi.resetAllMocks()
  emptyUserState()
  vi.mocked(confirm).mockResolvedValue(true)
  api.getAccounts.mockResolvedValue(list(A, B))
  await bitgetAccounts.get()
})

test('an older answer does not bring back an unbound account', async () => {
  let arrive!: (reply: unknown) => void
  // A promise runs its function at once, so `arrive` is set before it is called below.
  api.getAccounts.mockReturnValue(new Promise((resolve) => (arrive = resolve)))
  // This request is still open while A is unbound. Its answer, which includes A, arrives last and
  // must not replace the shorter list.
  const late = bitgetAccounts.get({ force: true })
  await unbindAccount(find('A'))
  expect(ids()).toEqual(['B'])
  arrive(list(A, B))
  await late
  expect(ids()).toEqual(['B'])
})

const lost = new NetworkError('no answer')
// On another phone.
const unbound = refusal({ code: 400, data: { reason: 'CREDENTIAL_INACTIVE' } })
// After a failed removal the list is fetched again and decides: without A, the unbinding counts as
// done whatever the failure was; with A, the failure is told.
test.each([
  ['no answer', 'has gone', lost, list(B), ['B'], 'mine_index_pages_bitgetUnbindDone'],
  ['no answer', 'is still there', lost, list(A, B), ['A', 'B'], 'no answer'],
  ['a refusal', 'has gone', unbound, list(B), ['B'], 'mine_index_pages_bitgetUnbindDone'],
])(
  'when an unbinding gets %s and the account %s, that is told',
  async (_answer, _state, failure, now, left, text) => {
    api.removeAccount.mockRejectedValue(failure)
    api.getAccounts.mockResolvedValue(now)
    await unbindAccount(find('A'))
    expect(ids()).toEqual(left)
    expect(vi.mocked(toast).mock.lastCall?.[0]).toBe(text)
  },
)

test.each([
  [{ code: 40008 }, true],
  [{ code: 400, reason: 'ACCOUNT_IN_USE' }, true],
  [{ code: 400, data: { reason: 'ACCOUNT_IN_USE' } }, true],
  [{ code: 400, data: { reason: 'CREDENTIAL_INACTIVE' } }, false],
])('after the refusal %j, the user is asked whether to force it: %s', async (body, isAsked) => {
  // Only the first removal is refused. A second call takes place just when the user is asked and
  // agrees, so the recorded `force` values show whether that happened.
  api.removeAccount.mockRejectedValueOnce(refusal(body)).mockResolvedValue({ code: 0 })
  await unbindAccount(find('A'))
  expect(api.removeAccount.mock.calls.map(([, how]) => how?.force)).toEqual(isAsked ? [false, true] : [false])
  expect(ids()).toEqual(isAsked ? ['B'] : ['A', 'B'])
})

test('a label counts as changed only when it has', async () => {
  api.updateAccountLabel.mockRejectedValue(new NetworkError('no answer'))
  await expect(renameAccount(find('B'), 'new')).rejects.toThrow('no answer')
  // The update still gets no answer, but the fetched list now has the new label, which is enough
  // for success.
  api.getAccounts.mockResolvedValue(list(A, { ...B, label: 'new' }))
  await renameAccount(find('B'), 'new')
  expect(find('B').label).toBe('new')
})
