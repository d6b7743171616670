/*
 * Runs the venue store against a mocked service, mostly to see which answer wins when several are
 * under way. The store is one object for the whole module, so its state is emptied before each
 * test. Tests that depend on order hold an answer back and release it at a chosen moment.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { authApi } from '@/api/auth'
import { clearTokens, storeTokens } from '@/api/session'
import { dialogs } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { emptyUserState } from './userState'
import { useExchangeStore } from './venue'

vi.mock('@/api/auth')
const api = vi.mocked(authApi)

const store = useExchangeStore()

/** Answers when it is told to. */
function later() {
  // The promise runs its callback at once, so this is set before the function returns.
  let answer!: (reply: unknown) => void
  const promise = new Promise((resolve) => (answer = resolve))
  return { promise, answer }
}

// Emptying the user state also makes the store read its venue again and forget its earlier sync.
// The token is needed because reports and syncs return early without one.
beforeEach(() => {
  vi.clearAllMocks()
  emptyUserState()
  storeTokens('token', '')
})

test.each([
  [' Bitget ', 'bitget'],
  ['okx', 'weex'],
  [undefined, 'weex'],
])('a stored %j starts at %s', async (stored, venue) => {
  storage.set('exchange_venue', stored)
  // The venue is read from storage while the module loads, so the import must come after the value
  // is set, and must be a new one.
  vi.resetModules()
  const started = await import('./venue')
  expect(started.useExchangeStore().venue).toBe(venue)
})

// A snake_case name that is present wins even if its value is null: in the third row 'bitget' is
// never looked at, and the venue stays 'weex'.
test.each([
  [{ current_venue: 'BITGET' }, 'bitget', 'bitget'],
  [{ current_venue: 'okx' }, null, 'weex'],
  [{ current_venue: null, currentVenue: 'bitget' }, null, 'weex'],
  [{ currentAccountLabel: 'Main' }, 'weex', 'weex'],
])('the profile %j', (profile, serverVenue, venue) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  store.applyServerProfile({ current_venue: 'weex', current_account_label: 'Old' })
  store.applyServerProfile(profile)
  expect(store).toMatchObject({ serverVenue, venue })
  // Storage is written when the venue changes, so a venue that stayed at the default leaves
  // nothing there.
  expect(storage.get('exchange_venue') ?? 'weex').toBe(venue)
  expect(store.accountLabel).toBe('currentAccountLabel' in profile ? 'Main' : 'Old')
})

test('of two reports the later one counts, whichever is answered last', async () => {
  const first = later()
  api.updateVenue.mockReturnValueOnce(first.promise)
  api.updateVenue.mockResolvedValueOnce({ data: { current_venue: 'weex' } })
  store.setVenue('bitget')
  const slow = store.reportVenue('bitget')
  store.setVenue('weex')
  await store.reportVenue('weex')
  first.answer({ data: { current_venue: 'bitget' } })
  // True means that the service took the report, even though its answer came too late to be
  // applied.
  expect(await slow).toBe(true)
  expect(store).toMatchObject({ venue: 'weex', serverVenue: 'weex' })
})

test('a report that fails keeps the choice and says so; signed out there is none', async () => {
  api.updateVenue.mockRejectedValueOnce(new Error('no answer'))
  store.setVenue('bitget')
  expect(await store.reportVenue('bitget')).toBe(false)
  expect([store.venue, dialogs.toast?.text]).toEqual(['bitget', 'mine_index_pages_exchangeSyncFailed'])
  clearTokens()
  expect(await store.reportVenue('weex')).toBe(false)
  expect(api.updateVenue).toHaveBeenCalledOnce()
})

test('the profile is asked for once, and its answer is not for the next user', async () => {
  const { promise, answer } = later()
  api.me.mockReturnValueOnce(promise).mockResolvedValue({ data: { current_account_label: 'New' } })
  const sync = Promise.all([store.ensureProfileSynced(), store.ensureProfileSynced()])
  expect(api.me).toHaveBeenCalledOnce()
  // This moves the turn on and drops the shared promise, so the pending answer is ignored and the
  // next call asks again.
  emptyUserState()
  answer({ data: { current_venue: 'bitget' } })
  await sync
  expect(store.venue).toBe('weex')
  await store.ensureProfileSynced()
  expect(store.accountLabel).toBe('New')
})

test('a profile that was asked for while a switch was being reported does not undo it', async () => {
  const report = later()
  const profile = later()
  api.updateVenue.mockReturnValueOnce(report.promise)
  api.me.mockReturnValueOnce(profile.promise)
  store.setVenue('bitget')
  const reported = store.reportVenue('bitget')
  // The report is still open here. Turn and venue will be unchanged when the profile arrives, so
  // the count of open reports alone keeps 'weex' out.
  const synced = store.ensureProfileSynced()
  report.answer({ data: { current_venue: 'bitget' } })
  await reported
  profile.answer({ data: { current_venue: 'weex' } })
  await synced
  expect(store).toMatchObject({ venue: 'bitget', serverVenue: 'bitget' })
})
