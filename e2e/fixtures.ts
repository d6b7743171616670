import { randomUUID } from 'node:crypto'
import { expect, test as base } from '@playwright/test'
import { setClock } from './clock.js'

export { expect }

interface Fixtures {
  /** Skips the popups that greet a user, which would otherwise cover the first screen. */
  greeted: boolean
  /** Answers the question about open positions after a pause: whether it comes depends on the hour. */
  keepsPositions: boolean
  /** Console messages that a journey causes on purpose. */
  expectedErrors: RegExp[]
  /** Signs in the demo user, or another one, before the app opens. Unless told otherwise, the user trades at WEEX. */
  signIn: (venue?: 'bitget' | null, user?: string) => Promise<void>
  /** Sets scenarios of the sandbox for this test only, such as `{ balance: 'none' }`. */
  scenario: (wanted: Record<string, string>) => Promise<void>
}

/** Runs in the browser, and notes that everything that greets users once a day has already done so. */
function rememberGreetings() {
  if (window !== top) return
  const today = new Date(Date.now() + 8 * 3600_000).toISOString().slice(0, 10)
  localStorage.setItem('torvane:startup_promo_dismissed_date', JSON.stringify(today))
  localStorage.setItem('torvane:campaign_popup_seen:first-run', '1')
  const localDay = new Date().toLocaleDateString('sv')
  localStorage.setItem('torvane:strategy.promo.shownDate', JSON.stringify(localDay))
}

/** Each journey has its own service, and fails if the app reports an error in the console. */
export const test = base.extend<Fixtures>({
  greeted: [true, { option: true }],
  keepsPositions: [true, { option: true }],
  expectedErrors: [[], { option: true }],

  context: async ({ context, baseURL, greeted }, use) => {
    await context.addCookies([{ name: 'sandbox-world', value: randomUUID(), url: baseURL }])
    await context.addInitScript(setClock, JSON.parse(process.env.JOURNEYS_CLOCK!))
    if (greeted) {
      await context.addInitScript(rememberGreetings)
    }
    await use(context)
  },

  page: async ({ page, expectedErrors, keepsPositions }, use) => {
    if (keepsPositions) {
      const notice = page.getByRole('alertdialog', { name: '已暂停，还有持仓' })
      // Clicks instead of tapping: the journey may have stopped the clock that a tap waits for.
      const keep = notice.getByRole('button', { name: '先不平仓' })
      await page.addLocatorHandler(notice, () => keep.dispatchEvent('click'))
    }
    const errors: string[] = []
    page.on('pageerror', (error) => errors.push(String(error)))
    page.on('console', (message) => {
      if (message.type() === 'error') errors.push(`${message.text()} ${message.location().url}`)
    })
    await use(page)
    expect(errors.filter((error) => !expectedErrors.some((expected) => expected.test(error)))).toEqual([])
  },

  signIn: async ({ context, baseURL }, use) => {
    await use(async (venue, user = '13800138000') => {
      // An open app would notice the new user and start again, in the middle of the journey's next step.
      const open = context.pages().filter((page) => page.url() !== 'about:blank')
      for (const page of open) await page.goto('/sandbox')
      const credentials = { username_or_email: user, password: 'torvane123' }
      const reply = await context.request.post('/api/v1/auth/login', { data: credentials })
      const { data } = await reply.json()
      if (venue) {
        const headers = { Authorization: `Bearer ${data.access_token}` }
        await context.request.put('/api/v1/auth/me/venue', { headers, data: { venue } })
      }
      const login = {
        login_mark: 'journey',
        token: data.access_token,
        refresh_token: data.refresh_token,
        userInfor: data.user,
      }
      const localStorage = Object.entries(login).map(([name, value]) => ({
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
