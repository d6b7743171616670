/*
 * Measures what an answer of the assistant costs in a conversation with 100 older messages. The
 * faked history and the stored date are set up before the page opens, since both take effect only
 * for later loads. The first figure runs inside the page from the Enter key to the first text. The
 * second then sets the main thread's work against the time that passes until the typing dots are
 * gone.
 */
import type { Page } from '@playwright/test'
import { test } from './fixtures.ts'

const OLDER = 100

/** Gives the assistant's conversation a long past. */
async function rememberMuch(page: Page) {
  const messages = Array.from({ length: OLDER }, (_, i) => ({
    id: i + 1,
    role: i % 2 ? 'assistant' : 'user',
    content: i % 2 ? '## BTC\n\n- **66,800**\n- 67,900\n\n> AI' : 'BTC?',
  }))
  await page.route('**/conversations/latest*', (route) =>
    route.fulfill({ json: { code: 0, data: { id: 290, messages } } }),
  )
  await page.addInitScript(() => {
    const today = new Date().toLocaleDateString('sv')
    localStorage.setItem('torvane:ai_assistant_daily_auto_conversation_date', JSON.stringify(today))
  })
}

/** What the main thread does, except painting: there is no graphics chip here to help with that. */
const busyTime = async (page: Page) => {
  const browser = await page.context().newCDPSession(page)
  await browser.send('Performance.enable')
  return async () => {
    const { metrics } = await browser.send('Performance.getMetrics')
    // These counters are in seconds and keep adding up, so the caller subtracts two readings; 0.25
    // comes back as 250 ms.
    const parts = ['ScriptDuration', 'LayoutDuration', 'RecalcStyleDuration']
    return metrics.reduce((sum, { name, value }) => sum + (parts.includes(name) ? value * 1000 : 0), 0)
  }
}

test('an answer is written under many older messages', async ({ page, signIn, figure }) => {
  test.slow()
  await signIn()
  await rememberMuch(page)
  await page.goto('/pages/index/assistant')
  const pane = page.locator('.pane:not(.away)')
  // Half of the 100 messages are answers, so index 49 is the last of the old ones.
  await pane
    .locator('.answer')
    .nth(OLDER / 2 - 1)
    .waitFor()
  await page.waitForLoadState('networkidle')
  await pane.getByRole('textbox').fill('请详细说说')

  // Not awaited yet: it resolves only after the key press below, so waiting here would never end.
  const firstWords = page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const begin = ({ timeStamp }: Event) => {
          const look = () => {
            const last = [...document.querySelectorAll('.answer')].at(-1)
            // Dots and text together mark an answer that is being written; dots alone don't count
            // as first words.
            const shows = last?.querySelector('.typing-dots') && last.textContent.trim()
            if (shows) resolve(performance.now() - timeStamp)
            else requestAnimationFrame(look)
          }
          look()
        }
        addEventListener('keydown', begin, { capture: true, once: true })
      }),
  )
  await pane.getByRole('textbox').press('Enter')
  figure('question sent to the first words of its answer', await firstWords)

  const busy = await busyTime(page)
  const [busyBefore, before] = [await busy(), Date.now()]
  await pane.locator('.typing-dots').waitFor({ state: 'detached' })
  const share = ((await busy()) - busyBefore) / (Date.now() - before)
  figure('script and layout while an answer of 4,000 letters is written', share * 100, '%')
})
