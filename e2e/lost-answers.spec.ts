/*
 * Lets the service carry out changes while the app never hears the first answer, and checks that
 * the user is still told of success. The user signs in first, then loseAnswers puts itself between
 * page and service, and the test goes through settings, profile, password, addresses, a favourite
 * and feedback. The set of lost calls lasts for the whole test, so a call that comes again later
 * is answered normally.
 */
import { expect, test } from './fixtures'
import type { Page } from '@playwright/test'

// The browser logs an aborted request as ERR_FAILED, and this test aborts on purpose.
test.use({ expectedErrors: [/ERR_FAILED/] })

const button = (page: Page, name: string | RegExp) =>
  page.locator('.page:not([inert])').getByRole('button', { name }).first()
const field = (page: Page, name: string) => page.getByLabel(name, { exact: true })

/** The service does what it is asked for, but the first answer to each change is lost. */
async function loseAnswers(page: Page) {
  // The login counts as lost from the start, so its answer gets through.
  const lost = new Set<string>(['POST /api/v1/auth/login'])
  await page.route('**/api/v1/**', async (route) => {
    const request = route.request()
    const call = `${request.method()} ${new URL(request.url()).pathname}`
    // A call is its method and path without the query. The same path with another id is a new call
    // and loses its first answer again.
    if (request.method() === 'GET' || lost.has(call)) return route.fallback()
    lost.add(call)
    // The fetch makes the service do the work before the abort drops the answer. An abort alone
    // would test a request that never arrived.
    await route.fetch()
    await route.abort()
  })
}

test('what the service has done is not told as failed because its answer got lost', async ({
  page,
  signIn,
}) => {
  await signIn()
  await loseAnswers(page)
  const told = (text: string) => expect(page.getByRole('status').filter({ hasText: text })).toBeVisible()

  await page.goto('/pages/mine/notification-settings')
  const alerts = page.getByRole('switch', { name: '应用内通知' })
  await alerts.tap()
  await expect(alerts).toBeEnabled()
  await expect(alerts).toHaveAttribute('aria-checked', 'false')

  await page.goto('/pages/mine/profile')
  await button(page, /晨曦/).tap()
  await told('已保存')
  await button(page, '更换 手机号').tap()
  await field(page, '手机号').fill('13900139001')
  await button(page, '发送验证码').tap()
  await button(page, '发送验证码').tap()
  await told('验证码已发送')
  await field(page, '验证码').fill('123456')
  await button(page, '确认').tap()
  await told('绑定成功')

  await page.goto('/pages/mine/change-password')
  await button(page, '发送验证码').tap()
  await told('验证码已发送')
  await field(page, '验证码').fill('123456')
  await field(page, '新密码').fill('secret-1')
  await field(page, '确认密码').fill('secret-1')
  await button(page, '确认修改').tap()
  await told('密码修改成功')

  await page.goto('/pages/mine/address-list')
  await button(page, '删除').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).tap()
  await told('已删除')

  await page.goto('/pages/strategy/detail?id=2046')
  await button(page, '收藏').tap()
  await told('已收藏')

  await page.goto('/pages/mine/feedback')
  await field(page, '反馈标题').fill('打开就闪退')
  await field(page, '反馈内容').fill('点开行情页就退出了')
  await button(page, '提交反馈').tap()
  await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
})
