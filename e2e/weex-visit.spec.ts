/*
 * Follows a user of Bitget through errands that need WEEX, and checks which exchange is current
 * afterwards. The tests sign in at Bitget and, where the account at WEEX must be lacking, set the
 * scenario to a missing exchange before the first page is opened. Joining an event stops at a
 * question, which each test answers in its own way. The check of the exchange comes last, since it
 * moves to the strategy tab.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { acceptButton, confirmation, startButton, success } from './start'

const PROFILE = '/pages/mine/index'
const EVENTS = '/pages/activity/index?status=ongoing'

/**
 * Leaves out pages marked inert, so a button of the same name on a page underneath can't match.
 */
const shown = (page: Page) => page.locator('.page:not([inert])')
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
const question = (page: Page) => page.getByRole('alertdialog', { name: '前往 WEEX' })
const tab = (page: Page, name: string) =>
  page.getByRole('navigation').getByRole('button', { name, exact: true }).tap()

/** Somebody who trades at Bitget joins an event that needs an account at WEEX. */
async function join(page: Page) {
  await shown(page).locator('.pane:not([inert])').getByRole('button', { name: '立即报名' }).first().tap()
  await expect(question(page)).toContainText('完成后会回到 Bitget')
}

/**
 * For WEEX this checks that the label of Bitget isn't visible, which also holds if the label isn't
 * on the page at all.
 */
async function expectExchange(page: Page, name: 'WEEX' | 'Bitget') {
  await tab(page, '策略')
  await expect(page.getByText('当前交易所：Bitget')).toBeVisible({ visible: name === 'Bitget' })
}

test('who binds an account at WEEX for an event is back there, and at Bitget', async ({
  page,
  signIn,
  scenario,
}) => {
  test.slow()
  await signIn('bitget')
  await scenario({ exchange: 'missing' })
  await page.goto(EVENTS)
  await join(page)
  // Declining must leave him on the events, and joining again must bring the same question back.
  await question(page).getByRole('button', { name: '取消' }).tap()
  await expect(page).toHaveURL(EVENTS)
  await join(page)
  await question(page).getByRole('button', { name: '去连接' }).tap()
  await expect(page).toHaveURL(PROFILE)
  await button(page, '登录 WEEX').tap()
  // Waits for the picture, so that the login is under way before the reload interrupts it.
  await expect(page.getByRole('dialog', { name: '登录 WEEX' }).getByRole('img')).toBeVisible()
  // The phone may close the app while the user is in the exchange's.
  await page.reload()
  await expect(page).toHaveURL(EVENTS, { timeout: 20_000 })
  await button(page, '返回').tap()
  await expectExchange(page, 'Bitget')
})

test('who leaves without an account is back at Bitget, unless he has chosen WEEX', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn('bitget')
  await scenario({ exchange: 'missing' })
  // The order matters: the first round ends at Bitget, where the second has to begin.
  for (const stays of [false, true]) {
    await page.goto(EVENTS)
    await join(page)
    await question(page).getByRole('button', { name: '去连接' }).tap()
    await expect(button(page, '登录 WEEX')).toBeVisible()
    if (stays) {
      await button(page, '切换交易所').tap()
      // Confirms the dialog without picking anything in it.
      await page.getByRole('dialog').getByRole('button', { name: '完成' }).tap()
    }
    await expectExchange(page, stays ? 'WEEX' : 'Bitget')
  }
})

test('who starts a strategy of WEEX from a link finds it at the top of his strategies there', async ({
  page,
  signIn,
}) => {
  await signIn('bitget')
  await page.goto('/pages/strategy/detail?id=2003')
  await button(page, '启动').tap()
  await acceptButton(page).tap()
  await expect(confirmation(page)).toContainText('它在 WEEX 交易，不在 Bitget')
  await startButton(page).tap()
  await expect(success(page)).toContainText('策略在 WEEX 运行')
  await success(page).getByRole('button', { name: '查看我的策略' }).tap()
  await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  await expect(page.getByRole('article').first()).toContainText('运行中')
  await expectExchange(page, 'WEEX')
})

test('who trades at Bitget goes on there after the assessment', async ({ page, signIn, scenario }) => {
  await signIn('bitget')
  await scenario({ exchange: 'missing' })
  await page.goto('/pages/assessment/result')
  await button(page, '去使用策略').tap()
  await expect(page).toHaveURL('/pages/strategy/index')
  await expect(page.getByText('当前交易所：Bitget')).toBeVisible()
})
