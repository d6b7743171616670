import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { authApi } from '@/api/auth'
import { failureText } from '@/api/failure'
import { sendCode, sendLoginCode } from './verificationCode'

vi.mock('@/api/auth')
const api = vi.mocked(authApi)

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  api.sendSmsCode.mockResolvedValue({ code: 0 })
})
afterEach(() => vi.useRealTimers())

const JOINED = [[{ phone: '+8613800138000', scene: 'login' }]]

test.each([
  ['sent by the phone: ours sends none', '+86', async () => {}, []],
  ['refused by the phone: ours sends it', '+86', () => Promise.reject(new Error('no')), JOINED],
  ['the phone is silent: ours sends it', '+86', () => new Promise<void>(() => {}), JOINED],
  ['abroad: ours sends it', '+852', async () => {}, [[{ phone: '+85213800138000', scene: 'login' }]]],
])('a login code %s', async (_, areaCode, getCode, calls) => {
  vi.stubGlobal('torvaneShell', { smsCodes: { getCode } })
  const sent = sendLoginCode(areaCode, '13800138000')
  await vi.advanceTimersByTimeAsync(8000)
  await sent
  expect(api.sendSmsCode.mock.calls).toEqual(calls)
})

test.each([
  [{ msg: 'Later' }, 'Later'],
  [{}, '验证码发送失败'],
  [null, '验证码发送失败'],
])('the reply %o has sent no code for a registration, but any other', async (reply, text) => {
  api.sendVerificationCode.mockResolvedValue(reply)
  const failure: unknown = await sendCode({ email: 'a@b.c' }, 'register').catch((error: unknown) => error)
  expect(failureText(failure, 'register_index_pages_text18')).toBe(text)
  for (const purpose of ['reset_password', 'bind_email'] as const) await sendCode({ email: 'a@b.c' }, purpose)
})
