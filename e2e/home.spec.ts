/*
 * Looks at the home page in the states a user can meet: signed in, as a visitor, without an
 * exchange account, after failures, with a login that has run out and at either venue. Scenarios
 * set the service, and the tests wait for what the page then shows by itself. The last group deals
 * with popups: which comes first, what holds one back and when it may appear after all. Since
 * nothing can be awaited when no popup is expected, those tests pause before they count.
 */
import type { BrowserContext, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { REST, touchScreen } from './touch'

/**
 * A plain string matches any part of the name here, so tests that need a precise match pass a
 * pattern or use a lookup of their own.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })
const section = (page: Page, title: string) =>
  page
    .getByRole('main')
    .locator('section')
    .filter({ has: page.getByRole('heading', { name: title, exact: true }) })
/**
 * Matches any open dialog, whatever its content, so a count of 0 means that none is open.
 * Questions with the role alertdialog are not included.
 */
const popup = (page: Page) => page.getByRole('dialog')

test('one look tells where I stand, and the tab stays alive', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/')
  await expect(button(page, /^运行中策略/)).toContainText('4 个')
  // Either a bare 0 or a signed amount with two decimals: +1,234.56 passes, 12.30 without its sign
  // does not.
  await expect(button(page, /^今日盈亏/)).toHaveText(/\(USDT\) *(0|[+-][\d,]+\.\d\d)$/)

  const total = button(page, /^总资产/)
  // Amounts are hidden at first. The same locator is checked again after the tap, since the button
  // is found by its label and not by the amount.
  await expect(total).toHaveText('***')
  await button(page, '显示金额').tap()
  await expect(total).toHaveText(/^[\d,]+\.\d\d$/)
  await expect(page.getByText(/^≈ ¥[\d,]+\.\d\d$/)).toBeVisible()

  const bitcoin = section(page, '实时行情').getByRole('button', { name: /^BTC/ })
  await expect(bitcoin).toContainText(/[\d,]+\.\d+/)
  const price = await bitcoin.innerText()
  // The price is read once and then has to change without any action, which proves that the market
  // keeps moving. Both sides use the rendered text, as the raw text content may differ in its
  // white space.
  await expect(bitcoin).not.toHaveText(price, { useInnerText: true })

  // This notice comes by itself some time after the page has loaded, hence the longer wait.
  await page
    .getByRole('status')
    .getByRole('button', { name: /^策略开仓成功/ })
    .tap({ timeout: 15_000 })
  await expect(page).toHaveURL(/message-detail\?id=\d+$/)
})

test('a visitor sees the market, and nothing that belongs to a user', async ({ page }) => {
  await page.goto('/')
  await expect(section(page, '实时行情').getByRole('button', { name: /USDT/ })).toHaveCount(4)
  await expect(section(page, '市场快讯').getByRole('button')).toHaveCount(3)
  await expect(page.getByText('总资产')).toBeHidden()
})

test('without an exchange account the strategies keep their figures, and are said to stand still', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await scenario({ exchange: 'missing' })
  await page.goto('/')
  await expect(button(page, /^运行中策略/)).toContainText('4 个')
  // The page may show more than one status, so the notice is picked by its warning.
  const notice = page.getByRole('status').filter({ hasText: '既不能交易，也不能平仓' })
  await notice.getByRole('button', { name: '去连接' }).tap()
  await expect(page).toHaveURL('/pages/mine/index')
  await expect(popup(page)).toContainText('登录 WEEX')
})

test('figures go as soon as another window signs their user out', async ({ page, context, signIn }) => {
  await signIn()
  await page.goto('/')
  await expect(button(page, /^运行中策略/)).toBeVisible()
  let loads = 0
  // The page has already loaded by now, so that load isn't counted. Staying at 0 shows that the
  // figures vanish without a reload.
  page.on('load', () => loads++)
  // Pages of one context share their storage, and the browser tells a page about changes made by
  // another one, not about its own. The token therefore has to be removed from a second window.
  const other = await context.newPage()
  await other.goto('/')
  await other.evaluate(() => localStorage.removeItem('torvane:token'))
  // The market belongs to nobody, so it stays when the user's figures go.
  await expect(section(page, '实时行情')).toBeVisible()
  await expect(button(page, /^运行中策略/)).toHaveCount(0)
  expect(loads).toBe(0)
})

/** Like a phone that comes out of a tunnel. */
async function regainNetwork({ context }: { context: BrowserContext }) {
  // Going offline and back makes the browser report a regained connection, which the page can
  // react to without being reloaded.
  await context.setOffline(true)
  await context.setOffline(false)
}

test.describe('after a failure', () => {
  // The short time offline causes errors of its own, besides those of the failing service.
  test.use({ expectedErrors: [/503|ERR_INTERNET_DISCONNECTED/] })

  test('everything comes by itself as soon as the network is back', async ({
    page,
    context,
    signIn,
    scenario,
  }) => {
    await signIn()
    await scenario({ service: 'failing' })
    await page.goto('/')
    // Two parts of the page have failed and offer a retry. Neither is tapped, so whatever appears
    // later has come by itself.
    await expect(button(page, '加载失败，点击重试')).toHaveCount(2)
    // The service has to work again before the network returns, or the page's new attempt would
    // fail like the first.
    await scenario({ service: 'up' })
    await regainNetwork({ context })
    await expect(button(page, /^运行中策略/)).toContainText('4 个')
    await expect(page.getByRole('article').first()).toBeVisible()
    await expect(page.getByText('加载失败')).toHaveCount(0)
  })
})

test.describe('when a login has expired', () => {
  // Anything that is still loading when the network goes would fail too.
  test.use({ expectedErrors: [/503|ERR_INTERNET_DISCONNECTED/] })

  test('the user stays signed in while it can not be refreshed, and has his figures as soon as it can', async ({
    page,
    context,
    signIn,
    scenario,
  }) => {
    await signIn()
    await scenario({ login: 'stuck' })
    await page.goto('/')
    // More than one part may offer a retry, and the first is enough to show that loading failed
    // while the user was still signed in.
    await expect(button(page, '加载失败，点击重试').first()).toBeVisible()
    // From here on the login can be renewed, so the returning network is enough to bring the
    // figures.
    await scenario({ login: 'expired' })
    await regainNetwork({ context })
    await expect(button(page, /^运行中策略/)).toContainText('4 个')
    // The address shows that the user was not sent to the login page on the way.
    await expect(page).toHaveURL('/pages/index/index')
  })

  test('who signs in where a login has run out finds nothing of the user before', async ({
    page,
    context,
    signIn,
    scenario,
  }) => {
    const stranger = { phone: '13911112222', password: 'torvane456', verification_code: '123456' }
    // The second account is created by requests before anyone signs in, so the page has no part in
    // it.
    await context.request.post('/api/v1/auth/send-sms-code', { data: { ...stranger, action: 'verify' } })
    await context.request.post('/api/v1/auth/register', { data: stranger })

    await signIn()
    await page.goto('/')
    await button(page, '一键报名').tap()
    // This popup stays open on purpose: it belongs to the first user and must be gone when the
    // stranger has signed in.
    await expect(popup(page)).toContainText('报名成功')
    // This login can't be renewed, so the next attempt to load ends at the login form, which is
    // filled in below.
    await scenario({ login: 'ended' })
    await regainNetwork({ context })

    const fields = page.getByRole('textbox')
    await fields.first().fill(stranger.phone)
    await fields.nth(1).fill(stranger.password)
    // Logins work again, and the missing profile leads the newcomer to questions, which are
    // skipped and the skipping confirmed.
    await scenario({ login: 'valid', profile: 'missing' })
    await button(page, '登录').tap()
    await button(page, '跳过').tap()
    await page.getByRole('alertdialog').getByRole('button', { name: '跳过' }).tap()
    await expect(button(page, '去连接交易所账户')).toBeVisible()
    await expect(popup(page)).toHaveCount(0)
  })
})

test('on the Bitget venue nothing of WEEX shows', async ({ page, signIn }) => {
  await signIn('bitget')
  await page.goto('/')
  await expect(page.locator('html')).toHaveAttribute('data-venue', 'bitget')
  // A digit in the row shows that the market has loaded. The check for the hidden campaign at the
  // end would also pass on an empty page.
  await expect(section(page, '实时行情').getByRole('button', { name: /^BTC.*\d/ })).toBeVisible()
  await expect(page.getByText('Bitget · 主账户')).toBeVisible()
  await expect(page.getByText('首跑计划')).toBeHidden()
})

test.describe('to a user who has not been greeted today', () => {
  test.use({ greeted: false, userAgent: 'Mozilla/5.0 (Linux; Android 14) Chrome/140.0 Mobile' })

  test('one popup comes per start, after a touch, and not again once it is answered', async ({
    page,
    signIn,
  }) => {
    const campaign = popup(page).filter({ hasText: '新用户专享' })
    const promotion = popup(page).filter({ hasText: '今日不再提示' })
    // One start of the app up to its first touch. The wait for the popups is set up before the
    // page opens so that the reply isn't missed, and nothing may show until the touch, even though
    // everything has loaded by then.
    const start = async () => {
      const asked = page.waitForResponse(/strategies\/popups/)
      await page.goto('/')
      await asked
      await page.waitForLoadState('networkidle')
      await expect(popup(page)).toHaveCount(0)
      await touchScreen(page)
    }
    await signIn()
    await start()
    await campaign.getByRole('button', { name: '暂不参与' }).tap()
    // A count of 0 is met at once while nothing is there, so the pause gives a second popup the
    // time to come.
    await page.waitForTimeout(REST)
    await expect(popup(page)).toHaveCount(0)

    // The campaign was answered at the first start, so the promotion gets its turn at the second.
    // With that one dismissed for today, the third start shows nothing.
    await start()
    await expect(promotion).toContainText(/策略昨日收益率.*\d+x 杠杆回测/)
    await promotion.getByText('今日不再提示').tap()
    await promotion.getByRole('button', { name: '关闭' }).tap()

    await start()
    await page.waitForTimeout(REST)
    await expect(popup(page)).toHaveCount(0)
  })

  test('no popup covers a notice of danger', async ({ page, signIn, scenario }) => {
    await signIn()
    await scenario({ exchange: 'expired' })
    await page.goto('/')
    // The warning must be on screen before the touch, as it is what keeps the popup away.
    await expect(page.getByRole('status').filter({ hasText: '也不能平仓' })).toBeInViewport()
    await page.waitForLoadState('networkidle')
    await touchScreen(page)
    await page.waitForTimeout(REST)
    await expect(popup(page)).toHaveCount(0)
  })

  test('no popup comes while somebody types', async ({ page, signIn, scenario }) => {
    await signIn()
    // The version has to be on the window before the app's scripts run, so it is set by an init
    // script.
    await page.addInitScript(() => Object.assign(window, { torvaneShell: { version: '1.2.11' } }))
    await scenario({ update: 'offered' })
    // Here, the first touch already begins to type: no pause before lets a popup in.
    await page.goto('/pages/index/assistant')
    await page.waitForLoadState('networkidle')
    await page.getByRole('textbox').tap()
    await page.waitForTimeout(REST)
    await expect(popup(page)).toHaveCount(0)
    // Leaving the field lets the popup come, which shows that it was waiting and that the count of
    // 0 was no accident.
    await page.getByRole('textbox').blur()
    await expect(popup(page)).toContainText('发现新版本')
  })

  test('no offer covers what the user has just asked for on another tab', async ({ page, signIn }) => {
    const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name, exact: true })
    await signIn()
    const campaign = page.waitForResponse(/campaigns\/current/)
    await page.goto('/')
    // The campaign has arrived in full before the user moves on, so it could open at any moment
    // while the answer is being read.
    await (await campaign).finished()
    await tab('AI助手').tap()
    await button(page, /BTC 现在怎么看/).tap()
    await expect(page.getByText('以上内容由 AI 生成')).toBeVisible()
    await page.waitForTimeout(REST)
    await expect(popup(page)).toHaveCount(0)
    // The offer was kept for the home tab and opens on the return to it.
    await tab('首页').tap()
    await expect(popup(page)).toContainText('新用户专享')
  })

  test('at Bitget no strategy of WEEX is advertised', async ({ page, signIn }) => {
    const asked: string[] = []
    page.on('request', (request) => {
      // The word boundary matters: this matches strategies/popup but not strategies/popups, which
      // the app may still ask for.
      if (/strategies\/popup\b/.test(request.url())) asked.push(request.url())
    })
    const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name, exact: true })
    await signIn('bitget')
    await page.goto('/')
    await expect(page.getByText('Bitget · 主账户')).toBeVisible()
    await page.waitForLoadState('networkidle')
    await touchScreen(page)
    // Promotions as such still come at this venue. Waiting for one also shows that the advertised
    // strategy had its chance.
    await expect(popup(page)).toContainText('加密市场早报')
    await expect(popup(page)).not.toContainText('策略名称')
    await popup(page).getByRole('button', { name: '关闭' }).tap()
    await tab('策略').tap()
    await expect(page.getByRole('article').first()).toBeVisible()
    await page.waitForLoadState('networkidle')
    // The strategies tab has been opened as well by now, so the empty list covers both places.
    expect(asked).toEqual([])

    // The counterpart: the same user changes the venue, answers the campaign, which comes first,
    // and gets the advertised strategy at the next start. It is therefore the venue that kept it
    // away before.
    await tab('个人中心').tap()
    await button(page, '切换交易所').tap()
    await page.getByRole('radio', { name: 'WEEX' }).tap()
    await button(page, '完成').tap()
    await tab('首页').tap()
    await page.reload()
    await touchScreen(page)
    await popup(page).getByRole('button', { name: '暂不参与' }).tap()
    await page.reload()
    await touchScreen(page)
    await expect(popup(page)).toContainText('策略名称')
  })
})
