import { expect, test, vi } from 'vitest'
import { authApi } from '@/api/auth'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { getToken, storeTokens } from '@/api/session'
import { handle } from './service.ts'

// A refused call opens the login page, but there is no app here to show it.
vi.mock('@/platform/pages', async (original) => ({
  ...(await original<typeof import('@/platform/pages')>()),
  open: async () => {},
}))

type Operation = (...given: unknown[]) => Promise<unknown>

/** Every module of calls that the app has. */
const modules = import.meta.glob<Record<string, Record<string, Operation>>>(
  ['../src/api/*.ts', '!**/*.test.ts'],
  { eager: true },
)

/** Passes for an id, a text, a list and a record, so that any call accepts it. */
const anything = Object.assign(['1'], { trim: () => '1' })

/** No such path, the wrong method, a broken handler, or a refused login because the call doesn't send it. */
const UNFIT = /^(404|405|500|200 20001) /

test('every call of the app has an answer', async () => {
  const answers: string[] = []
  vi.stubGlobal('fetch', async (address: string, { method = '', headers = {}, body }: RequestInit) => {
    const url = address.slice(address.indexOf('/api/'))
    const names = Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value])
    const reply = await handle({
      method,
      url,
      headers: { ...Object.fromEntries(names), cookie: 'sandbox-world=operations' },
      body: typeof body === 'string' ? body : undefined,
    })
    const text = String(reply.body)
    const code = fieldsOf(JSON.parse(text)).text('code')
    answers.push(`${reply.status} ${code} ${method} ${url.split('?')[0]}`)
    return new Response(text, { status: reply.status })
  })

  const calls = Object.values(modules)
    .flatMap((exported) => Object.entries(exported).filter(([name]) => name.endsWith('Api')))
    .flatMap(([, family]) => Object.values(family))
  for (const call of calls) {
    if (!getToken()) {
      const login = await authApi.login({ username: '13800138000', password: 'torvane123' })
      const tokens = fieldsOf(unwrapData(login))
      storeTokens(tokens.text('access_token'), tokens.text('refresh_token'))
    }
    await call(anything, anything, anything).catch(() => {})
  }
  expect(answers.length).toBeGreaterThanOrEqual(calls.length)
  expect(answers.filter((answer) => UNFIT.test(answer))).toEqual([])
}, 30_000)
