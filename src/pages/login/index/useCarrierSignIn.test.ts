import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dialogs, toast } from '@/platform/dialogs'
import type { CarrierAuth, CarrierListeners, CarrierReply } from '@/platform/carrierAuth'
import { useCarrierSignIn } from './useCarrierSignIn'

/** A carrier's service that answers as the test says. */
let listeners: CarrierListeners | undefined
const carrier = {
  setSecret: vi.fn<() => Promise<void>>(async () => {}),
  checkEnv: async () => ({ resultCode: '600024' }),
  prefetch: async () => ({ resultCode: '600000' }),
  getToken: vi.fn<CarrierAuth['getToken']>(async (_patience, _look, given) => {
    listeners = given
  }),
  close: vi.fn<() => Promise<void>>(async () => {}),
}

const enter = vi.fn<(token: string) => void>()
const fail = vi.fn<(why: string) => void>()
let scope = effectScope()

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  vi.stubEnv('TORVANE_CARRIER_SECRET', 'secret')
  vi.stubGlobal('torvaneShell', { carrierAuth: carrier })
  toast('nothing said')
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

async function start() {
  const signIn = scope.run(() => useCarrierSignIn(enter, fail))!
  await signIn.start()
  return {
    signIn,
    reply: (it: CarrierReply) => listeners?.reply(it),
    tap: (it: CarrierReply) => listeners?.tap(it),
  }
}

test.each([
  [{ resultCode: '600000', token: 'T' }, [['T']], []],
  [{ resultCode: 600000 }, [], [['unsupported']]],
  [{ resultCode: '600011', token: 'T' }, [], [['wifi']]],
  [{ resultCode: '600015' }, [], [['wifi']]],
  [{ resultCode: '600012', msg: 'false' }, [], [['unsupported']]],
])('the reply %o ends the wait', async (said, entered, failed) => {
  const { signIn, reply } = await start()
  expect(signIn.waiting.value).toBe(true)
  reply({ resultCode: '700001' })
  expect(signIn.waiting.value).toBe(true)
  reply(said)
  expect(signIn.waiting.value).toBe(false)
  expect(carrier.close).toHaveBeenCalledOnce()
  // Anything that comes after the end, such as a late token, changes nothing.
  reply({ resultCode: '600000', token: 'late' })
  vi.advanceTimersByTime(15_000)
  expect(enter.mock.calls).toEqual(entered)
  expect(fail.mock.calls).toEqual(failed)
})

test("on the carrier's page the user has all the time, has to tick its terms, and may turn back", async () => {
  const { signIn, reply, tap } = await start()
  reply({ resultCode: '600001' })
  expect(signIn.waiting.value).toBe(false)
  vi.advanceTimersByTime(60_000)
  tap({ resultCode: '700002', result: '{"isChecked":true}' })
  expect(dialogs.toast?.text).not.toBe('login_index_pages_text66')
  tap({ resultCode: '700002', result: { isChecked: false } })
  expect(dialogs.toast?.text).toBe('login_index_pages_text66')
  expect(carrier.close).not.toHaveBeenCalled()
  tap({ resultCode: '700000' })
  expect(carrier.close).toHaveBeenCalledOnce()
  expect([enter, fail].flatMap((told) => told.mock.calls)).toEqual([])
})

test('a silent carrier is given up after 15 s', async () => {
  await start()
  vi.advanceTimersByTime(14_999)
  expect(fail).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(fail).toHaveBeenCalledExactlyOnceWith('timeout')
})

test('a failed preparation stops nobody, a failed start says so and stays', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  carrier.setSecret.mockRejectedValueOnce(new Error('secret'))
  carrier.getToken.mockRejectedValueOnce(new Error('token'))
  const { signIn } = await start()
  expect(carrier.getToken).toHaveBeenCalledOnce()
  expect(signIn.waiting.value).toBe(false)
  expect(signIn.problem.value).toBe('login_index_pages_text63')
  expect(fail).not.toHaveBeenCalled()
})

test.each([
  ['without the service', () => vi.stubGlobal('torvaneShell', {})],
  ['without a secret', () => vi.stubEnv('TORVANE_CARRIER_SECRET', '')],
])('%s a tap says what to do instead', async (_, without) => {
  without()
  const { signIn } = await start()
  expect(signIn.waiting.value).toBe(false)
  expect(carrier.getToken).not.toHaveBeenCalled()
  expect(signIn.problem.value).toBe('login_index_pages_text61')
})
