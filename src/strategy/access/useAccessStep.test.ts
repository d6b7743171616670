import { nextTick } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { BusinessError } from '@/api/failure'
import { openLoginPage } from '@/api/loginPage'
import { clearTokens, storeTokens } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { replaceUserInfo } from '@/session/userInfo'
import { emptyUserState } from '@/session/userState'
import { needsAccessCode } from '@/strategy/record/accessCode'
import { useAccessStep } from './useAccessStep'

vi.mock('@/api/loginPage', async (original) => ({
  ...(await original<typeof import('@/api/loginPage')>()),
  openLoginPage: vi.fn<typeof openLoginPage>(),
}))
const redeem = vi.fn<typeof strategyApi.redeemMarketplace>()

const invited = { id: '8', marketplaceAccess: 'public_invite', ownerId: '20003' }
const other = { ...invited, id: '9' }

beforeEach(() => {
  emptyUserState()
  storeTokens('token', 'refresh')
  replaceUserInfo({ id: 7 })
  vi.spyOn(strategyApi, 'redeemMarketplace').mockImplementation(redeem)
  redeem.mockReset().mockResolvedValue({ code: 0, data: {} })
})

test.each([
  ['a free one', { ...invited, marketplaceAccess: 'public_free' }, false],
  ["another user's", invited, true],
  ["the user's own", { ...invited, ownerId: '7' }, false],
  ['one of an unknown author', { ...invited, ownerId: undefined }, true],
])('%s: %o needs a code: %s', (_what, strategy, needed) => expect(needsAccessCode(strategy)).toBe(needed))

test('a code opens its strategy once and for all screens, however often it is sent', async () => {
  const step = useAccessStep()
  const access = step.ensureAccess(invited)
  step.code = 'aB3dE6gH'
  await Promise.all([step.redeem(), step.redeem()])
  expect(redeem.mock.calls).toEqual([['8', 'aB3dE6gH']])
  expect(await access).toBe(true)
  expect(step.open).toBe(false)
  expect(await useAccessStep().ensureAccess(invited)).toBe(true)
  expect(needsAccessCode(other)).toBe(true)
  emptyUserState()
  expect(needsAccessCode(invited)).toBe(true)
})

test.each([
  ['', undefined, '请输入订阅码', 0],
  ['ab12', undefined, '请输入8位订阅码', 0],
  ['WRONG123', { data: { granted: true } }, '验证失败，请检查订阅码后重试', 1],
  [
    'WRONG123',
    new BusinessError({ statusCode: 200, data: { code: 40301, msg: '访问码已过期' } }),
    '访问码已过期',
    1,
  ],
])('the code "%s", answered by %o, opens nothing and stays: %s', async (code, reply, reason, calls) => {
  if (reply instanceof Error) redeem.mockRejectedValue(reply)
  else redeem.mockResolvedValue(reply)
  const step = useAccessStep()
  void step.ensureAccess(invited)
  step.code = code
  await nextTick()
  await step.redeem()
  expect($tr(step.refusal)).toBe(reason)
  expect(redeem).toHaveBeenCalledTimes(calls)
  expect(step).toMatchObject({ open: true, code, redeeming: false })
  expect(needsAccessCode(invited)).toBe(true)
})

test('a late answer opens the strategy that its code was for, not the one asked about since', async () => {
  let arrive: ((reply: unknown) => void) | undefined
  redeem.mockReturnValue(new Promise((resolve) => (arrive = resolve)))
  const step = useAccessStep()
  const first = step.ensureAccess(invited)
  step.code = 'aB3dE6gH'
  const sent = step.redeem()
  await nextTick()
  step.open = false
  expect(await first).toBe(false)

  void step.ensureAccess(other)
  arrive?.({ code: 0 })
  await sent
  expect(step).toMatchObject({ open: true, code: '' })
  expect([needsAccessCode(invited), needsAccessCode(other)]).toEqual([false, true])
})

test('a visitor signs in before he is asked for a code', async () => {
  clearTokens()
  const step = useAccessStep()
  expect(await step.ensureAccess(invited)).toBe(false)
  expect(step.open).toBe(false)
  expect(openLoginPage).toHaveBeenCalledOnce()
})
