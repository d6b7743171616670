/*
 * Browser tests of the pages that show an account's positions and fills and what its strategies
 * have earned. They compare figures across pages: a number is read on one page and then looked for
 * on the next. The helpers search only the page and pane that aren't inert, as the other tabs stay
 * in the document.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const shown = (page: Page) => page.locator('.page:not([inert])')
const cards = (page: Page) => shown(page).locator('.pane:not([inert])').getByRole('article')
const choose = (page: Page, tab: string) => shown(page).getByRole('tab', { name: tab }).tap()

test('an account at Bitget shows what it holds, what it held, and how old that is', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn('bitget')
  await scenario({ mirror: 'stale' })
  await page.goto('/pages/mine/bitget-positions')
  await expect(cards(page).first()).toContainText('未实现盈亏')
  await expect(
    shown(page)
      .getByText(/^\d+ 秒前更新（已过时）/)
      .first(),
  ).toBeVisible()
  await choose(page, '成交明细')
  await expect(cards(page).first()).toContainText('成交时间')

  // Another account has positions of its own. The user only looks at them: the app still uses the first account.
  await choose(page, '当前持仓')
  await shown(page).locator('.pane:not([inert])').getByRole('button', { name: '账户: 主账户' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: 'ID 62' }).tap()
  await expect(shown(page).getByText('暂无持仓')).toBeVisible()
  // The reload drops the choice of account 62, and the positions of the account in use come back.
  // Had the choice been saved, the list would still be empty.
  await page.reload()
  await expect(cards(page).first()).toContainText('未实现盈亏')
})

test('what strategies have earned today is found behind the figure, and on the page of each', async ({
  page,
  signIn,
}) => {
  // The strategies trade on another account than the one in use.
  await page.addInitScript(() => localStorage.setItem('torvane:bgActiveCredentialId', '"62"'))
  await signIn('bitget')
  await page.goto('/pages/strategy/personal-strategy')
  const card = page.getByRole('article').first()
  // Read before leaving the list, as the strategy's own page has to show the same figure for
  // today.
  const own = (
    await card
      .getByText(/^\s*[+-]\d+\.\d\d\s*$/)
      .first()
      .innerText()
  ).trim()
  const gain = shown(page).locator('.mine-gain')
  await expect(gain.locator('strong')).toHaveText(/^[+-]/)
  // Spaces and line breaks are taken out so that the figure fits into the one-line text searched
  // for below.
  const total = (await gain.locator('strong').innerText()).replace(/\s/g, '')
  await gain.getByRole('button').tap()
  await expect(shown(page).getByText('账户: 主账户')).toBeVisible()
  await expect(shown(page).getByText(`净盈亏 ${total} USDT`)).toBeAttached()

  await page.goBack()
  await card.getByRole('heading').getByRole('button').tap()
  const days = shown(page).getByRole('region', { name: '每日盈亏' })
  // The backslash escapes the sign in front: '+12.34' becomes \+12.34, where a bare plus would be
  // read as a repetition.
  await expect(days).toContainText(new RegExp(`今日盈亏\\s*\\${own}`))
})

test.describe('without an answer', () => {
  test.use({ expectedErrors: [/503/] })

  test('positions are not called none', async ({ page, signIn, scenario }) => {
    await signIn('bitget')
    await scenario({ service: 'failing', paths: '/api/bg/v1/portfolio' })
    await page.goto('/pages/mine/bitget-positions')
    const retry = shown(page).getByRole('button', { name: '重试' })
    await expect(retry).toBeVisible()
    // Checked after the retry button has appeared. Earlier it would pass simply because nothing
    // had been loaded.
    await expect(shown(page).getByText('暂无持仓')).toBeHidden()
    await scenario({ service: 'up' })
    await retry.tap()
    await expect(cards(page).first()).toBeVisible()
  })
})
