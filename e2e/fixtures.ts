import { randomUUID } from 'node:crypto'
import { expect, test as base } from '@playwright/test'

export { expect }

interface Fixtures {
  /** Messages of the browser's console that a journey brings about on purpose. */
  expectedErrors: RegExp[]
  /** Signs the demo user in, before the app is opened. */
  signIn: () => Promise<void>
  /** Sets scenarios of the sandbox for this test alone, such as `{ balance: 'none' }`. */
  scenario: (wanted: Record<string, string>) => Promise<void>
}

/** A journey has a service of its own, and fails when the app reports an error in the console. */
export const test = base.extend<Fixtures>({
  expectedErrors: [[], { option: true }],

  context: async ({ context, baseURL }, use) => {
    await context.addCookies([{ name: 'sandbox-world', value: randomUUID(), url: baseURL }])
    await use(context)
  },

  page: async ({ page, expectedErrors }, use) => {
    const errors: string[] = []
    page.on('pageerror', (error) => errors.push(String(error)))
    page.on('console', (message) => {
      if (message.type() === 'error') errors.push(`${message.text()} ${message.location().url}`)
    })
    await use(page)
    expect(errors.filter((error) => !expectedErrors.some((expected) => expected.test(error)))).toEqual([])
  },

  signIn: async ({ context, baseURL }, use) => {
    await use(async () => {
      const login = { username_or_email: '13800138000', password: 'torvane123' }
      const reply = await context.request.post('/api/v1/auth/login', { data: login })
      const { data } = await reply.json()
      const tokens = { token: data.access_token, refresh_token: data.refresh_token }
      const localStorage = Object.entries(tokens).map(([name, value]) => ({
        name: `torvane:${name}`,
        value: JSON.stringify(value),
      }))
      const { cookies } = await context.storageState()
      await context.setStorageState({
        cookies,
        origins: [{ origin: new URL(baseURL!).origin, localStorage }],
      })
    })
  },

  scenario: async ({ context }, use) => {
    await use(async (wanted) => {
      const reply = await context.request.post('/sandbox/scenario', { data: wanted })
      expect(reply.ok(), await reply.text()).toBe(true)
    })
  },
})
