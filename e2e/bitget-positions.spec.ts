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
  await page.reload()
  await expect(cards(page).first()).toContainText('未实现盈亏')
})

test('what a strategy has earned today leads to the account that it trades on', async ({ page, signIn }) => {
  // Now another account is in use.
  await page.addInitScript(() => localStorage.setItem('torvane:bgActiveCredentialId', '"62"'))
  await signIn('bitget')
  await page.goto('/pages/strategy/personal-strategy')
  await page.getByRole('article').first().getByRole('button', { name: '今日盈亏' }).tap()
  await expect(shown(page).getByText('账户: 主账户')).toBeVisible()
})

test.describe('without an answer', () => {
  test.use({ expectedErrors: [/503/] })

  test('positions are not called none', async ({ page, signIn, scenario }) => {
    await signIn('bitget')
    await scenario({ service: 'failing', paths: '/api/bg/v1/portfolio' })
    await page.goto('/pages/mine/bitget-positions')
    const retry = shown(page).getByRole('button', { name: '重试' })
    await expect(retry).toBeVisible()
    await expect(shown(page).getByText('暂无持仓')).toBeHidden()
    await scenario({ service: 'up' })
    await retry.tap()
    await expect(cards(page).first()).toBeVisible()
  })
})
