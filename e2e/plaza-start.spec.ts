/*
 * Drives the start of a strategy from its card in the plaza, up to the question whether its
 * running time joins the campaign. `findCard` brings the page to one card, and the tests then go
 * through confirmation, question and success with the locators from `./start`. The list from
 * `noteStarts` is taken before the first tap and has to hold one start at the end of a test,
 * whatever was tapped twice, closed or lost on the way.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { confirmation, joinQuestion, noteStarts, setUpButton, startButton, success } from './start'

const PLAZA = '/pages/strategy/index'

const pane = (page: Page) => page.locator('.pane:not([inert])')

/** Its risk is low enough for the user to start it from its card, and its running time counts for the campaign. */
const NAME = '强弱轮动 · 稳健版'

async function findCard(page: Page): Promise<Locator> {
  await page.goto(PLAZA)
  await page.getByRole('tab', { name: '广场' }).tap()
  await pane(page).getByRole('textbox').fill(NAME)
  await pane(page).getByRole('textbox').press('Enter')
  // The locator is looked up anew at each use, so it still finds the card after the page was left
  // and shown again.
  return pane(page).getByRole('article', { name: NAME, exact: true }).first()
}

test('a card of the plaza starts with the settings that the user has seen', async ({ page, signIn }) => {
  const sent = noteStarts(page)
  await signIn()
  const card = await findCard(page)
  await card.getByRole('button', { name: '立即使用' }).dblclick()
  await expect(confirmation(page)).toContainText(NAME)
  await expect(confirmation(page)).toContainText(/投入资金\s*100 USDT/)
  await setUpButton(page).tap()
  await expect(page).toHaveURL(/start-strategy\?id=\d+/)
  await page.goBack()
  await expect(confirmation(page)).toBeHidden()

  await card.getByRole('button', { name: '立即使用' }).tap()
  await startButton(page).dblclick()
  await joinQuestion(page).getByRole('button', { name: '参与并启动' }).tap()
  await success(page).getByRole('button', { name: '返回策略广场' }).tap()
  await expect(card.getByRole('button', { name: '运行中' })).toBeDisabled()
  expect(sent).toHaveLength(1)
})

test('a campaign that becomes known while the user reads the settings is offered before they start', async ({
  page,
  signIn,
}) => {
  const sent = noteStarts(page)
  let answer!: () => void
  const isRead = new Promise<void>((resolve) => (answer = resolve))
  await page.route(/campaigns\/current/, async (route) => {
    await isRead
    await route.continue()
  })
  await signIn()
  const card = await findCard(page)
  await card.getByRole('button', { name: '立即使用' }).tap()
  await expect(confirmation(page)).toBeVisible()
  // The wait begins before the answer is let go; begun later, it could miss a quick response.
  const arrival = page.waitForResponse(/campaigns\/current/)
  answer()
  await (await arrival).finished()
  await startButton(page).tap()
  await joinQuestion(page).getByRole('button', { name: '关闭' }).tap()
  expect(sent).toEqual([])
  await startButton(page).tap()
  await joinQuestion(page).getByRole('button', { name: '参与并启动' }).tap()
  await expect(success(page)).toBeVisible()
  expect(sent).toHaveLength(1)
})

test.describe('when the line breaks', () => {
  test.use({ expectedErrors: [/ERR_FAILED|Failed to load/] })

  test('after the service has started it, the app says what it looks for, and finds it running', async ({
    page,
    signIn,
  }) => {
    const sent = noteStarts(page)
    await signIn()
    const card = await findCard(page)
    // The service gets the start, but neither that answer nor any other arrives.
    await page.route(/strategies\/\d+$/, async (route) => {
      // `fetch()` carries the PUT to the service, and the abort then drops the reply. The abort
      // hangs on `sent`, so reading the strategy works before the start and fails after it.
      if (route.request().method() === 'PUT') await route.fetch()
      if (sent.length) await route.abort()
      else await route.continue()
    })
    await card.getByRole('button', { name: '立即使用' }).tap()
    await startButton(page).tap()
    await joinQuestion(page).getByRole('button', { name: '放弃参与，直接启动' }).tap()
    await expect(page.locator('.toast-place')).toContainText('“启动”还没有收到回复')
    await expect(success(page)).toBeHidden()

    // From here reads get through again. Success has to come from finding the strategy running, as
    // the list must still hold a single start.
    await page.unroute(/strategies\/\d+$/)
    await expect(success(page)).toBeVisible()
    expect(sent).toHaveLength(1)
  })
})
