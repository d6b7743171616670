import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import { $tr } from '@/locale'
import { dialogs, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { client, path, type CallOptions } from './client'
import { BusinessError, failureText, ReplyError, type CallError } from './failure'
import { beginSignOut, clearTokens, storeTokens } from './session'

const LOGIN = '/pages/login/index'
const EXPIRED = { code: 20002, msg: 'expired' }
const SIGNED_OUT = 'utils_request_utils_text1'

interface FakePage {
  path: string
}

const stack = vi.hoisted(() => ({
  open: vi.fn<(path: string) => Promise<void>>(),
  back: vi.fn<(count: number) => Promise<void>>(),
  pages: { value: [] as FakePage[] },
}))
vi.mock('@/platform/pages', () => {
  const pages = shallowRef<FakePage[]>([])
  stack.pages = pages
  stack.open.mockImplementation(async (path) => void (pages.value = [...pages.value, { path }]))
  stack.back.mockImplementation(async (count) => void (pages.value = pages.value.slice(0, -count)))
  return stack
})

type Answer = [status: number, body: unknown]
const sent: { url: string; method: string; headers: Record<string, string>; body: unknown }[] = []

/** Answers each call by its address and what it carries; throws when there is no answer. */
function serve(answer: (call: (typeof sent)[number]) => Answer | Promise<Answer>) {
  vi.stubGlobal('fetch', async (url: string, { method, headers, body }: RequestInit) => {
    const call = {
      url,
      method: String(method),
      headers: headers as Record<string, string>,
      body: body ? JSON.parse(String(body)) : undefined,
    }
    sent.push(call)
    const [status, reply] = await answer(call)
    return { status, text: () => Promise.resolve(typeof reply === 'string' ? reply : JSON.stringify(reply)) }
  })
}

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

beforeAll(() => void vi.useFakeTimers())

beforeEach(async () => {
  await vi.advanceTimersByTimeAsync(10_000)
  storeTokens('old', 'refresh')
  stack.pages.value = [{ path: '/pages/mine/index' }]
  stack.open.mockClear()
  sent.length = 0
  toast('nothing')
})

test.each([{ code: '0', data: 1 }, { code: 0 }, { data: 1 }, [{ code: 5 }], 'plain'])(
  '%j is a success, handed over whole',
  async (body) => {
    serve(() => [200, body])
    expect(await client.get('/api/v1/x')).toEqual(body)
  },
)

const weexExpired = { code: 400, detail: { weex_code: '20005' } }

test.each<[string, Answer, { toast?: string; login?: number; marked: boolean; options?: CallOptions }]>([
  ['a code of its own', [200, { code: 1, msg: 'No' }], { marked: false }],
  ['an empty code', [200, { code: '' }], { marked: false }],
  ['a null code', [200, { code: null }], { marked: false }],
  ['an expired exchange login', [200, weexExpired], { marked: false }],
  ['the same with a 401', [401, { data: { weexCode: 20005 } }], { marked: false }],
  ['a missing permission', [200, { code: 20004, msg: ' Not yours ' }], { toast: 'Not yours', marked: true }],
  [
    'a missing login',
    [200, { code: 20001 }],
    { toast: 'utils_request_utils_text2', login: 600, marked: true },
  ],
  ['a 500', [500, { msg: 'stack trace' }], { toast: 'utils_errorcode_utils_text_500', marked: true }],
  ['a 400 with a text', [400, { msg: 'Wrong size' }], { toast: 'Wrong size', marked: true }],
  [
    'a 400 without one',
    [400, { detail: [{ loc: 1 }] }],
    { toast: 'utils_errorcode_utils_text8', marked: true },
  ],
  ['a silent failure', [500, ''], { marked: true, options: { silent: true } }],
  ['a failure left to the caller', [400, { stateCode: 11998 }], { marked: false }],
])('%s', async (_name, [status, body], { toast = 'nothing', login, marked, options }) => {
  serve(() => [status, body])
  const error = await failure(client.get('/api/v1/x', options))
  expect(error).toBeInstanceOf(ReplyError)
  expect(error).toMatchObject({ statusCode: status, data: body, toastShown: marked })
  expect(dialogs.toast?.text).toBe($tr(toast))
  expect(sent).toHaveLength(1)

  await vi.advanceTimersByTimeAsync((login ?? 10_000) - 1)
  expect(stack.open).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(stack.open).toHaveBeenCalledTimes(login ? 1 : 0)
  expect(storage.text('token')).toBe(login ? '' : 'old')
})

test('without a connection the user is told once, and the caller gets the same text', async () => {
  serve(() => Promise.reject(new TypeError('Failed to fetch')))
  const error = await failure(client.get('/api/v1/x'))
  expect(error).toMatchObject({ isNetworkError: true, toastShown: true, msg: dialogs.toast?.text })
  expect(failureText(error)).toBe($tr('utils_errorcode_utils_text10'))
})

test('the login goes along as each call asks for it', async () => {
  serve(() => [200, {}])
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
  expect(error.toastShown).toBe(true)
  expect(dialogs.toast?.text).toBe($tr('utils_request_utils_text2'))
  expect(sent).toHaveLength(4)
})

test('three calls that expire together make one refresh and three retries', async () => {
  serve((call) =>
    isRefresh(call)
      ? [200, { code: 0, data: { accessToken: 'new' } }]
      : [200, call.headers.token === 'new' ? { data: call.url.slice(-1) } : EXPIRED],
  )
  const calls = ['a', 'b', 'c'].map((name) => client.get(`/api/v1/${name}`, { auth: true }))
  expect(await Promise.all(calls)).toEqual([{ data: 'a' }, { data: 'b' }, { data: 'c' }])
  expect(sent.filter(isRefresh).map(({ body }) => body)).toEqual([{ refresh_token: 'refresh' }])
  expect(sent).toHaveLength(7)
  expect([storage.text('token'), storage.text('refresh_token')]).toEqual(['new', 'refresh'])
})

test.each<[string, (call: { headers: Record<string, string>; url: string }) => Answer]>([
  ['a refused refresh', (call) => (isRefresh(call) ? [500, ''] : [200, EXPIRED])],
  ['a refresh without a token', (call) => [200, isRefresh(call) ? { data: {} } : EXPIRED]],
  [
    'a repeated call that fails',
    (call) => [
      200,
      isRefresh(call)
        ? { data: { access_token: 'new' } }
        : call.headers.token === 'new'
          ? { code: 1, msg: 'No' }
          : EXPIRED,
    ],
  ],
])('%s ends the session, with one login page for all calls', async (_name, answer) => {
  serve(answer)
  const calls = [1, 2, 3].map((id) => failure(client.put(path`/api/v1/x/${id}`, {}, { auth: true })))
  for (const error of await Promise.all(calls)) {
    expect(error).toMatchObject({ data: EXPIRED, toastShown: true })
  }
  expect(dialogs.toast?.text).toBe($tr(SIGNED_OUT))
  expect([storage.text('token'), storage.text('refresh_token')]).toEqual(['', ''])
  await vi.advanceTimersByTimeAsync(799)
  expect(stack.open).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(stack.open.mock.calls).toEqual([[LOGIN]])
})

test('a refresh that answers after the log-out signs nobody in, and nobody else out', async () => {
  const answer: Answer = [200, { data: { access_token: 'new', refresh_token: 'new' } }]
  const slowly = () => new Promise<Answer>((resolve) => void setTimeout(resolve, 100, answer))
  serve((call) => (isRefresh(call) ? slowly() : [200, EXPIRED]))
  for (const next of ['', 'next user']) {
    storeTokens('old', 'refresh')
    const late = failure(client.get('/api/v1/x', { auth: true }))
    await vi.advanceTimersByTimeAsync(50)
    clearTokens()
    storeTokens(next, next)
    await vi.advanceTimersByTimeAsync(10_000)
    expect(await late).toMatchObject({ toastShown: true })
    expect(sent.filter(isRefresh).length).toBeGreaterThan(0)
    expect([storage.text('token'), storage.text('refresh_token')]).toEqual([next, next])
    expect(stack.open).not.toHaveBeenCalled()
  }
})

test('who signs out hears nothing of a login that had run out', async () => {
  serve(() => [200, EXPIRED])
  beginSignOut()
  await failure(client.post('/api/v1/x', {}, { auth: true }))
  await vi.advanceTimersByTimeAsync(1000)
  expect(dialogs.toast?.text).toBe('nothing')
  expect(stack.open).not.toHaveBeenCalled()
})

test('who signs out is not sent to the login page for an earlier refusal', async () => {
  serve(() => [401, {}])
  await failure(client.get('/api/v1/x', { auth: true }))
  clearTokens()
  await vi.advanceTimersByTimeAsync(3000)
  expect(stack.open).not.toHaveBeenCalled()
})

test('a call refused late leaves whoever registers meanwhile where he is', async () => {
  clearTokens()
  serve(() => [200, {}])
  const registering = [{ path: LOGIN }, { path: '/pages/register/index' }]
  stack.pages.value = registering
  await refused()
  expect(stack.pages.value).toEqual(registering)
})

test('who goes back from the login page is not sent there again by the page that loads below', async () => {
  clearTokens()
  serve(() => [200, {}])
  await refused()
  await refused()
  expect(stack.open).toHaveBeenCalledTimes(1)
  stack.pages.value = stack.pages.value.slice(0, -1)
  await refused()
  expect(stack.open).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(5000)
  await refused()
  expect(stack.open).toHaveBeenCalledTimes(2)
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
