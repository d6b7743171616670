/*
 * Starts strategies from their detail page and checks in the service's own list that exactly one
 * copy runs, with the take profit and stop loss the user confirmed. The list is read through
 * onOtherPhone, so the result doesn't rest on what the page claims. A second test pauses and
 * resumes one strategy while the service answers oddly, and judges by the button that the page
 * then shows.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { confirmation, startButton, success } from './start'

/**
 * Skips pages marked inert, whose buttons could have the same name. The exact match keeps "启动"
 * from also finding a longer name such as "启动策略".
 */
const button = (page: Page, name: string) =>
  page.locator('.page:not([inert])').getByRole('button', { name, exact: true })

interface Run {
  template_id: string
  status: string
  take_profit_pct: number
  stop_loss_pct: number
  tp_sl_mode: string
}

/** The user's copies of a strategy. */
async function copiesOf(page: Page, id: string): Promise<Run[]> {
  const { items } = await onOtherPhone(page, 'GET', 'v1/strategies/?size=50')
  return (items as Run[]).filter((run) => run.template_id === id)
}

for (const { id, says, exits } of [
  { id: '2025', says: 'the id of the copy', exits: [5, 3] },
  { id: '2056', says: 'the id of the strategy itself', exits: [1.5, 1] },
  { id: '2007', says: 'nothing', exits: [2.5, 1.5] },
])
  test(`one copy runs with the exits that were confirmed, though the service answers with ${says}`, async ({
    page,
    signIn,
  }) => {
    await signIn()
    await page.goto(`/pages/strategy/detail?id=${id}`)
    await button(page, '启动').tap()
    // For 2025, this matches "止盈ROE 5% 止损ROE 3%", with or without white space or line breaks
    // between the parts.
    await expect(confirmation(page)).toContainText(
      new RegExp(`止盈ROE\\s*${exits[0]}%\\s*止损ROE\\s*${exits[1]}%`),
    )
    await startButton(page).tap()
    await expect(success(page)).toBeVisible()
    const [take_profit_pct, stop_loss_pct] = exits
    const run = { status: 'active', take_profit_pct, stop_loss_pct, tp_sl_mode: 'both' }
    // The array has one element, so a second copy fails here just as a missing one does. The other
    // fields of the copy are left open.
    expect(await copiesOf(page, id)).toEqual([expect.objectContaining(run)])

    // Its page knows that it runs, even if only its status says so.
    await page.goto(`/pages/strategy/detail?id=${id}`)
    await expect(button(page, '运行中')).toBeVisible()
  })

test('what is answered only with words, or with nothing, has happened if the service shows it', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await scenario({ done: 'worded', paths: '/api/v1/strategies' })
  await page.goto('/pages/strategy/my-strategy-detail?id=7001')
  await button(page, '暂停').tap()
  // The turned button shows that the pause went through. Waiting for it also keeps the next
  // scenario from reaching into this step.
  await expect(button(page, '启动')).toBeVisible()
  await scenario({ done: 'mute' })
  await button(page, '启动').tap()
  await expect(button(page, '暂停')).toBeVisible()
})
