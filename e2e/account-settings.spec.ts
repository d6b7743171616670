/*
 * Checks the user's account as he sees it: profile, bound addresses, avatar frames, cache, theme,
 * language, logging out and e-mails about trades. The tests act through labels and roles on the
 * page in front, then look at messages, reloaded pages or the browser's storage. Where a failure
 * matters, they make the service fail, let the login expire or answer a request themselves. The
 * helpers at the top share the steps for binding an address and for editing a profile without
 * saving.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

/**
 * Pages that lie under another one are inert; leaving them out keeps a name from matching twice.
 * `exact` has no effect on a regular expression.
 */
const button = (page: Page, name: string | RegExp) =>
  page.locator('.page:not([inert])').getByRole('button', { name, exact: true })
const field = (page: Page, name: string) =>
  page.locator('.page:not([inert])').getByLabel(name, { exact: true })
const told = (page: Page, text: string) => expect(page.getByRole('status').getByText(text)).toBeVisible()

/** Binds an address with the code that the service has sent there. */
async function bind(page: Page, kind: string, label: string, address: string, code = '123456') {
  // Ends with the tap on confirm and doesn't wait for the outcome, because callers expect
  // different ones: 123456 is accepted, while 654321 is refused.
  await button(page, `更换 ${kind}`).tap()
  await field(page, label).fill(address)
  await button(page, '发送验证码').tap()
  await told(page, '验证码已发送')
  await field(page, '验证码').fill(code)
  await button(page, '确认').tap()
}

/** Types another name and chooses a picture, without saving. */
async function changeProfile(page: Page) {
  await field(page, '昵称').fill('Ann Lee')
  await button(page, '更换头像').tap()
  // Listens before the tap that opens the chooser, or the event could be missed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '从相册选择' }).tap()
  await (await chooser).setFiles('public/icon-192.png')
  // A blob address shows that the preview comes from the browser's memory and not from the
  // service.
  await expect(button(page, '更换头像').locator('img')).toHaveAttribute('src', /^blob:/)
}

test('a bound e-mail address leaves the name and the picture alone that are being changed', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/mine/profile')
  await changeProfile(page)
  await bind(page, '邮箱', '邮箱', 'ann@torvane.app')
  await told(page, '绑定成功')
  await expect(page.getByText('an***n@torvane.app')).toBeVisible()
  // Binding changes the user's data while the form is open; neither the typed name nor the chosen
  // picture may be overwritten by it.
  await expect(field(page, '昵称')).toHaveValue('Ann Lee')
  await expect(button(page, '更换头像').locator('img')).toHaveAttribute('src', /^blob:/)
})

test.describe('over a bad connection', () => {
  test.use({ expectedErrors: [/status of 503/] })

  test('a picture that could not be sent is sent by another tap, with a renewed login', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    await page.goto('/pages/mine/personal-center')
    await button(page, /Torvane Demo/).tap()
    await changeProfile(page)
    // Only the upload of the picture fails.
    await scenario({ service: 'failing', paths: '/api/v1/auth/avatar' })
    await button(page, '保存资料').tap()
    await expect(page.getByRole('alert')).toContainText('服务暂时不可用')
    // The second tap meets a working service but an expired login. The picture has to have
    // survived the failure, as it isn't chosen again.
    await scenario({ service: 'up', login: 'expired' })
    await button(page, '保存资料').tap()
    await told(page, '资料已更新')
    await expect(page).toHaveURL('/pages/mine/personal-center')
    await page.reload()
    // A blob address wouldn't outlive the reload, so this is the stored picture.
    await expect(button(page, /Ann Lee/).locator('img')).toHaveAttribute('src', /avatars/)
  })
})

test('another phone number is bound with the right code only', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/mine/profile')
  await bind(page, '手机号', '手机号', '13900139001', '654321')
  await expect(page.getByRole('alert')).toHaveText('验证码错误')
  // The form remembers that a code is on its way.
  await button(page, '取消 手机号').tap()
  await button(page, '更换 手机号').tap()
  await field(page, '手机号').fill('13900139001')
  // The button counts down the seconds instead of offering to send again. Closing the form and
  // opening it again must not reset that.
  await expect(button(page, /^\d+s$/)).toBeDisabled()
  // The wrong attempt hasn't used up the code: the right one still works without another being
  // sent.
  await field(page, '验证码').fill('123456')
  await button(page, '确认').tap()
  await expect(page.getByText('+86****9001')).toBeVisible()
})

test('while a phone is bound, the button in reach is for that', async ({ page, signIn }) => {
  // A small screen, where it matters which button is in reach.
  await page.setViewportSize({ width: 375, height: 667 })
  await signIn()
  await page.goto('/pages/mine/profile')
  await field(page, '昵称').fill('Ann Lee')
  await button(page, '更换 邮箱').tap()
  await button(page, '更换 手机号').tap()
  // Only one of the two forms is open at a time.
  await expect(field(page, '邮箱')).toBeHidden()
  await field(page, '手机号').fill('13900139001')
  await button(page, '发送验证码').tap()
  await field(page, '验证码').fill('123456')
  // Looked up without a name: the tap works only if the footer has a single button, and that one
  // has to bind the phone, not save the profile.
  await page.locator('.page footer').getByRole('button').tap()
  await told(page, '绑定成功')
  await expect(page.getByText('+86****9001')).toBeVisible()
  // With the phone bound, saving is on offer again.
  await button(page, '保存资料').tap()
  await told(page, '资料已更新')
})

test('a frame is worn when it is owned, and taken off by another tap', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/mine/profile')
  // This frame isn't owned yet, so a tap only tells how to unlock it.
  await button(page, /先锋/).tap()
  await told(page, '完成对应任务后解锁')
  const dawn = button(page, /晨曦/)
  const worn = button(page, '更换头像').locator('.frame')
  await dawn.tap()
  await expect(worn).toHaveAttribute('src', /Dawn/)
  await page.reload()
  // Worn without a tap on save, and still so after the reload.
  await expect(dawn).toHaveAttribute('aria-pressed', 'true')
  await dawn.tap()
  await expect(worn).toHaveCount(0)
})

test('who clears the cache stays signed in, also when his login has to be renewed', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await page.goto('/pages/mine/feedback')
  // An unsent draft, so that there is something to clear and to warn about.
  await page.getByLabel('反馈标题', { exact: true }).fill('打开就闪退')
  await page.goto('/pages/mine/settings')
  // The size has to start with a digit other than 0, which proves that the cache isn't empty
  // beforehand.
  await button(page, /清除缓存 [1-9]/).tap()
  await expect(page.getByRole('alertdialog')).toContainText('尚未提交或保存的内容也会被清除')
  await page.getByRole('button', { name: '确定' }).tap()
  await told(page, '缓存已清除')
  await expect(button(page, '清除缓存 0 B')).toBeVisible()

  // Clearing must spare what renews a login: with the old one expired, the profile could not load
  // otherwise.
  await scenario({ login: 'expired' })
  await page.goto('/pages/mine/profile')
  await expect(page.getByText('de***o@torvane.app')).toBeVisible()
  await expect(button(page, /晨曦/)).toBeVisible()
})

test('theme and language change at once, and last', async ({ page }) => {
  await page.goto('/pages/mine/settings')
  await button(page, '主题模式 深色').tap()
  await page.getByRole('dialog').getByText('浅色').tap()
  await expect(page.locator('html')).toHaveAttribute('data-theme', 'light')
  await button(page, '语言 简体中文').tap()
  await page.getByRole('dialog').getByText('English').tap()
  await expect(button(page, 'Theme Light')).toBeVisible()
  await page.reload()
  // The English label after a reload shows that both choices were kept.
  await expect(button(page, 'Theme Light')).toBeVisible()
})

test('who signs out in the settings comes back to a page that knows nobody', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/mine/personal-center')
  await button(page, '设置').tap()
  await button(page, '退出登录').tap()
  // The dialog names both exchanges with a number each. The `s` flag lets the pattern run across
  // line breaks.
  await expect(page.getByRole('alertdialog')).toContainText(
    /\d 个策略会继续在 WEEX 交易.*\d 个策略会继续在 Bitget 交易/s,
  )
  await page.getByRole('alertdialog').getByRole('button', { name: '退出登录' }).tap()
  await expect(page).toHaveURL('/pages/mine/personal-center')
  await expect(button(page, /登录\/注册/)).toBeVisible()
  // Both storages in one string, so that a single pattern can search keys and values. The quotes
  // in it pin down the whole name of a token's key.
  const kept = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))
  expect(kept).not.toMatch(/"torvane:(refresh_)?token"|13800138000|Torvane Demo/)
  // Favourites need a login, so landing there proves that the app itself knows nobody any more.
  await button(page, '我的收藏').tap()
  await expect(page).toHaveURL('/pages/login/index')
})

test('after a log-out, no other window keeps anything of the user', async ({ page, context, signIn }) => {
  await signIn()
  await page.goto('/pages/mine/index')
  // A page of the same context shares the storage and the login, like a second window of one
  // browser.
  const other = await context.newPage()
  await other.goto('/pages/index/index')
  // The figures have to be seen first, or their absence later would prove nothing.
  await expect(button(other, /^今日盈亏/)).toContainText(/\d/)
  await page.bringToFront()
  await button(page, '设置').tap()
  await button(page, '退出登录').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '退出登录' }).tap()
  await expect(button(page, /登录\/注册/)).toBeVisible()
  await other.bringToFront()
  await expect(button(other, /^今日盈亏/)).toBeHidden()
  const kept = await other.evaluate(() => JSON.stringify({ ...localStorage }))
  expect(kept).not.toMatch(/token|user|survey|figures|13800138000/)
})

test('e-mails about trades go to a confirmed address, and only what the service keeps is switched', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/mine/notification-settings')
  const opened = page.getByRole('switch', { name: '开仓提醒' })
  await button(page, /收件邮箱/).tap()
  await button(page, '移除收件邮箱').tap()
  await page.getByRole('button', { name: '确定' }).tap()
  // Without an address there is nowhere to send e-mails, so the switch is locked.
  await expect(opened).toBeDisabled()

  await button(page, /收件邮箱/).tap()
  // An address without a top-level domain is turned down when the code is asked for.
  await field(page, '邮箱').fill('ann@torvane')
  await button(page, '发送验证码').tap()
  await expect(page.getByRole('alert')).toHaveText('请输入正确的邮箱地址')
  await field(page, '邮箱').fill('ann@torvane.app')
  await button(page, '发送验证码').tap()
  await field(page, '验证码').fill('123456')
  await button(page, '保存').tap()
  await told(page, '收件邮箱已保存')

  await opened.tap()
  // Waits until the switch can be used again before its new state is read.
  await expect(opened).toBeEnabled()
  await expect(opened).toHaveAttribute('aria-checked', 'true')
  // From here on, saving fails while reading still reaches the service. The failure is in the
  // body's code; the HTTP status stays 200.
  await page.route('**/auth/me', (route) =>
    route.request().method() === 'PUT'
      ? route.fulfill({ json: { code: 500, msg: '请稍后再试' } })
      : route.continue(),
  )
  await opened.tap()
  await told(page, '请稍后再试')
  // The refused change must not show: the switch is still on, as the service has it.
  await expect(opened).toHaveAttribute('aria-checked', 'true')
})
