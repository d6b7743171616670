import { beforeEach, describe, expect, test, vi } from 'vitest'
import { authApi } from '@/api/auth'
import { getRefreshToken, getToken } from '@/api/session'
import { closeAppSocket } from '@/api/socket'
import { relaunch } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { reloadApp } from '@/platform/system'
import { useLogin } from './login'
import { extractAccessToken, extractRefreshToken, lacksPassword } from '@/session/loginReply'
import { hasPassword } from '@/session/missingPassword'
import { getNickname, getUserInfo, saveUserInfo } from '@/session/userInfo'
import { belongsToUser, storeForUser } from '@/session/userState'
import { useExchangeStore } from '@/session/venue'

vi.mock('@/api/socket')
vi.mock('@/api/auth')
vi.mock('@/platform/system', async (original) => ({
  ...(await original<typeof import('@/platform/system')>()),
  reloadApp: vi.fn<() => void>(),
}))
vi.mock('@/platform/pages')
const api = vi.mocked(authApi)

const ANN = { id: 1, nickname: 'Ann' }
const BOB = { id: 2, nickname: 'Bob' }

const signIn = (user: object, tokens: object = { access_token: 'a', refresh_token: 'r' }) => {
  api.login.mockResolvedValueOnce({ code: 0, data: { ...tokens, user } })
  return useLogin().signIn({ username: 'name', password: 'secret' })
}

beforeEach(async () => {
  api.me.mockRejectedValue(new Error('no answer'))
  api.logout.mockResolvedValue({})
  await useLogin().signOut()
  vi.clearAllMocks()
})

test('a login keeps the profile, and leaves tokens and venue to their own places', async () => {
  api.me.mockResolvedValue({ data: { ...ANN, nickname: 'Anna', current_venue: 'bitget', token: 'x' } })
  await signIn({ ...ANN, email: 'ann@x.io' })
  expect(getUserInfo()).toEqual({ ...ANN, nickname: 'Anna', email: 'ann@x.io' })
  expect(useExchangeStore().venue).toBe('bitget')
  expect([getToken(), getRefreshToken()]).toEqual(['a', 'r'])
})

test('the profile of the login stands when the service gives no other', async () => {
  expect(await signIn(ANN)).toMatchObject(ANN)
  expect(await useLogin().refreshProfile()).toEqual(ANN)
})

test('after a login whose profile did not come, the exchange is still asked for', async () => {
  await signIn(ANN)
  api.me.mockResolvedValue({ data: { ...ANN, current_venue: 'bitget' } })
  await useExchangeStore().ensureProfileSynced()
  expect(useExchangeStore().venue).toBe('bitget')
})

test('a reply without a token is no login', async () => {
  await expect(signIn(ANN, {})).rejects.toThrow('请求失败')
  expect(getUserInfo()).toEqual({})
})

test('screens follow a changed profile', async () => {
  const login = useLogin()
  await signIn(ANN)
  expect(login.profile.nickname).toBe('Ann')
  saveUserInfo({ nickname: 'Annie' })
  expect([login.profile.nickname, getNickname()]).toEqual(['Annie', 'Annie'])
})

test('a profile that was asked for before a switch of the exchange does not undo it', async () => {
  await signIn(ANN)
  let answer!: (reply: unknown) => void
  api.me.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const reload = useLogin().refreshProfile()
  useExchangeStore().setVenue('bitget')
  answer({ data: { ...ANN, nickname: 'Annie', current_venue: 'weex' } })
  expect(await reload).toMatchObject({ nickname: 'Annie' })
  expect(useExchangeStore().venue).toBe('bitget')
})

/** The service's answer to one call, which arrives when the test says so. */
function late(call: typeof api.me | typeof api.updateMe) {
  let give!: (profile: object) => void
  call.mockReturnValueOnce(new Promise((resolve) => (give = (profile) => resolve({ data: profile }))))
  return (profile: object) => give({ ...ANN, ...profile })
}

test('a profile that was asked for before a change does not undo it', async () => {
  const { refreshProfile, changeProfile } = useLogin()
  await signIn(ANN)
  const answer = late(api.me)
  const reload = refreshProfile()
  api.updateMe.mockResolvedValueOnce(null)
  await changeProfile({ nickname: 'Anna' }, () => api.updateMe({ nickname: 'Anna' }))
  answer({ nickname: 'Ann' })
  expect(await reload).toMatchObject({ nickname: 'Anna' })
})

test('of two changes at once neither undoes the other, and a refused one changes nothing', async () => {
  const { changeProfile } = useLogin()
  await signIn(ANN)
  const [first, second] = [late(api.updateMe), late(api.updateMe)]
  const changes = [{ nickname: 'Anna' }, { wechat_id: 'w' }].map((sent) =>
    changeProfile(sent, () => api.updateMe(sent)),
  )
  second({ wechat_id: 'w', nickname: 'Anna' })
  first({ nickname: 'Anna', wechat_id: '' })
  await Promise.all(changes)
  expect(getUserInfo()).toMatchObject({ nickname: 'Anna', wechat_id: 'w' })

  const refused = changeProfile({ nickname: 'Bo' }, () => Promise.reject(new Error('no')))
  await expect(refused).rejects.toThrow('no')
  expect(getNickname()).toBe('Anna')
})

test('who has seen the guide keeps that when the service does not hear of it; nobody is asked to sign in for it', async () => {
  const { markStrategyGuideCompleted } = useLogin()
  await markStrategyGuideCompleted()
  expect(api.completeStrategyGuide).not.toHaveBeenCalled()

  await signIn({ ...ANN, strategy_guide_completed: false })
  api.completeStrategyGuide.mockRejectedValue(new Error('lost'))
  await markStrategyGuideCompleted()
  expect(getUserInfo()).toEqual({ ...ANN, strategy_guide_completed: true })
})

const broken = vi.fn<() => void>()
const empty = vi.fn<() => void>()
belongsToUser(broken)
belongsToUser(empty)

async function useAsAnn() {
  api.me.mockResolvedValueOnce({ data: { ...ANN, current_venue: 'bitget', current_account_label: 'Main' } })
  await signIn(ANN)
  storeForUser('draft', { text: 'mine' })
  storage.set('theme', 'light')
}

function expectNoAnn() {
  expect(empty).toHaveBeenCalledOnce()
  expect(storage.get('draft')).toBeUndefined()
  expect(storage.get('theme')).toBe('light')
  expect(useExchangeStore()).toMatchObject({ venue: 'weex', accountLabel: '' })
  expect(closeAppSocket).toHaveBeenCalled()
}

describe('nothing of a user is left', () => {
  test('after the log-out', async () => {
    await useAsAnn()
    vi.spyOn(console, 'error').mockImplementation(() => {})
    broken.mockImplementationOnce(() => {
      throw new Error('one of many')
    })
    await useLogin().signOut()
    expectNoAnn()
    expect(api.logout).toHaveBeenCalledExactlyOnceWith({ refresh_token: 'r' })
    expect([getToken(), getRefreshToken(), getUserInfo()]).toEqual(['', '', {}])
  })

  test('when somebody else signs in where the last login had run out', async () => {
    await useAsAnn()
    await signIn(BOB, { token: 'b' })
    expectNoAnn()
    expect([getToken(), getRefreshToken(), getUserInfo()]).toEqual(['b', '', BOB])
  })

  test('but the same user finds everything again', async () => {
    await useAsAnn()
    await signIn(ANN)
    expect(empty).not.toHaveBeenCalled()
    expect(storage.get('draft')).toEqual({ text: 'mine' })
  })

  test.each([
    ['another user', { data: BOB }, undefined],
    ['nobody knows whom', null, undefined],
    ['the same user', { data: ANN }, { text: 'mine' }],
  ])('when only the profile tells who has signed in: %s', async (_, profile, draft) => {
    await useAsAnn()
    if (profile) api.me.mockResolvedValueOnce(profile)
    api.login.mockResolvedValueOnce({ data: { access_token: 'next' } })
    await useLogin().signIn({ username: 'name', password: 'secret' })
    expect(storage.get('draft')).toEqual(draft)
    expect(empty).toHaveBeenCalledTimes(draft ? 0 : 1)
    expect(getUserInfo()).toEqual(profile?.data ?? {})
    expect(getToken()).toBe('next')
  })

  test('when a profile arrives after the log-out', async () => {
    await signIn(ANN)
    let answer!: (reply: unknown) => void
    api.me.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
    const reload = useLogin().refreshProfile()
    await useLogin().signOut()
    answer({ data: { ...ANN, current_venue: 'bitget' } })
    expect(await reload).toEqual({})
    expect(useExchangeStore().venue).toBe('weex')
  })
})

test('a log-out leaves alone whoever has signed in in another window', async () => {
  await useAsAnn()
  storage.set('login_mark', 'of Bob')
  storage.set('token', 'b')
  await useLogin().signOut()
  expect(reloadApp).toHaveBeenCalled()
  expect([storage.get('token'), storage.get('draft')]).toEqual(['b', { text: 'mine' }])
  storage.remove('login_mark')
})

test('a log-out waits five seconds for the service and no longer', async () => {
  await signIn(ANN)
  vi.useFakeTimers()
  api.logout.mockReturnValue(new Promise(() => {}))
  const out = useLogin().signOut()
  await vi.advanceTimersByTimeAsync(4999)
  expect(getToken()).toBe('a')
  await vi.advanceTimersByTimeAsync(1)
  await out
  expect(getToken()).toBe('')
  vi.useRealTimers()
})

test.each([
  [{ data: { access_token: 't', refresh_token: 'r' } }, 't', 'r'],
  [{ data: { result: { accessToken: 't', refreshToken: 'r' } } }, 't', 'r'],
  [{ result: { data: { token: 't' } } }, 't', ''],
  [{ data: { result: 't' } }, 't', ''],
  [{ data: { access_token: '' } }, '', ''],
])('the tokens of %j', (reply, access, refresh) => {
  expect([extractAccessToken(reply), extractRefreshToken(reply)]).toEqual([access, refresh])
})

test.each([
  [{ need_set_password: 'Yes' }, true],
  [{ needSetPassword: 1 }, true],
  [{ user: { has_password: false } }, true],
  [{ result: { hasPassword: false } }, true],
  [{ is_new_user: true, has_password: true }, false],
  [{ is_new_user: true, has_password: 0, requires_set_password: 'no' }, false],
])('no password yet in %j: %s', (data, isMissing) => expect(lacksPassword({ data })).toBe(isMissing))

test.each([
  [{ is_new_user: true }, {}, true],
  [{ result: { isNewUser: 'yes' } }, {}, true],
  [{ user: { new_user: 1 } }, {}, true],
  [{ is_new_user: true, has_password: true }, {}, false],
  [{ is_new_user: true, need_set_password: true }, { has_password: true }, false],
  [{ is_new_user: false }, { is_new_user: true }, false],
])(
  'after a login by phone with %j and the profile %j, a password is missing: %s',
  async (reply, profile, isMissing) => {
    const login = useLogin()
    const answer = { data: { access_token: 'a', ...reply } }
    for (const call of [api.smsLogin, api.oneClickLogin, api.login]) call.mockResolvedValueOnce(answer)
    api.me.mockResolvedValue({ data: { ...ANN, ...profile } })
    const byPhone = [await login.signInBySms('1', '2'), await login.signInByOneTap('token', '')]
    expect(byPhone.map(lacksPassword)).toEqual([isMissing, isMissing])
    expect(lacksPassword(await login.signIn({ password: 'secret' }))).toBe(false)
  },
)

test.each([
  ['nobody says that there is none', {}, {}, true],
  ['only the login said that there is none', { need_set_password: true }, {}, false],
  ['there is one since the login', { need_set_password: true }, { has_password: true }, true],
  ['the profile says that there is none', {}, { has_password: false }, false],
])('a user has a password, unless the service denies it: %s', async (_, login, profile, has) => {
  await signIn(ANN, { access_token: 'a', ...login })
  api.me.mockResolvedValueOnce({ data: { ...ANN, ...profile } })
  expect(await hasPassword()).toBe(has)
})

const ASKED = [['/pages/set-password/index']]

test.each([
  [{}, { has_password: false }, ASKED],
  [{}, { is_new_user: true }, []],
  [{ need_set_password: true }, {}, ASKED],
  [{ need_set_password: true }, { has_password: true }, []],
])('after the login %j, with the fresh profile %j, the app opens %j', async (login, profile, opened) => {
  await signIn({ ...ANN, ...login })
  api.me.mockResolvedValueOnce({ data: { ...ANN, ...profile } })
  await useLogin().refreshProfile()
  expect(vi.mocked(relaunch).mock.calls).toEqual(opened)
})
