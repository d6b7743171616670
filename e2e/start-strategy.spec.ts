import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const PAGE = '/pages/dev/start'

/** Of the library: the demo user runs nothing on its pair. */
const FREE = '逆势反转 · 平衡版'
/** On this one's pair he runs another strategy, with another leverage. */
const TAKEN = '量价共振 · 稳健版'

const tap = (page: Page, name: string, strategy: string) =>
  page.getByRole('article', { name: strategy }).getByRole('button', { name, exact: true }).tap()
const question = (page: Page, name: string) => page.getByRole('alertdialog', { name })

/** What runs for the signed-in user, as the service has it. */
async function runningStrategies(page: Page): Promise<string[]> {
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('torvane:token')!) as string)
  const reply = await page.request.get('/api/v1/strategies/?status=active', {
    headers: { authorization: `Bearer ${token}` },
  })
  const { data } = await reply.json()
  return data.items.map((row: { name: string }) => row.name)
}

test('a user signs in, starts a strategy, and leaves nothing behind', async ({ page }) => {
  await page.goto(PAGE)
  const price = page.getByRole('status', { name: 'Last price' })
  await expect(price).toHaveText(/\d/)
  const first = await price.textContent()
  await expect(price).not.toHaveText(first!)

  await page.getByRole('button', { name: 'Sign in' }).tap()
  await expect(page.getByText('Torvane Demo')).toBeVisible()
  await tap(page, 'Start', FREE)
  await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  expect(await runningStrategies(page)).toContain(FREE)

  await page.goto(PAGE)
  await page.getByRole('button', { name: 'Sign out' }).tap()
  await expect(page.getByRole('button', { name: 'Sign in' })).toBeVisible()
  const kept = await page.evaluate(() => ({ ...localStorage }))
  expect(Object.keys(kept).filter((key) => /token|infor|user|strategy/i.test(key))).toEqual([])
  expect(JSON.stringify(kept)).not.toContain('13800138000')
})

const gates = [
  ['without an exchange account', { exchange: 'missing' }, '连接交易所账户', '去连接', '/pages/mine/index'],
  ['with an expired exchange account', { exchange: 'expired' }, '连接交易所账户', '取消', PAGE],
  ['before the assessment', { survey: 'open' }, '需要完成测评', '去测评', '/pages/assessment/question'],
  ['without money', { balance: 'none' }, '余额不足', '我知道了', PAGE],
  ['with the money in the wrong account', { balance: 'spot' }, '合约账户余额不足', '我知道了', PAGE],
] as const

for (const [state, wanted, title, answer, path] of gates) {
  test(`nothing starts ${state}`, async ({ page, signIn, scenario }) => {
    await scenario(wanted)
    await signIn()
    await page.goto(PAGE)
    await tap(page, 'Start', FREE)
    await question(page, title).getByRole('button', { name: answer }).tap()
    await expect(question(page, title)).toBeHidden()
    await expect(page).toHaveURL((url) => url.pathname === path)
    expect(await runningStrategies(page)).not.toContain(FREE)
  })
}

test('nothing starts signed out: the login page opens', async ({ page }) => {
  await page.goto(PAGE)
  await tap(page, 'Start', FREE)
  await expect(page).toHaveURL('/pages/login/index')
})

test('after the assessment the user sees what starts, and is warned of another leverage', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto(PAGE)
  const start = () => tap(page, 'Start after the assessment', TAKEN)
  const settings = question(page, '确认启动策略')
  const warning = question(page, '杠杆冲突提醒')

  await start()
  await expect(settings).toContainText('交易对：BNB/USDT')
  await settings.getByRole('button', { name: '确认启动' }).tap()
  await warning.getByRole('button', { name: '取消' }).tap()
  await expect(warning).toBeHidden()
  expect(await runningStrategies(page)).not.toContain(TAKEN)

  await start()
  await settings.getByRole('button', { name: '确认启动' }).tap()
  await warning.getByRole('button', { name: '继续启动' }).tap()
  await expect(page).toHaveURL('/pages/strategy/index')
  expect(await runningStrategies(page)).toContain(TAKEN)
})
