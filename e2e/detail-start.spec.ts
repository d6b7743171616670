/*
 * Starts strategies from their detail page and follows each start through its questions to the
 * success, or to the reason why it stops. `noteStarts` is set before the first tap and collects
 * the start requests, so that a test can prove how many were sent after double taps, refusals or
 * lost answers. Other tests look at where the page leads when a strategy is paused, needs its own
 * editor, or asks for a sign-in or an assessment first.
 */
import type { Page } from '@playwright/test'
import { answer } from './answers'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { acceptButton, confirmation, noteStarts, setUpButton, startButton, success } from './start'

/** An official strategy with a low risk, and a user's that needs an invitation. */
const OFFICIAL = '/pages/strategy/detail?id=2004'
const INVITED = '/pages/strategy/detail?id=3003'

const top = (page: Page) => page.locator('.page:not([inert])')
const start = (page: Page) => top(page).getByRole('button', { name: '启动', exact: true })
const question = (page: Page, name: string) => page.getByRole('alertdialog', { name })
const toast = (page: Page) => page.locator('.toast-place')

test("another user's strategy starts once: after its risk, its code, a tick, and two taps on everything", async ({
  page,
  signIn,
}) => {
  // Listens from before the first tap, so that a start sent too early would be counted too.
  const sent = noteStarts(page)
  await signIn()
  await page.goto(INVITED)
  // The double clicks here and below stand for an impatient user. The second one must neither
  // answer the next question nor send another start.
  await start(page).dblclick()
  await acceptButton(page).dblclick()
  const code = page.getByRole('dialog', { name: '输入订阅码' })
  await code.getByRole('textbox').fill('Harbour7')
  await code.getByRole('button', { name: '确定' }).dblclick()

  // Shows the leverage of the start beside the one it was backtested with: 20x against 3x.
  await expect(confirmation(page)).toContainText(/投入资金\s*60 USDT · 20x\s*只在 3x 杠杆下回测过/)
  await startButton(page).tap()
  // Without the tick, the tap only brings this reminder. That it sends nothing is proved by the
  // single request counted at the end.
  await expect(toast(page)).toContainText('请先勾选')
  // Answered questions don't come again, but each start needs its own tick.
  await page.keyboard.press('Escape')
  await start(page).tap()
  await confirmation(page).getByRole('checkbox').check()
  await startButton(page).dblclick()
  await expect(success(page)).toBeVisible()
  // An array of one element also fails when there are two requests, so this checks the number as
  // well as the accepted risk.
  expect(sent).toEqual([expect.objectContaining({ accept_user_share_risk: true })])
  await success(page).getByRole('button', { name: '返回策略广场' }).tap()
  await expect(page).toHaveURL('/pages/strategy/index')
})

test('a visitor signs in, and stands where he was', async ({ page }) => {
  await page.goto(OFFICIAL)
  await start(page).tap()
  await page.getByRole('textbox', { name: '邮箱/手机号' }).fill('13800138000')
  await page.getByLabel('密码', { exact: true }).fill('torvane123')
  await page.locator('button[type=submit]').tap()
  await expect(page).toHaveURL(OFFICIAL)
})

test('from the page of a strategy that is paused, a way leads to it', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/strategy/detail?id=2010')
  await top(page).getByRole('button', { name: '已暂停', exact: true }).tap()
  await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  const cards = page.getByRole('article')
  await expect(cards.first()).toContainText('已暂停')
  // The list has to open on the paused ones, so no running strategy may be among its cards.
  await expect(cards.filter({ hasText: '运行中' })).toHaveCount(0)
})

test('what another phone has resumed is found among what runs, even by who trades at Bitget', async ({
  page,
  signIn,
}) => {
  await signIn('bitget')
  await page.goto('/pages/strategy/detail?id=2010')
  const paused = top(page).getByRole('button', { name: '已暂停', exact: true })
  // The page must have read the strategy as paused before the other phone resumes it. Otherwise it
  // would show it as running from the beginning, and there would be no outdated button to tap.
  await paused.waitFor()
  const { items } = await onOtherPhone(page, 'GET', 'v1/strategies/?status=paused&page=1&size=50')
  // Resumes whatever is paused, so the tap below acts on a state that is no longer true.
  for (const { id } of items) await onOtherPhone(page, 'POST', `v1/strategies/${id}/start`)
  await paused.tap()
  await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  // The list can't be opened on the paused ones now. The page has to notice, say so and set the
  // filter to those that run.
  await expect(page.getByText('该策略已在运行中')).toBeVisible()
  await expect(page.locator('.mine-filters .status')).toHaveText('运行中')
  await expect(page.getByRole('article').first()).toContainText('运行中')
})

test('who is sent to the assessment finds his start as he has left it, tick and all', async ({
  page,
  signIn,
  scenario,
}) => {
  // Triples the timeout, as the way through the whole assessment takes long.
  test.slow()
  await scenario({ survey: 'open' })
  await signIn()
  await page.goto('/pages/strategy/detail?id=3001')
  await start(page).tap()
  await confirmation(page).getByRole('checkbox').check()
  await startButton(page).tap()
  await question(page, '需要完成测评').getByRole('button', { name: '去测评' }).tap()
  await answer(page, 1, 4)
  await answer(page, 1, 4)
  await top(page).getByRole('checkbox').first().tap()
  await top(page).getByRole('button', { name: '提交', exact: true }).tap()
  // In the meantime, the user's money has gone.
  await scenario({ balance: 'none' })
  await page.getByRole('button', { name: '去使用策略' }).tap()
  // The tick was set before the assessment and has to have survived the way there and back.
  await expect(confirmation(page).getByRole('checkbox')).toBeChecked()
  await startButton(page).tap()
  // The refusal for want of money leaves the confirmation open beneath, so the start below needs
  // neither a new tick nor a new opening.
  await question(page, '余额不足').getByRole('button', { name: '我知道了' }).tap()
  await scenario({ balance: 'full' })
  await startButton(page).tap()
  await expect(success(page)).toBeVisible()
})

test('a martingale shows what it puts in, and goes to its own editor', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/strategy/detail?id=2049')
  await start(page).tap()
  await acceptButton(page).tap()
  // For this kind, the confirmation leads on to an editor instead of starting at once.
  await setUpButton(page).tap()
  await expect(page).toHaveURL(/martingale-edit\?id=2049&.*mode=start/)
})

test.describe('when the service', () => {
  test.use({ expectedErrors: [/ERR_FAILED|503/] })

  test('refuses, the reason shows, and the start can be tried again from where it was', async ({
    page,
    signIn,
    scenario,
  }) => {
    const sent = noteStarts(page)
    await signIn()
    await page.goto(OFFICIAL)
    await start(page).tap()
    await expect(confirmation(page)).toBeVisible()
    // Fails only after the confirmation has opened, so that it's the start itself that meets the
    // failure.
    await scenario({ service: 'failing', paths: '/api/v1/strategies/2004' })
    await startButton(page).tap()
    await expect(toast(page)).toContainText(/\S/)
    await expect(success(page)).toBeHidden()
    await scenario({ service: 'up' })
    // Tapped straight away, since the confirmation has stayed open after the refusal.
    await startButton(page).tap()
    await expect(success(page)).toBeVisible()
    // What can't be read isn't started.
    expect(sent).toHaveLength(1)
  })

  test('answers late, a second tap and the way back start nothing more', async ({
    page,
    signIn,
    scenario,
  }) => {
    const sent = noteStarts(page)
    await signIn()
    await page.goto(OFFICIAL)
    await start(page).tap()
    await expect(confirmation(page)).toBeVisible()
    // Slowed down only now, so that the confirmation opens quickly and just the start takes its
    // time.
    await scenario({ reply: 'slow', paths: '/api/v1/strategies/2004' })
    await startButton(page).dblclick()
    await expect(page.getByText('启动中...')).toBeVisible()
    // While the start is under way, Escape must not close the confirmation. It would look like a
    // cancelled start although the strategy still begins to run.
    await page.keyboard.press('Escape')
    await expect(confirmation(page)).toBeVisible()
    await expect(success(page)).toBeVisible()
    expect(sent).toHaveLength(1)
  })

  test('starts it but its answer is lost, the app asks, and tells that it runs', async ({ page, signIn }) => {
    const sent = noteStarts(page)
    await signIn()
    await page.goto(OFFICIAL)
    // Lets the start reach the service and then drops the answer: the strategy runs, but the app
    // only sees a failed request. Other methods pass, so the app can still ask how the strategy
    // stands.
    await page.route(/strategies\/\d+$/, async (route) => {
      if (route.request().method() !== 'PUT') return route.continue()
      await route.fetch()
      await route.abort()
    })
    await start(page).tap()
    await startButton(page).tap()
    await expect(success(page)).toBeVisible()
    await expect(page.locator('.toast-place')).not.toContainText('网络')
    // The app has to find out by reading. Sending the start again would make this two.
    expect(sent).toHaveLength(1)
  })
})
