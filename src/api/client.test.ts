import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { $tr } from '@/locale'
import { dialogs, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { back, open } from '@/platform/pages'
import { createPage, showPages } from '@/platform/pageStack'
import type { PagePath } from '@/platform/pageTable'
import { reloadApp } from '@/platform/system'
import { client, path, type CallOptions } from './client'
import { BusinessError, untoldFailure, type CallError } from './failure'
import { wasRefused } from './lostAnswer'
import { beginSignOut, clearTokens, storeTokens } from './session'

const LOGIN = '/pages/login/index'
const EXPIRED: Answer = [200, { code: 20002, msg: 'expired' }]
const SIGNED_OUT = 'utils_errorcode_utils_text1'
const FAILED = 'utils_errorcode_utils_text8'
const NO_ANSWER = 'utils_errorcode_utils_text10'

vi.mock('@/platform/pages')

vi.mock('@/platform/system', async (original) => ({
  ...(await original<typeof import('@/platform/system')>()),
  reloadApp: vi.fn<() => void>(),
}))

type Answer = [status: number, body: unknown]
const sent: { url: string; method: string; headers: Record<string, string>; body: unknown }[] = []

/** Answers each call by its address and what it carries; null: no network. */
function serve(answer: (call: (typeof sent)[number]) => Answer | null) {
  vi.stubGlobal('fetch', async (url: string, { method, headers, body }: RequestInit) => {
    const call = {
      url,
      method: String(method),
      headers: headers as Record<string, string>,
      body: body ? JSON.parse(String(body)) : undefined,
    }
    sent.push(call)
    const given = answer(call)
    if (!given) throw new TypeError('Failed to fetch')
    const [status, reply] = given
    const text = typeof reply === 'string' ? reply : JSON.stringify(reply)
    return new Response(status === 204 ? null : text, { status })
  })
}

/** What the user reads, in the language of the test. */
const toastText = () => $tr(dialogs.toast?.text)

const isRefresh = ({ url }: { url: string }) => url.endsWith('/api/v1/auth/refresh-token')
const failure = (call: Promise<unknown>) =>
  call.then(
    () => expect.unreachable(),
    (error: CallError) => error,
  )

async function refused() {
  await failure(client.get('/api/v1/x', { auth: true }))
  await vi.advanceTimersByTimeAsync(600)
}

/** The stack of pages. */
const stand = (...paths: PagePath[]) =>
  showPages(
    paths.map((path, at) => createPage(path, {}, at)),
    'none',
  )

beforeAll(() => {
  vi.useFakeTimers()
  vi.mocked(open).mockImplementation(async () => {
    stand('/pages/mine/index', LOGIN)
    return true
  })
})

beforeEach(async () => {
  await vi.advanceTimersByTimeAsync(10_000)
  storeTokens('old', 'refresh')
  stand('/pages/mine/index')
  vi.mocked(open).mockClear()
  vi.mocked(reloadApp).mockClear()
  sent.length = 0
  toast('nothing')
})

const outcome = (call: Promise<unknown>) =>
  call.then(
    () => 'done',
    (error: CallError) =>
      'isNetworkError' in error ? 'no answer' : wasRefused(error) ? 'failed' : 'unclear',
  )

const PAGE = '<!doctype html><title>Welcome to our hotel</title>'

// What a reply means for a read, for a change, and for one that moves money.
test.each<[string, Answer, got: string, changed: string, moved: string]>([
  ['a code of 0', [200, { code: 0 }], 'done', 'done', 'done'],
  ['a code of "0"', [200, { code: '0', data: 1 }], 'done', 'done', 'done'],
  ['no content', [204, ''], 'done', 'done', 'done'],
  ['a result without a code', [200, { access_token: 't' }], 'done', 'done', 'done'],
  ['a "yes" without a code', [200, { success: true, data: null, message: 'ok' }], 'done', 'done', 'done'],
  ['an empty record', [200, {}], 'done', 'done', 'unclear'],
  ['null', [200, null], 'done', 'done', 'unclear'],
  ['mere words', [200, { message: 'Saved' }], 'done', 'done', 'unclear'],
  ['mere words in a result', [200, { data: { msg: 'Saved', detail: null } }], 'done', 'done', 'unclear'],
  ['a mere word', [200, '"ok"'], 'done', 'done', 'unclear'],
  ['an error without a code', [200, { error: 'sign in first', data: { id: 1 } }], 'done', 'failed', 'failed'],
  ['a "no" without a code', [200, { success: false, id: 1 }], 'done', 'failed', 'failed'],
  ['nothing', [200, ''], 'no answer', 'no answer', 'no answer'],
  ['the page of a proxy', [200, PAGE], 'no answer', 'no answer', 'no answer'],
  ['JSON that was cut off', [200, '{"code": 0, "da'], 'no answer', 'no answer', 'no answer'],
])('%s', async (_name, answer, got, changed, moved) => {
  serve(() => answer)
  expect(await outcome(client.get('/api/v1/x'))).toBe(got)
  expect(await outcome(client.post('/api/v1/x'))).toBe(changed)
  expect(await outcome(client.post('/api/v1/x', {}, { needsProof: true }))).toBe(moved)
})

const weexExpired = { code: 400, detail: { weex_code: '20005' } }

test.each<[string, Answer | null, text: string]>([
  ['a code of its own', [200, { code: 1, msg: 'No' }], 'No'],
  ['an empty code', [200, { code: '' }], FAILED],
  ['a null code', [200, { code: null }], FAILED],
  ['an expired exchange login', [200, weexExpired], FAILED],
  ['the same with a 401', [401, { data: { weexCode: 20005 } }], FAILED],
  ['a missing permission', [200, { code: 20004, msg: ' Not yours ' }], 'Not yours'],
  ['a 500', [500, { msg: 'stack trace' }], 'utils_errorcode_utils_text_500'],
  ['a 400 with a text', [400, { msg: 'Wrong size' }], 'Wrong size'],
  [
    'a 400 with its reason in a detail',
    [400, { msg: 'Failed', detail: 'Nothing left today' }],
    'Nothing left today',
  ],
  ['a 403 with a reason', [403, { detail: { message: 'Not yours' } }], 'Not yours'],
  ['a 403 without one', [403, { detail: 'Forbidden' }], 'utils_errorcode_utils_text2'],
  ['a 429 with a reason', [429, { msg: 'Wait an hour' }], 'Wait an hour'],
  ['a 400 without one', [400, { detail: [{ loc: 1 }] }], FAILED],
  ['a failure left to the caller', [400, { stateCode: 11998 }], FAILED],
  ['no connection', null, NO_ANSWER],
])('after %s the caller can tell why, and nobody else has', async (_name, answer, text) => {
  serve(() => answer)
  const error = await failure(client.post('/api/v1/x'))
  expect(error).toMatchObject(answer ? { statusCode: answer[0], data: answer[1] } : { isNetworkError: true })
  expect([untoldFailure(error), toastText()]).toEqual([$tr(text), 'nothing'])
  expect(sent).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(open).not.toHaveBeenCalled()
  expect(storage.text('token')).toBe('old')
})

test.each<[string, 'put' | 'delete', answers: (Answer | null)[], outcome: string]>([
  ['a lost answer', 'put', [null, [200, { code: 0 }]], 'done'],
  [
    'a fault of the service',
    'put',
    [
      [503, {}],
      [200, { code: 0 }],
    ],
    'done',
  ],
  ['two lost answers', 'put', [null, null], 'no answer'],
  ['a refusal', 'put', [[400, {}]], 'failed'],
  ['a lost answer to a deletion that was done', 'delete', [null, [404, {}]], 'done'],
  ['a deletion of what is not there', 'delete', [[404, {}]], 'failed'],
])('what can be sent again is, after %s', async (_name, method, answers, result) => {
  const left = [...answers]
  serve(() => left.shift() ?? null)
  expect(await outcome(client[method]('/api/v1/x', {}, { repeatable: true }))).toBe(result)
  expect(sent).toHaveLength(answers.length)
})

test('the login goes along as each call asks for it', async () => {
  serve(() => DONE)
  const tokens = async (options: CallOptions) => {
    await client.post('/api/v1/x', {}, options)
    return [sent.at(-1)?.headers.Authorization, sent.at(-1)?.headers.token]
  }
  expect(await tokens({ auth: true })).toEqual(['Bearer old', 'old'])
  expect(await tokens({ auth: 'optional' })).toEqual(['Bearer old', 'old'])
  expect(await tokens({})).toEqual([undefined, undefined])
  clearTokens()
  expect(await tokens({ auth: 'optional' })).toEqual([undefined, undefined])

  const error = await failure(client.get('/api/v1/x', { auth: true }))
  expect(error.isTold).toBe(true)
  expect(toastText()).toBe($tr('utils_request_utils_text2'))
  expect(sent).toHaveLength(4)
})

test('three calls that expire together make one refresh and three retries', async () => {
  serve((call) =>
    isRefresh(call)
      ? [200, { code: 0, data: { accessToken: 'new' } }]
      : call.headers.token === 'new'
        ? [200, { data: call.url.slice(-1) }]
        : EXPIRED,
  )
  const calls = ['a', 'b', 'c'].map((name) => client.get(`/api/v1/${name}`, { auth: true }))
  expect(await Promise.all(calls)).toEqual([{ data: 'a' }, { data: 'b' }, { data: 'c' }])
  expect(sent.filter(isRefresh).map(({ body }) => body)).toEqual([{ refresh_token: 'refresh' }])
  expect(sent).toHaveLength(7)
  expect([storage.text('token'), storage.text('refresh_token')]).toEqual(['new', 'refresh'])
})

/** What another window of the browser does to the tokens that both use. */
function elsewhere(token: string, mark = storage.text('login_mark')) {
  storage.set('login_mark', mark)
  storage.set('token', token)
  storage.set('refresh_token', token)
}

const NEW: Answer = [200, { code: 0, data: { access_token: 'new', refresh_token: 'new' } }]
const DONE: Answer = [200, { code: 0, data: 'done' }]

interface Expiry {
  /** To the refresh; null: no network. */
  refresh?: Answer | null
  /** To the call that comes once more, with a new token. */
  again?: Answer | null
  /** While the refresh is on its way. */
  meanwhile?: () => void
  /** What the caller gets. */
  gets: object
  /** The token that is kept. */
  token: string
  toast?: string
  leadsTo?: 'login' | 'new start'
}

const over = { gets: { isTold: true }, token: '', toast: SIGNED_OUT, leadsTo: 'login' } as const
const unknown = (text: string) => ({ gets: { isTold: false, message: $tr(text) }, token: 'old' })
const trouble = (status: number) => `utils_errorcode_utils_text_${status}`

test.each<[string, Expiry]>([
  ['the refresh brings a new token', { gets: { data: 'done' }, token: 'new' }],
  ['the refresh is refused by a code', { refresh: [200, { code: 20003 }], ...over }],
  ['the refresh is refused by its status', { refresh: [401, ''], ...over }],
  ['the new token is refused too', { again: [401, {}], ...over }],

  ['the refresh meets no network', { refresh: null, ...unknown(NO_ANSWER) }],
  ['the refresh meets a 503', { refresh: [503, { code: 503 }], ...unknown(trouble(503)) }],
  ['the refresh meets a code of trouble', { refresh: [200, { code: 500 }], ...unknown(FAILED) }],
  ['a proxy answers the refresh', { refresh: [200, PAGE], ...unknown(NO_ANSWER) }],
  ['a proxy refuses the refresh', { refresh: [403, PAGE], ...unknown('utils_errorcode_utils_text2') }],
  ['the refresh brings no token', { refresh: [200, { code: 0, data: {} }], ...unknown(FAILED) }],

  ['the repeated call meets no network', { again: null, ...unknown(NO_ANSWER), token: 'new' }],
  ['the repeated call meets a 502', { again: [502, PAGE], ...unknown(trouble(502)), token: 'new' }],
  [
    'the repeated call is refused for what it asks',
    {
      again: [200, { code: 1, msg: 'Insufficient balance' }],
      gets: { isTold: false, code: 1 },
      token: 'new',
    },
  ],
  [
    'the repeated call finds the WEEX account expired',
    { again: [200, { code: 1, weex_code: 20005 }], gets: { isTold: false }, token: 'new' },
  ],

  ['the user signs out meanwhile', { meanwhile: clearTokens, gets: { isTold: true }, token: '' }],
  [
    'somebody else signs in here meanwhile',
    {
      meanwhile: () => storeTokens('his', 'his'),
      gets: { isTold: true },
      token: 'his',
    },
  ],
  [
    'another window has renewed the login meanwhile',
    {
      meanwhile: () => elsewhere('new'),
      refresh: [200, { code: 20003 }],
      gets: { data: 'done' },
      token: 'new',
    },
  ],
  [
    'somebody else signs in in another window meanwhile',
    {
      meanwhile: () => elsewhere('his', 'his'),
      gets: { isTold: true },
      token: 'his',
      leadsTo: 'new start',
    },
  ],
])('a login has expired, and %s', async (_name, expiry) => {
  const { refresh = NEW, again = DONE, meanwhile, gets, token, toast = 'nothing', leadsTo } = expiry
  serve((call) => {
    if (call.headers.token === 'new') return again
    if (!isRefresh(call)) return EXPIRED
    meanwhile?.()
    return refresh
  })
  const result = await client.put('/api/v1/x', {}, { auth: true }).catch((error: object) => error)
  expect(result).toMatchObject(gets)
  expect([storage.text('token'), storage.text('refresh_token')]).toEqual(
    token === 'old' ? ['old', 'refresh'] : [token, token],
  )
  expect(toastText()).toBe($tr(toast))
  await vi.advanceTimersByTimeAsync(10_000)
  expect(open).toHaveBeenCalledTimes(leadsTo === 'login' ? 1 : 0)
  expect(reloadApp).toHaveBeenCalledTimes(leadsTo === 'new start' ? 1 : 0)
  expect(sent.every(({ headers }) => headers.token !== 'his')).toBe(true)
})

interface End {
  status?: number
  /** What another window does before the answer comes. */
  meanwhile?: () => void
  auth?: boolean
  gets: object
  token: string
  refreshes?: number
}

test.each<[string, End]>([
  ['the session ends at once', { gets: { leadsToLogin: true }, token: '' }],
  ['the same with another status', { status: 403, gets: { leadsToLogin: true }, token: '' }],
  [
    'a status that may mean less renews it',
    { status: 401, gets: { data: 'done' }, token: 'new', refreshes: 1 },
  ],
  [
    'a call that came without it is sent again',
    { auth: false, gets: { data: 'done' }, token: 'new', refreshes: 1 },
  ],
  [
    'another window has a newer one',
    { meanwhile: () => elsewhere('new'), gets: { data: 'done' }, token: 'new' },
  ],
  [
    'somebody else has signed in',
    { meanwhile: () => elsewhere('his', 'his'), gets: { isTold: true }, token: 'his' },
  ],
])('the service says that there is no login any more: %s', async (_name, end) => {
  const { status = 200, meanwhile, auth = true, gets, token, refreshes = 0 } = end
  serve((call) => {
    if (isRefresh(call)) return NEW
    if (call.headers.token === 'new') return DONE
    meanwhile?.()
    return [status, { code: 20001 }]
  })
  const result = await client.get('/api/v1/x', { auth }).catch((error: object) => error)
  expect(result).toMatchObject(gets)
  expect(storage.text('token')).toBe(token)
  expect(sent.filter(isRefresh)).toHaveLength(refreshes)
  expect(toastText()).toBe($tr(token ? 'nothing' : 'utils_request_utils_text2'))
  await vi.advanceTimersByTimeAsync(600)
  expect(open).toHaveBeenCalledTimes(token ? 0 : 1)
  expect(reloadApp).toHaveBeenCalledTimes(token === 'his' ? 1 : 0)
})

test('a login that another window has renewed is used at once', async () => {
  serve((call) => {
    if (call.headers.token === 'new') return DONE
    elsewhere('new')
    return EXPIRED
  })
  expect(await client.get('/api/v1/x', { auth: true })).toMatchObject({ data: 'done' })
  expect(sent.some(isRefresh)).toBe(false)
})

test('no call leaves in the name of whoever has signed in in another window', async () => {
  serve(() => DONE)
  elsewhere('his', 'his')
  for (const auth of [true, 'optional'] as const) await failure(client.get('/api/v1/x', { auth }))
  expect(sent).toEqual([])
  expect(reloadApp).toHaveBeenCalled()
})

test('calls that end a session together, and later ones, lead to the login page once and say why once', async () => {
  serve(() => [401, {}])
  const calls = [1, 2, 3].map((id) => failure(client.get(path`/api/v1/x/${id}`, { auth: true })))
  for (const error of await Promise.all(calls)) expect(error.isTold).toBe(true)
  expect(sent.filter(isRefresh)).toHaveLength(1)
  await failure(client.get('/api/v1/x', { auth: true }))
  expect(toastText()).toBe($tr(SIGNED_OUT))
  await vi.advanceTimersByTimeAsync(799)
  expect(open).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(vi.mocked(open).mock.calls).toEqual([[LOGIN]])
})

test('a wrong password that is refused like a login is told as that, and ends no session', async () => {
  serve(() => [401, { detail: 'Wrong password' }])
  const error = await failure(client.post('/api/v1/auth/login', { password: 'x' }))
  expect([untoldFailure(error), wasRefused(error), storage.text('token')]).toEqual([
    'Wrong password',
    true,
    'old',
  ])
})

test('who signs out hears nothing of a login that had run out', async () => {
  serve(() => EXPIRED)
  beginSignOut()
  await failure(client.post('/api/v1/x', {}, { auth: true }))
  await vi.advanceTimersByTimeAsync(1000)
  expect(dialogs.toast?.text).toBe('nothing')
  expect(open).not.toHaveBeenCalled()
})

test('who signs out is not sent to the login page for an earlier refusal', async () => {
  serve(() => [401, {}])
  await failure(client.get('/api/v1/x', { auth: true }))
  clearTokens()
  await vi.advanceTimersByTimeAsync(3000)
  expect(open).not.toHaveBeenCalled()
})

test('a call refused late leaves whoever registers meanwhile where he is', async () => {
  clearTokens()
  serve(() => [200, {}])
  stand(LOGIN, '/pages/register/index')
  await refused()
  expect(open).not.toHaveBeenCalled()
  expect(back).not.toHaveBeenCalled()
})

test('who goes back from the login page is not sent there again by the page that loads below', async () => {
  clearTokens()
  serve(() => [200, {}])
  await refused()
  await refused()
  expect(open).toHaveBeenCalledTimes(1)
  stand('/pages/mine/index')
  await refused()
  expect(open).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(5000)
  await refused()
  expect(open).toHaveBeenCalledTimes(2)
})

test('ids are written into the address, and what is no id sends nothing', async () => {
  serve(() => [200, {}])
  await client.get(path`/api/v1/x/${' a b%2F '}/y`, {
    query: { page: 1, keyword: '', live: false, q: 'ä&b' },
  })
  expect(sent[0]?.url).toMatch(/\/api\/v1\/x\/a%20b%252F\/y\?page=1&live=false&q=%C3%A4%26b$/)

  for (const id of ['', ' ', '.', '..', 'a/b', 'a?b', 'a#b', undefined as unknown as string]) {
    const error = await failure(client.delete(path`/api/v1/x/${id}`))
    expect(error).not.toBeInstanceOf(BusinessError)
  }
  expect(sent).toHaveLength(1)
})
