/*
 * Walks through the growth pages as a user would: the list of tasks, feedback, an invitation, the
 * leaderboard and the activities when their service fails. The lookups at the top confine a query
 * to the page that is not inert, and the dialogs are sought in the whole document. Fixtures supply
 * the sign-in and the state of the service. The first test builds on its own results: each step
 * changes a task or a counter that a later step reads, so its order matters.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const EVENTS = '/pages/growth/index'
/**
 * Pages marked as inert are left out. A label found on one of them as well would otherwise match
 * twice, and Playwright refuses to tap a locator that matches two elements.
 */
const shown = (page: Page) => page.locator('.page:not([inert])')
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
const task = (page: Page, name: string) => shown(page).getByRole('article', { name, exact: true })
/**
 * The name matches as a substring here, because exact is not set as it is for buttons and tasks.
 */
const dialog = (page: Page, name: string) => page.getByRole('dialog', { name })

test('a user goes through the growth tasks and invites a friend', async ({ page, context, signIn }) => {
  test.slow()
  // The test reads the invite code back from the clipboard further down, which the browser refuses
  // without this permission.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await signIn()
  await page.goto(EVENTS)
  // The anchors keep a count such as 12/8 from passing, while the space before the slash may be
  // there or not.
  await expect(shown(page).getByText(/^2 *\/8$/)).toBeVisible()
  await expect(shown(page).getByRole('article')).toHaveCount(8)

  // The assessment is already done, so the first task only needs a look at a strategy.
  await shown(page).getByRole('button', { name: '继续完成下一个任务' }).tap()
  await expect(page).toHaveURL('/pages/strategy/index')
  await page.goto('/pages/strategy/detail?id=2001')
  // The heading shows that the strategy has arrived. Leaving for the events before that could cut
  // off the very look that completes the task.
  await expect(shown(page).getByRole('heading', { level: 2 }).first()).toBeVisible()
  await page.goto(EVENTS)
  await expect(task(page, '认识 Torvane')).toContainText('已完成')

  await task(page, '说说你的想法').getByRole('button', { name: '去完成' }).tap()
  await shown(page).getByRole('textbox', { name: '反馈标题' }).fill('很好用')
  await shown(page).getByRole('textbox', { name: '反馈内容' }).fill('希望多一些任务')
  await button(page, '提交反馈').tap()
  await dialog(page, '提交成功').getByRole('button', { name: '我知道了' }).tap()
  await page.goBack()
  // Feedback takes the task to a reward that is still to be handed out, not straight to the
  // finished state of the first task.
  await expect(task(page, '说说你的想法')).toContainText('待发放')

  await task(page, '邀请好友').getByRole('button', { name: '邀请好友' }).tap()
  const invitation = dialog(page, '邀请好友')
  await expect(invitation).toContainText('已邀请 2 人')
  await invitation.getByRole('button', { name: '复制推广码' }).tap()
  // Writing to the clipboard takes a moment, so the toast is awaited before the code is read.
  await expect(page.locator('.toast-place')).toContainText('已复制')
  const invite_code = await page.evaluate(() => navigator.clipboard.readText())
  await invitation.getByRole('button', { name: '关闭' }).tap()

  // The friend registers through plain requests, so the page stays on the events with the
  // inviter's session in view.
  const friend = { email: 'friend@example.com', password: 'torvane123', verification_code: '123456' }
  await page.request.post('/api/v1/auth/send-verification-code', {
    data: { email: friend.email, action: 'verify' },
  })
  const reply = await page.request.post('/api/v1/auth/register', { data: { ...friend, invite_code } })
  // The reply carries its own result code, and 0 stands for a registration that went through.
  expect((await reply.json()).code).toBe(0)
  // The dialog is opened anew to get fresh figures. The locator from before still serves, since it
  // is looked up at each use: 2 invited plus this friend makes 3.
  await task(page, '邀请好友').getByRole('button', { name: '邀请好友' }).tap()
  await expect(invitation).toContainText('已邀请 3 人')
  // The user still has to trade.
  await expect(invitation).toContainText('有效用户 1 人')
})

test('a user who may not take part learns why, and goes on with the other tasks', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await scenario({ events: 'barred' })
  await page.goto(EVENTS)
  const why = dialog(page, '暂无法参与活动')
  for (const name of ['先驱者挑战', '邀请好友', '年度双榜']) {
    await task(page, name).getByRole('button', { name: '暂无法参与活动' }).tap()
    await expect(why).toContainText('不是通过 Torvane 代理线注册')
    await why.getByRole('button', { name: '我知道了' }).tap()
    // All three tasks open the same dialog. Unless it is gone first, the next round could find the
    // old one and prove nothing about its own task.
    await expect(why).toBeHidden()
  }
  await task(page, '让 AI 帮你写策略').getByRole('button', { name: '查看教程' }).tap()
  await button(page, '去AI助手生成策略').tap()
  await expect(page).toHaveURL('/pages/index/assistant')
})

test('the leaderboard leads back to the events, and these to the profile', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/growth/leaderboard')
  await expect(shown(page).getByText(/^No\.\d+$/)).toBeVisible()
  await button(page, '返回').tap()
  await expect(page).toHaveURL(EVENTS)
  await button(page, '返回').tap()
  await expect(page).toHaveURL('/pages/mine/index')
})

test('a visitor is offered to sign in, once', async ({ page }) => {
  for (const path of [EVENTS, '/pages/growth/leaderboard', '/pages/activity/tasks']) {
    await page.goto(path)
    // Exactly one button may match, so a page that offers the login twice fails just like one that
    // doesn't offer it.
    await expect(button(page, '去登录')).toHaveCount(1)
  }
})

test.describe('when the service fails', () => {
  test.use({ expectedErrors: [/503/] })

  test('the home tab leads to the tasks of activities, which come with a retry', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    await page.goto('/pages/index/index')
    const entry = shown(page).getByRole('button', { name: /^新年任务季/ })
    // The home page must have its entry before the failure is switched on. The failure is limited
    // to one path, which the tap then runs into.
    await expect(entry).toBeVisible()
    await scenario({ service: 'failing', paths: '/api/v1/task-activities' })
    await entry.tap()
    await expect(shown(page).getByRole('alert')).toContainText('活动加载失败')
    // The service recovers first, so that the retry has something to fetch.
    await scenario({ service: 'up' })
    await button(page, '重试').tap()
    await expect(shown(page).getByText('已完成 3/4 个任务')).toBeVisible()

    await shown(page).getByRole('tab', { name: '稳健一周' }).tap()
    await expect(task(page, '策略完成一笔交易')).toContainText('未通过')
    await expect(shown(page).getByText('今天截止')).toBeVisible()
    await button(page, '活动说明').tap()
    await expect(dialog(page, '活动说明')).toContainText('奖励发放前需通过 WEEX 风控审核')
    await dialog(page, '活动说明').getByRole('button', { name: '关闭' }).tap()
  })
})
