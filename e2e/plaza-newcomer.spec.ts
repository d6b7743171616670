/*
 * Follows a user from a card in the square to a strategy that runs, with the questions in between:
 * login, exchange account, risk, guide, assessment and balance. The page is driven by taps, while
 * the API sets up what happens elsewhere, such as the registration, and tells at the end what was
 * really created. The steps depend on each other in this order, because an answer removes one
 * obstacle and reveals the next. The second test repeats the start across a lost connection.
 */
import type { Page } from '@playwright/test'
import { answer, heading } from './answers'
import { expect, test } from './fixtures'
import { acceptButton, confirmation, startButton, success } from './start'

const PLAZA = '/pages/strategy/index'
const PHONE = '13900139000'
const PASSWORD = 'secret-1'

const top = (page: Page) => page.locator('.page:not([inert])')
const press = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true }).tap()
const question = (page: Page, name: string) => page.getByRole('alertdialog', { name })

/** A strategy in the square whose risk has to be accepted first. */
const riskyCard = (page: Page) =>
  top(page)
    .getByRole('article')
    .filter({ has: page.getByRole('button', { name: '中风险', exact: true }) })
    .filter({ has: page.getByRole('button', { name: '立即使用' }) })
    .first()

async function call(page: Page, method: 'GET' | 'POST', path: string, data?: object) {
  // Before the login there is no token, and the call goes out without the header, as the
  // registration needs.
  const token = await page.evaluate(() => localStorage.getItem('torvane:token'))
  const headers = token ? { authorization: `Bearer ${JSON.parse(token)}` } : undefined
  const reply = await page.request.fetch(`/api/v1/${path}`, { method, headers, data })
  return (await reply.json()).data
}

const ownStrategies = async (page: Page): Promise<{ name: string; status: string }[]> =>
  (await call(page, 'GET', 'strategies/?size=50')).items

async function register(page: Page) {
  // The code must be sent before it can be used. Nothing from the answers is stored in the page,
  // so the user still has to log in by hand.
  await call(page, 'POST', 'auth/send-sms-code', { phone: PHONE, action: 'verify' })
  await call(page, 'POST', 'auth/register', { phone: PHONE, password: PASSWORD, verification_code: '123456' })
}

/** The exchange's own app confirms after some seconds. */
async function connectExchange(page: Page) {
  const { qr_key } = await call(page, 'POST', 'exchange/weex/qrcode')
  // Repeats the whole block until the expectation holds, for at most 20 seconds.
  await expect(async () => {
    const { is_logged_in } = await call(page, 'POST', `exchange/weex/qrcode/status?qr_key=${qr_key}`)
    expect(is_logged_in).toBe(true)
  }).toPass({ timeout: 20_000 })
}

test('a newcomer comes from a card to a running strategy, past every question, a reload and an empty account', async ({
  page,
  scenario,
}) => {
  test.setTimeout(180_000)
  await page.goto(PLAZA)
  await register(page)
  await page.getByRole('tab', { name: '广场' }).tap()
  // The name is kept because riskyCard looks for the button 立即使用, which a running strategy no
  // longer shows; by its name the card can be found to the end.
  const name = (await riskyCard(page).getAttribute('aria-label'))!
  const card = top(page).getByRole('article', { name, exact: true })
  const use = card.getByRole('button', { name: '立即使用' })

  await use.tap()
  await page.getByRole('textbox', { name: '邮箱/手机号' }).fill(PHONE)
  await page.getByLabel('密码', { exact: true }).fill(PASSWORD)
  await page.locator('button[type=submit]').tap()
  // The user is back in the same place.
  await expect(page).toHaveURL(PLAZA)

  await use.tap()
  await question(page, '连接交易所账户').getByRole('button', { name: '去连接' }).tap()
  await expect(page).toHaveURL('/pages/mine/index')
  // Done over the API while the page stays open, so the app has to notice the connection by itself
  // on the next tap.
  await connectExchange(page)
  await press(page, '策略')

  await use.tap()
  await acceptButton(page).tap()
  // Only now that he has seen what would start is he asked for the rest. Each time, he comes back to this question.
  await startButton(page).tap()
  await expect(page).toHaveURL('/pages/strategy/guide')
  await press(page, '跳过引导')
  await startButton(page).tap()

  await question(page, '需要完成测评').getByRole('button', { name: '去测评' }).tap()
  await expect(page).toHaveURL(/assessment\/question\?.*origin=start_strategy/)
  await answer(page, 1, 3)
  // Waiting for the fourth question makes sure that the third answer was taken in before the
  // reload.
  await expect(heading(page)).toHaveText(/^4/)
  await page.reload()
  await expect(heading(page)).toHaveText(/^4/)
  await answer(page, 4, 4)
  await answer(page, 1, 4)
  await page.getByRole('checkbox').first().tap()
  await press(page, '提交')

  // The reload has closed the plaza, but the strategy is still there.
  await scenario({ balance: 'none' })
  await press(page, '去使用策略')
  await expect(page).toHaveURL(/strategy\/detail/)
  await expect(top(page).getByRole('heading', { name })).toBeVisible()
  await press(page, '启动')
  await question(page, '余额不足').getByRole('button', { name: '我知道了' }).tap()
  // The refused start may leave nothing on the account, or the last check could find two
  // strategies.
  expect(await ownStrategies(page)).toEqual([])

  // The user has sent money, and goes on from here.
  await scenario({ balance: 'full' })
  await press(page, '启动')
  await startButton(page).dblclick()
  await success(page).getByRole('button', { name: '返回策略广场' }).tap()
  await page.getByRole('tab', { name: '广场' }).tap()
  await expect(card.getByRole('button', { name: '运行中' })).toBeDisabled()
  expect(await ownStrategies(page)).toEqual([expect.objectContaining({ name, status: 'active' })])
})

test.describe('without a network', () => {
  test.use({ expectedErrors: [/ERR_INTERNET_DISCONNECTED/] })

  test('a start is not lost, and starts once when it is back', async ({ page, context, signIn }) => {
    test.slow()
    await signIn()
    await page.goto(PLAZA)
    await page.getByRole('tab', { name: '广场' }).tap()
    const name = (await riskyCard(page).getAttribute('aria-label'))!
    const card = top(page).getByRole('article', { name, exact: true })
    // This user may already have strategies, so the end result is counted from here.
    const before = await ownStrategies(page)

    await card.getByRole('button', { name: '立即使用' }).tap()
    await acceptButton(page).tap()
    // The question is open before the connection goes, so that the start itself fails and not the
    // loading before it.
    await expect(confirmation(page)).toBeVisible()
    await context.setOffline(true)
    await startButton(page).tap()
    await expect(page.locator('.toast-place')).toContainText('网络')
    // The failed attempt has to be over before the network returns; otherwise it could still get
    // through, and the later count would not tell which attempt had worked.
    await expect(startButton(page)).not.toHaveAttribute('aria-busy')
    await context.setOffline(false)

    await page.reload()
    await page.getByRole('tab', { name: '广场' }).tap()
    // The user has accepted the risk and isn't asked again.
    await card.getByRole('button', { name: '立即使用' }).tap()
    await startButton(page).dblclick()
    await expect(success(page)).toBeVisible()
    expect(await ownStrategies(page)).toHaveLength(before.length + 1)
  })
})
