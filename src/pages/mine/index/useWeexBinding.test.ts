/*
 * Drives useWeexBinding through a login by code, with the exchange API, the gates and the page
 * mocked and fake timers in place of real waiting. Each test starts from an open sheet that shows
 * code k1, with no account and a first poll due after 2500 ms. From there a test changes what the
 * mocks answer, moves the clock and reads the state of the binding. The connection is shared by
 * the tests, so the setup empties it again.
 */
import { effectScope, nextTick, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useWeexConnection } from '@/account/weexConnection'
import { exchangeApi } from '@/api/exchange'
import { BusinessError, NetworkError } from '@/api/failure'
import { storeTokens } from '@/api/session'
import { dialogs, toast } from '@/platform/dialogs'
import { fakePage } from '@/platform/__mocks__/pages'
import { useWeexBinding, type WeexBinding } from './useWeexBinding'

vi.mock('@/api/exchange')
vi.mock('@/ui/qrCode', () => ({ drawQrCode: (text: string) => `picture of ${text}` }))
vi.mock('@/account/gates', () => ({ requireLogin: () => true, ensureSurveyForBindWeex: async () => true }))

vi.mock('@/platform/pages')

const api = vi.mocked(exchangeApi)
/**
 * Must equal the lifetime in useWeexBinding, because the expiry test stops one millisecond before
 * it.
 */
const LIFETIME = 5 * 60_000
const lost = new NetworkError('no network')
const refusal = (code: number) => new BusinessError({ statusCode: 200, data: { code, msg: 'Not yours' } })

let scope: EffectScope
let binding: WeexBinding

beforeEach(async () => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  localStorage.clear()
  storeTokens('token', 'refresh')
  toast('')
  useWeexConnection().noteChange([])
  // Numbering the keys lets a test tell whether a code was kept or requested anew: k1 belongs to
  // the setup, k2 is the next request.
  let codes = 0
  api.createWeexQrCode.mockImplementation(async () => ({
    data: { qr_key: `k${++codes}`, qr_url: 'https://w/1' },
  }))
  api.getAccounts.mockResolvedValue([])
  reports(1)
  fakePage.visible.value = true
  scope = effectScope()
  binding = scope.run(useWeexBinding)!
  await binding.start()
  // start() doesn't wait for the code it requests; this lets the pending promises settle before a
  // test looks.
  await pass(0)
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

const pass = (time: number) => vi.advanceTimersByTimeAsync(time)
const asked = () => api.pollWeexQrCodeStatus.mock.calls.length

function reports(status: number) {
  api.pollWeexQrCodeStatus.mockResolvedValue({ data: { qr_status: status } })
}

/** Replies that the test gives, in any order. */
function reportsLater() {
  // One entry per poll, in the order of the calls. Calling replies[0](3) answers the first poll
  // with status 3 and lets the binding react.
  const replies: ((status: number) => Promise<unknown>)[] = []
  api.pollWeexQrCodeStatus.mockImplementation(
    () =>
      new Promise((resolve) => replies.push((status) => (resolve({ data: { qr_status: status } }), pass(0)))),
  )
  return replies
}

function leave() {
  fakePage.visible.value = false
}
function comeBack() {
  fakePage.visible.value = true
  return pass(0)
}

test('a code is scanned, confirmed, and done when the account is there', async () => {
  expect(binding).toMatchObject({ open: true, state: 'waiting', code: { image: 'picture of https://w/1' } })
  reports(2)
  await pass(2500)
  expect(binding.state).toBe('scanned')
  // A lower status after a higher one must not move the state back, since the binding keeps the
  // furthest stage reached.
  reports(1)
  await pass(1200)
  expect(binding.state).toBe('scanned')

  reports(3)
  await pass(1200)
  expect([binding.state, binding.open]).toEqual(['confirmed', true])
  // However long the account takes, the user has logged in: nothing expires.
  await pass(LIFETIME)
  // The account is looked for every 1200 ms. The 250th repeat falls at exactly 300,000 ms, which
  // is no longer below the limit, so the search ends as "late" and sets no further timer.
  expect(binding.state).toBe('late')
  const count = api.getAccounts.mock.calls.length
  await pass(10_000)
  expect(api.getAccounts).toHaveBeenCalledTimes(count)
  api.getAccounts.mockResolvedValue([{ id: 1 }])
  // In the state "late", a check by hand skips the code and reads the accounts directly.
  await binding.checkNow()
  expect([binding.open, dialogs.toast?.text]).toEqual([false, 'mine_index_pages_text79'])
})

test('a late answer about an old code says nothing about the new one', async () => {
  const replies = reportsLater()
  await pass(2500)
  await binding.makeCode()
  // Status 3 would confirm the login, but it answers a poll for k1, which makeCode() has outdated.
  await replies[0]!(3)
  expect([binding.state, binding.code?.key]).toEqual(['waiting', 'k2'])
})

test('who gets no code learns why, until there is one', async () => {
  api.createWeexQrCode.mockRejectedValueOnce(lost)
  await binding.makeCode()
  expect(binding).toMatchObject({ state: 'failed', refusal: 'no network' })
  await binding.makeCode()
  expect(binding).toMatchObject({ state: 'waiting', refusal: '' })
})

test('a check that gets lost is repeated; a refusal of the service ends it', async () => {
  api.pollWeexQrCodeStatus.mockRejectedValue(lost)
  await pass(2500)
  expect(binding).toMatchObject({ state: 'waiting', interrupted: true })
  // This refusal counts as a lost answer: polling goes on, or the scan reported next would never
  // be seen. Code 10011 below does end it.
  api.pollWeexQrCodeStatus.mockRejectedValue(refusal(10002))
  await pass(2500)
  reports(2)
  await pass(2500)
  expect(binding).toMatchObject({ state: 'scanned', interrupted: false })

  api.pollWeexQrCodeStatus.mockRejectedValue(refusal(10011))
  // A scanned code is polled every 1200 ms, so the shorter step is enough here.
  await pass(1200)
  expect(binding).toMatchObject({ state: 'refused', refusal: 'Not yours' })
  const count = asked()
  await pass(10_000)
  expect(asked()).toBe(count)
})

test('a code expires when the service, asked once more, knows of no login; it may still take it', async () => {
  // Polls come every 2500 ms, so the 120th falls on the very end of the lifetime. It still asks
  // the service, and only its answer turns the state to "expired".
  await pass(LIFETIME - 1)
  expect(binding.state).toBe('waiting')
  await pass(1)
  expect(binding.state).toBe('expired')
  // Asked by hand, the same answer doesn't expire the code but gives it another minute and
  // restarts the polling.
  await binding.checkNow()
  expect(binding.state).toBe('waiting')
  reports(2)
  await pass(2500)
  expect(binding.state).toBe('scanned')
})

test('who comes back late from the exchange, on a weak network, has still logged in', async () => {
  const replies = reportsLater()
  await pass(2500)
  leave()
  await pass(LIFETIME)
  // Hiding the page stops the timer, so the poll sent before leaving remains the only one.
  expect(asked()).toBe(1)

  api.pollWeexQrCodeStatus.mockRejectedValueOnce(lost)
  await comeBack()
  expect(binding.state).toBe('waiting')
  // The answer from before the pause must be dropped. If it counted, a status of 1 after the
  // lifetime would set "expired" and end the polling.
  await replies[0]!(1)
  api.getAccounts.mockResolvedValue([{ id: 1 }])
  reports(3)
  await pass(2500)
  expect([binding.open, useWeexConnection().status]).toEqual([false, 'connected'])
})

test('the same code shows again within its time, and a request that a pause has cut off is made anew', async () => {
  binding.open = false
  // The watcher that pauses the polling runs on the next tick after the sheet closes.
  await nextTick()
  await pass(60_000)
  expect(asked()).toBe(0)
  await binding.start()
  // Reopening within the lifetime checks k1 at once instead of waiting for the next interval.
  expect([binding.code?.key, asked()]).toEqual(['k1', 1])

  binding.open = false
  await nextTick()
  await pass(LIFETIME)
  void binding.start()
  await nextTick()
  // Leaves while k2 is being requested. Its answer is then ignored and the state stays "making",
  // which is why coming back requests k3.
  leave()
  await pass(0)
  await comeBack()
  expect([binding.state, binding.code?.key]).toEqual(['waiting', 'k3'])
})

test('a new authorisation is done when the account has been read again, and its code is used up', async () => {
  // With an account already connected, the status alone can't prove that the renewal is done; a
  // successful reading is needed too.
  useWeexConnection().noteChange([
    { id: '1', uid: '', loginName: '', label: '', createdAt: null, isActive: true },
  ])
  api.getAccounts.mockRejectedValue(lost)
  reports(3)
  await pass(2500)
  expect(binding).toMatchObject({ open: true, state: 'confirmed' })

  binding.open = false
  await nextTick()
  api.getAccounts.mockResolvedValue([{ id: 1 }])
  // The account is read outside the binding. On the next start the connection is up, so the
  // confirmed code has nothing left to wait for.
  await useWeexConnection().load()
  await binding.start()
  await pass(0)
  expect(binding.code?.key).toBe('k2')
})

test('who unlinks an account that arrived behind a closed sheet can bind anew', async () => {
  reports(3)
  await pass(2500)
  binding.open = false
  await nextTick()
  await binding.start()
  await pass(0)
  // No account has been found and nothing else has changed, so the confirmed k1 is kept and the
  // search goes on.
  expect([binding.state, binding.code?.key]).toEqual(['confirmed', 'k1'])

  binding.open = false
  await nextTick()
  // Noting a change moves the counter past the one remembered at confirmation, which makes k1
  // useless even though no account is connected.
  useWeexConnection().noteChange([])
  await binding.start()
  await pass(0)
  expect(binding.code?.key).toBe('k2')
})

test('a phone that closes the app amid a login finds it again', async () => {
  scope.stop()
  api.getAccounts.mockResolvedValue([{ id: 1 }])
  reports(3)
  scope = effectScope()
  binding = scope.run(useWeexBinding)!
  // Checked before any time passes: the sheet and the code come from what was kept on the device,
  // not from a new request.
  expect(binding).toMatchObject({ open: true, state: 'waiting', code: { key: 'k1' } })
  await pass(0)
  expect([binding.open, useWeexConnection().status]).toEqual([false, 'connected'])

  scope.stop()
  scope = effectScope()
  // Finishing clears the code, and with it the kept copy, so a later page opens without the sheet.
  expect(scope.run(useWeexBinding)!.open).toBe(false)
})

test('nothing is asked once the page is gone', async () => {
  scope.stop()
  const count = asked()
  await pass(10_000)
  expect(asked()).toBe(count)
})
