/*
 * Links and unlinks an exchange account and checks what every screen concerned says about it. The
 * scenario fixture decides whether the account is there, missing or expired and how a binding
 * ends, while page.route breaks or replaces single answers. The tests move between the profile,
 * the strategies and the home page, since a change made on one must be seen on the others. Where a
 * binding was begun elsewhere, they also check that the user is led back there. Waits are longer
 * than usual because the binding is confirmed only after some seconds.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { decodeQR } from 'qr/decode.js'
import { expect, test } from './fixtures'
import { startButton, success } from './start'

const PROFILE = '/pages/mine/index'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })
/**
 * Taps at once instead of giving a locator. It looks only inside the navigation and for the whole
 * name, because the pages have buttons whose names contain the same words.
 */
const tab = (page: Page, name: string) =>
  page.getByRole('navigation').getByRole('button', { name, exact: true }).tap()
const sheet = (page: Page) => page.getByRole('dialog', { name: '登录 WEEX' })
/**
 * A question has the role alertdialog, so it is never mixed up with the sheet for the login, which
 * is a dialog.
 */
const question = (page: Page, name: string) => page.getByRole('alertdialog', { name })
/** Says that strategies can neither trade nor close. */
const notice = (page: Page) => page.getByRole('status').filter({ hasText: '也不能平仓' })

// The user's other phone takes its time: eight seconds each time.
test.describe.configure({ timeout: 90_000 })

/** The first card in the plaza's list that needs only one answer before it starts. */
const strategy = (page: Page) =>
  page
    .getByRole('article')
    .filter({ has: page.getByRole('button', { name: '低风险', exact: true }) })
    .filter({ has: page.getByRole('button', { name: '立即使用' }) })
    .first()

/** What a scanner reads in a saved picture. */
async function scan(page: Page, file: string): Promise<string> {
  // Given to the page as a data address, the file needs no server, and the canvas that draws it
  // may still be read.
  const address = `data:image/png;base64,${await readFile(file, 'base64')}`
  // Runs in the browser, which can decode the picture without another library. What it returns is
  // serialised on the way, so the pixels travel as a plain array, four numbers each, and become
  // bytes again for the decoder: 100 × 100 pixels make 40,000 numbers.
  const pixels = await page.evaluate(async (source) => {
    const picture = new Image()
    picture.src = source
    await picture.decode()
    const { width, height } = picture
    const canvas = Object.assign(document.createElement('canvas'), { width, height })
    const context = canvas.getContext('2d')!
    context.drawImage(picture, 0, 0)
    return { width, height, data: [...context.getImageData(0, 0, width, height).data] }
  }, address)
  return decodeQR({ ...pixels, data: Uint8Array.from(pixels.data) })
}

test('an account is unlinked, bound anew, trades, and is unlinked', async ({ page, signIn }) => {
  await signIn()
  await page.goto(PROFILE)
  await button(page, '解绑账户').tap()
  await expect(question(page, '解绑 WEEX')).toContainText('4 个运行中的策略将无法再交易，也无法平仓')
  // Cancelled first: the button to unlink must still be there for the second, real attempt.
  await question(page, '解绑 WEEX').getByRole('button', { name: '取消' }).tap()
  await button(page, '解绑账户').tap()
  await question(page, '解绑 WEEX').getByRole('button', { name: '解绑' }).tap()
  await expect(page.getByRole('heading', { name: '连接 WEEX 账户' })).toBeVisible()

  // From now on, nothing starts.
  await tab(page, '策略')
  // Without an account, this tap must lead to the question about connecting instead of a start.
  // The binding that follows ends on this same list of strategies, not on the profile.
  await strategy(page).getByRole('button', { name: '立即使用' }).tap()
  await question(page, '连接交易所账户').getByRole('button', { name: '去连接' }).tap()

  await button(page, '登录 WEEX').tap()
  await expect(sheet(page)).toBeVisible()
  await expect(page).toHaveURL('/pages/strategy/index', { timeout: 20_000 })
  await expect(sheet(page)).toBeHidden()
  await tab(page, '个人中心')
  await expect(page.getByText('已连接')).toBeVisible()
  await expect(page.getByText(/^现货 [\d.,]+ · 合约 [\d.,]+$/)).toBeVisible()
  const running = button(page, /^运行中策略/)
  // Waits for a number, because innerText below reads only once and could otherwise meet a card
  // that is still loading.
  await expect(running).toContainText(/\d/)
  // Kept for comparison: if 4 strategies run now, 5 must run after the start, and still 5 after
  // the unlinking, which stops none of them.
  const before = Number(/\d+/.exec(await running.innerText())?.[0])

  await tab(page, '首页')
  // The figure shows that the page has loaded. Only then does the missing button to connect mean
  // anything.
  await expect(button(page, /^今日盈亏/)).toContainText(/\d/)
  await expect(button(page, '去连接交易所账户')).toBeHidden()
  await tab(page, '策略')
  // The card is found by its name from here on. The locator above asks for the button '立即使用',
  // which the card loses once the strategy runs, so it would then slip to another card.
  const name = (await strategy(page).getAttribute('aria-label'))!
  const card = page.getByRole('article', { name, exact: true }).first()
  await card.getByRole('button', { name: '立即使用' }).tap()
  await startButton(page).tap()
  await success(page).getByRole('button', { name: '返回策略广场' }).tap()
  await expect(card.getByRole('button', { name: '运行中' })).toBeDisabled()

  await tab(page, '个人中心')
  await expect(running).toContainText(`${before + 1} 个`)
  await button(page, '解绑账户').tap()
  await question(page, '解绑 WEEX').getByRole('button', { name: '解绑' }).tap()
  await expect(button(page, '登录 WEEX')).toBeVisible()
  await tab(page, '首页')
  await expect(notice(page)).toContainText('未连接 WEEX 账户')
  await expect(running).toContainText(`${before + 1} 个`)
  await tab(page, '我的策略')
  await expect(notice(page)).toContainText('未连接 WEEX 账户')
  await expect(page.locator('.mine-header')).toContainText(new RegExp(`运行中 *${before + 1}`))
})

test('who connects an account for a strategy is led back to it, and nothing has started', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await scenario({ exchange: 'missing' })
  await page.goto('/pages/strategy/index')
  await strategy(page).getByRole('heading').tap()
  await expect(page).toHaveURL(/detail\?id=/)
  // Kept whole, with its id, to compare it with the address after the binding.
  const detail = page.url()
  const top = page.locator('.page:not([inert])')
  await top.getByRole('button', { name: '启动', exact: true }).tap()
  await question(page, '连接交易所账户').getByRole('button', { name: '去连接' }).tap()
  await button(page, '登录 WEEX').tap()
  // The phone may close the app while the user is in the exchange's.
  await expect(sheet(page).getByRole('img')).toBeVisible()
  // The reload drops whatever the page held in memory. The binding and the place to return to must
  // both outlast it.
  await page.reload()
  await expect(page).toHaveURL(detail, { timeout: 20_000 })
  // Still offering the start shows that connecting didn't start the strategy by itself. The user
  // has to tap again.
  await expect(top.getByRole('button', { name: '启动', exact: true })).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()
  // The arrow must lead to the list and not to the profile, where the binding took place.
  await top.getByRole('button', { name: '返回' }).tap()
  await expect(page).toHaveURL('/pages/strategy/index')
})

test('on the phone that shows it, the code can be saved and opened', async ({
  page,
  context,
  signIn,
  scenario,
}) => {
  await signIn()
  // A code that nobody scans keeps the sheet open for as long as the test needs it.
  await scenario({ exchange: 'missing', binding: 'unscanned' })
  await page.goto(PROFILE)
  await button(page, '登录 WEEX').tap()
  // Waiting begins before the tap, as the download could otherwise start unnoticed. The same holds
  // for the new page below.
  const saved = page.waitForEvent('download')
  await button(page, '保存二维码').tap()
  // The path is given only when the download has finished, so the scan never meets half a file.
  const code = await scan(page, await (await saved).path())
  const opened = context.waitForEvent('page')
  await button(page, '在 WEEX 中打开').tap()
  expect(code).toMatch(/^https:.*\/weex\/login\?key=\w+$/)
  // Closing the opened page must leave the sheet as it was, ready for the confirmation.
  await (await opened).close()
  await expect(sheet(page)).toBeVisible()
})

test('a code whose picture lies at another host can be saved too', async ({ page, signIn, scenario }) => {
  await signIn()
  await scenario({ exchange: 'missing', binding: 'unscanned' })
  // Replaces the answer so that the picture's address belongs to another host than the app.
  await page.route('**/weex/qrcode', (route) =>
    route.fulfill({ json: { code: 0, data: { qr_key: 'k', qr_url: 'https://codes.test/k.png' } } }),
  )
  // The header allows the page to read the picture's bytes across hosts; without it the browser
  // would show the picture but refuse a fetch of its content.
  await page.route('https://codes.test/k.png', (route) =>
    route.fulfill({ path: 'public/icon-192.png', headers: { 'access-control-allow-origin': '*' } }),
  )
  await page.goto(PROFILE)
  await button(page, '登录 WEEX').tap()
  const saved = page.waitForEvent('download')
  await button(page, '保存二维码').tap()
  expect((await saved).suggestedFilename()).toMatch(/^weex-qrcode-\d+\.png$/)
})

test('what WEEX refuses is to be authorised anew, from every screen', async ({ page, signIn, scenario }) => {
  await signIn()
  // The two settings act at different times: the account is expired from the start, while the
  // refusal shows only when a new binding is tried.
  await scenario({ exchange: 'expired', binding: 'refused' })
  await page.goto(PROFILE)
  await expect(page.getByText('授权需更新')).toBeVisible()
  await tab(page, '首页')
  await expect(notice(page)).toContainText('WEEX 授权已失效')
  await tab(page, '我的策略')
  await expect(notice(page)).toContainText('WEEX 授权已失效')
  // Looked up anew when used again at the end, after the way through the detail page and the
  // profile.
  const card = page.getByRole('article').first()
  await expect(card).toContainText('无法交易')
  await card.getByRole('button', { name: '详情' }).tap()
  await expect(page).toHaveURL(/my-strategy-detail/)

  const detail = page.locator('.page:not([inert])')
  // This leads to the profile with the sheet already open, so no further tap is needed before the
  // refusal appears.
  await detail.getByRole('status').getByRole('button', { name: '重新授权' }).tap()
  await expect(page).toHaveURL(PROFILE)
  await expect(sheet(page).getByText('该 WEEX 账户已绑定其他用户')).toBeVisible({ timeout: 15_000 })
  // Changed before the new code is asked for, so the next binding succeeds and leads back to the
  // strategy where the user began.
  await scenario({ binding: 'confirmed' })
  await button(page, '刷新二维码').tap()
  await expect(page).toHaveURL(/my-strategy-detail/, { timeout: 15_000 })
  await detail.getByRole('button', { name: '返回' }).tap()
  await expect(card).toContainText('运行中')
  await expect(notice(page)).toBeHidden()
})

test.describe('on a bad connection', () => {
  test.use({ expectedErrors: [/ERR_FAILED/] })

  test('nobody is told to connect what he has, and a binding goes on', async ({ page, signIn }) => {
    await signIn()
    // Whether there is an account is unknown while this request fails. The page must say so and
    // not offer a login, as it would to someone without one.
    await page.route(/exchange\/accounts/, (route) => route.abort())
    await page.goto(PROFILE)
    await expect(page.getByText('加载失败')).toBeVisible()
    await expect(button(page, '登录 WEEX')).toBeHidden()
    await page.unroute(/exchange\/accounts/)
    // Now the account is known and only its balance fails. The card stays, with dashes or a button
    // to try again.
    await page.route(/weex\/assets/, (route) => route.abort())
    await button(page, '重试').tap()
    await expect(page.getByText('现货 -- · 合约 --').or(button(page, '加载失败，点击重试'))).toBeVisible()
    await page.unroute(/weex\/assets/)
    await button(page, '加载失败，点击重试').tap()
    await expect(page.getByText(/现货 [\d.,]+ · 合约 [\d.,]+/)).toBeVisible()

    // Cuts off the questions about the binding's progress while its sheet is open. The sheet must
    // keep asking, so that it ends by itself once they get through.
    await page.route(/qrcode\/status/, (route) => route.abort())
    await button(page, '重新授权').tap()
    await expect(sheet(page).getByText('网络中断，正在重试…')).toBeVisible({ timeout: 15_000 })
    await page.unroute(/qrcode\/status/)
    await expect(sheet(page)).toBeHidden({ timeout: 20_000 })
  })

  test('an unlinking whose answer got lost is seen to have worked', async ({ page, signIn }) => {
    await signIn()
    await page.goto(PROFILE)
    // The request is first passed on, so the server does unlink the account, and then the page is
    // denied the answer. The pattern asks for a number after the path, which lets the request for
    // the list through: there the page can find out what happened.
    await page.route(/exchange\/accounts\/\d+/, async (route) => {
      await route.fetch()
      await route.abort()
    })
    await button(page, '解绑账户').tap()
    await question(page, '解绑 WEEX').getByRole('button', { name: '解绑' }).tap()
    await expect(page.getByText('WEEX 已解绑')).toBeVisible()
    await expect(button(page, '登录 WEEX')).toBeVisible()
  })
})

test('an account that another phone has unlinked is gone at the next look', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await page.goto(PROFILE)
  await expect(page.getByText('已连接')).toBeVisible()
  // Changes the server only. The open page learns of it when it asks again, here by the button and
  // below by changing the tab.
  await scenario({ exchange: 'missing' })
  await button(page, '刷新资产').tap()
  await expect(button(page, '登录 WEEX')).toBeVisible()

  await scenario({ exchange: 'connected' })
  await page.goto('/pages/mine/positions')
  await expect(page.getByText('ETH/USDT').first()).toBeVisible()
  await scenario({ exchange: 'missing' })
  await page.getByRole('tab', { name: '历史仓位' }).tap()
  await expect(button(page, '去连接')).toBeVisible()
})

test('another window follows', async ({ page, context, signIn }) => {
  await signIn()
  await page.goto(PROFILE)
  await expect(page.getByText('已连接')).toBeVisible()
  // A page in the same context shares cookies and storage, so the second window is signed in as
  // well.
  const other = await context.newPage()
  await other.goto(PROFILE)
  await button(other, '解绑账户').tap()
  await question(other, '解绑 WEEX').getByRole('button', { name: '解绑' }).tap()
  await expect(button(other, '登录 WEEX')).toBeVisible()
  await page.bringToFront()
  // The first window has not been reloaded; coming to the front has to be enough.
  await expect(button(page, '登录 WEEX')).toBeVisible()
})

test('without an account, a paused strategy with an open position says that nothing can close it', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await page.goto('/pages/strategy/my-strategy-detail?id=7007')
  // Paused while the account is still connected, and the account is removed only afterwards. The
  // notice must appear although this strategy no longer runs, because its position is still open.
  await button(page, '暂停').tap()
  await expect(button(page, '启动')).toBeVisible()
  await scenario({ exchange: 'missing' })
  await page.reload()
  await expect(notice(page)).toContainText('未连接 WEEX 账户')
})

test('a question with a long text keeps its buttons on a small screen', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 320, height: 440 })
  await signIn()
  await page.goto(PROFILE)
  await button(page, '解绑账户').tap()
  const unlink = question(page, '解绑 WEEX')
  await expect(unlink).toContainText('4 个运行中的策略')
  // A ratio of 1 asks for the whole element; by default, a single visible edge would do. Heading
  // and button must both fit, so only the text between them may scroll.
  await expect(unlink.getByRole('heading')).toBeInViewport({ ratio: 1 })
  await expect(unlink.getByRole('button', { name: '取消' })).toBeInViewport({ ratio: 1 })
})
