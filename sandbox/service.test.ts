/*
 * Tests the router on its own and the service through whole calls. A visitor from `visitSandbox`
 * acts in one world and switches scenarios with calls to `/sandbox/scenario`. The steps within a
 * test build on each other, as sessions, sent codes and scenarios stay in the world between calls.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { visitSandbox } from './client.ts'
import { createRouter, get, post } from './router.ts'
import { handle } from './service.ts'

// Runs after a failed test too, so that a faked `Date` doesn't leak into the next one.
afterEach(() => vi.useRealTimers())

test('a fixed segment wins over an id, and a slash at the end is part of the address', () => {
  // `{id}` is listed before `latest`, so the expectations hold only if the router sorts. GET and
  // POST on `/things/` don't clash, since the method is part of the router's key.
  const match = createRouter([
    get('/things/{id}', 'none', () => 'one'),
    get('/things/{id}/parts', 'none', () => 'parts'),
    get('/things/latest', 'none', () => 'latest'),
    get('/things/', 'none', () => 'all'),
    post('/things/', 'none', () => 'new'),
  ])
  const name = (method: string, path: string) => {
    const found = match(method, path)
    return typeof found === 'string' ? found : [found.route.pattern, found.params.id]
  }
  expect(name('GET', '/things/latest')).toEqual(['/things/latest', undefined])
  expect(name('GET', '/things/a%20b')).toEqual(['/things/{id}', 'a b'])
  expect(name('GET', '/things/7/parts')).toEqual(['/things/{id}/parts', '7'])
  expect(name('GET', '/things/')).toEqual(['/things/', undefined])
  // `/things` splits into two parts and `/things/` into three, and no route here has two.
  expect(name('GET', '/things')).toBe('unknown path')
  expect(name('PUT', '/things/')).toBe('wrong method')
})

test('worlds know nothing of each other, and a reset forgets', async () => {
  const one = visitSandbox('one')
  const other = visitSandbox('other')
  const session = await one.signIn()
  await one.put('/api/v1/auth/me', { nickname: 'Ada' })
  await other.signIn()
  expect((await other.get('/api/v1/auth/me')).data.nickname).toBe('Torvane Demo')

  // A token from one world is unknown in another, hence 20003.
  other.use(session.access_token)
  expect((await other.get('/api/v1/auth/me')).code).toBe(20003)

  await one.post('/sandbox/reset')
  await one.signIn()
  expect((await one.get('/api/v1/auth/me')).data.nickname).toBe('Torvane Demo')
})

test('scenarios change the answers, and unknown ones are refused', async () => {
  const app = visitSandbox()
  await app.post('/sandbox/scenario', { service: 'failing', paths: '/api/v1/coins' })
  expect((await app.get('/api/v1/coins/')).status).toBe(503)
  expect((await app.get('/api/v1/market/symbols')).status).toBe(200)

  // `paths` isn't sent again and stays `/api/v1/coins`, so the empty lists still apply to the
  // address below.
  await app.post('/sandbox/scenario', { service: 'up', lists: 'empty' })
  expect((await app.get('/api/v1/coins/')).data).toMatchObject({ items: [], total: 0 })
  expect((await app.post('/sandbox/scenario', { weather: 'rain' })).status).toBe(400)
})

test('a login expires, is refreshed once, and ends with the log-out', async () => {
  const app = visitSandbox()
  expect((await app.get('/api/v1/auth/me')).code).toBe(20001)
  const first = await app.signIn()
  await app.post('/sandbox/scenario', { login: 'expired' })
  expect((await app.get('/api/v1/auth/me')).code).toBe(20002)

  const refresh = () => app.post('/api/v1/auth/refresh-token', { refresh_token: first.refresh_token })
  const second = await refresh()
  expect(second.code).toBe(0)
  // The same refresh token a second time: the first call has used it up.
  expect((await refresh()).code).toBe(20003)
  app.use(String(second.data.access_token))
  // `login` is still `expired`, yet the token from the refresh is accepted.
  expect((await app.get('/api/v1/auth/me')).code).toBe(0)

  await app.post('/api/v1/auth/logout', { refresh_token: second.data.refresh_token })
  expect((await app.get('/api/v1/auth/me')).code).toBe(20003)
})

test('whoever registers with the code that was sent can sign in, by password and by code', async () => {
  const app = visitSandbox()
  const phone = '13900139000'
  const form = { phone, password: 'secret-1' }
  // The right code, but none has been sent to this number yet.
  expect((await app.post('/api/v1/auth/register', { ...form, verification_code: '123456' })).code).not.toBe(0)
  await app.post('/api/v1/auth/send-sms-code', { phone, action: 'verify' })
  expect((await app.post('/api/v1/auth/register', { ...form, verification_code: '111111' })).code).not.toBe(0)
  // One wrong try doesn't spoil the code that was sent.
  expect((await app.post('/api/v1/auth/register', { ...form, verification_code: '123456' })).code).toBe(0)

  await app.signIn(phone, 'secret-1')
  expect((await app.get('/api/v1/auth/me')).data).toMatchObject({ phone: `+86${phone}`, has_password: true })
  const wrong = await app.post('/api/v1/auth/login', { username_or_email: phone, password: 'secret-2' })
  expect(wrong).toMatchObject({ code: 426, msg: 'Wrong username or password' })

  await app.post('/api/v1/auth/send-sms-code', { phone, action: 'login' })
  expect((await app.post('/api/v1/auth/sms-login', { phone, code: '123456' })).data.is_new_user).toBe(false)
})

test('a code lasts five minutes and five tries', async () => {
  // Only `Date` is faked. Real timers go on, so nothing that waits for one gets stuck.
  vi.useFakeTimers({ toFake: ['Date'] })
  const app = visitSandbox()
  const phone = '13800138000'
  const send = () => app.post('/api/v1/auth/send-sms-code', { phone, action: 'login' })
  const enter = async (code: string) => (await app.post('/api/v1/auth/sms-login', { phone, code })).code

  await send()
  // 301 seconds, one more than a code lasts.
  vi.advanceTimersByTime(5 * 60_000 + 1000)
  expect(await enter('123456')).not.toBe(0)

  await send()
  // Five wrong tries use up the code, so even the right one fails afterwards, until a new one is
  // sent.
  for (let i = 0; i < 5; i += 1) expect(await enter('000000')).not.toBe(0)
  expect(await enter('123456')).not.toBe(0)

  await send()
  expect(await enter('123456')).toBe(0)
})

const pieceOfVideo = (range: string) =>
  handle({ method: 'GET', url: '/api/pictures/videos/own-strategy-en.mp4', headers: { range } })

test('a video comes piece by piece, as iPhones ask for it', async () => {
  const piece = await pieceOfVideo('bytes=10-19')
  expect(piece.status).toBe(206)
  expect(piece.headers['content-range']).toMatch(/^bytes 10-19\/\d+$/)
  expect(piece.body).toHaveLength(10)
  // The total stands after the slash in `bytes 10-19/total`. Positions count from 0, so the last
  // byte is at `length - 1`, and a range from `length` on has nothing to give: 416.
  const length = Number(piece.headers['content-range']!.split('/')[1])
  expect((await pieceOfVideo(`bytes=${length - 5}-`)).body).toHaveLength(5)
  expect((await pieceOfVideo(`bytes=${length}-`)).status).toBe(416)
})
