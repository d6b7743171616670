/*
 * Follows the start of a strategy from its card on the home page through the risk sheet, the
 * confirmation and any question in between, up to the running strategy. What the page shows is
 * checked against the user's strategies as the service lists them, so a second start or a
 * forgotten draft can't hide behind a correct screen. Scenarios put the account into the states
 * that must stop a start. The last group plants a strategy in the browser's storage and starts
 * that one, once with success and once with a failing service.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { acceptButton, confirmation, riskSheet, startButton, success } from './start'

// With less motion, the cards wait for the journey.
test.use({ contextOptions: { reducedMotion: 'reduce' } })

// Whether a recommended strategy belongs to the campaign depends on the day.
test.beforeEach(({ scenario }) => scenario({ campaign: 'none' }))

/** A recommended strategy with this risk that the user may start. */
const strategy = (page: Page, risk: string) =>
  page
    .getByRole('article')
    .filter({ has: page.getByRole('button', { name: risk, exact: true }) })
    .filter({ has: page.getByRole('button', { name: '立即使用' }) })
    .first()

/**
 * These questions have the role alertdialog, which a lookup for plain dialogs does not find.
 */
const question = (page: Page, name: string) => page.getByRole('alertdialog', { name })

/**
 * Just the fields that the tests compare, not the whole record.
 */
interface Row {
  name: string
  status: string
  pine_source?: string
  stop_loss_pct: number
}

/** The user's strategies, as the service has them. */
async function ownStrategies(page: Page): Promise<Row[]> {
  // One page of up to 50 strategies is read and no further one, so the counts hold as long as the
  // user has no more than that.
  return (await onOtherPhone(page, 'GET', 'v1/strategies/?size=50')).items
}

async function runsOf(page: Page, name: string): Promise<number> {
  const rows = await ownStrategies(page)
  // Names are compared in full and drafts don't count, so the result is 0 before a start and 1
  // after it, and 2 if quick taps had started it twice.
  return rows.filter((row) => row.name === name && row.status === 'active').length
}

test('a recommended strategy starts once: after the risk, its settings, and two quick taps', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/')
  const card = strategy(page, '中风险')
  // Which strategy is recommended isn't fixed, so its name is read from the card and used to find
  // it again among the user's own.
  const name = (await card.getAttribute('aria-label'))!
  const use = card.getByRole('button', { name: '立即使用' })
  const running = page.locator('.asset-card button', { hasText: '运行中策略' }).locator('strong')
  // Reading the text happens once and without a retry, so a digit is awaited first. Without it,
  // the number could be parsed from an empty placeholder and become NaN.
  await expect(running).toHaveText(/\d/)
  const before = Number.parseInt(await running.innerText())

  // The start is broken off twice, first at the risk sheet and then at the confirmation. Neither
  // may leave a running strategy behind.
  await use.tap()
  await riskSheet(page).getByRole('button', { name: '暂不启用' }).tap()
  await expect(riskSheet(page)).toBeHidden()
  await use.tap()
  await acceptButton(page).tap()
  await confirmation(page).getByRole('button', { name: '关闭' }).tap()
  await expect(confirmation(page)).toBeHidden()
  expect(await runsOf(page, name)).toBe(0)

  // The user has accepted the risk and isn't asked again.
  await use.dblclick()
  await startButton(page).dblclick()
  await expect(success(page)).toContainText(/近7日胜率\s*\d+\.\d\d%/)
  expect(await runsOf(page, name)).toBe(1)
  // The figure must grow by one without a reload: from 4, the text has to begin with 5.
  await expect(running).toHaveText(new RegExp(`^${before + 1}`))

  await success(page).getByRole('button', { name: '查看我的策略' }).tap()
  await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  await page.getByRole('button', { name: '首页' }).tap()
  const started = page.getByRole('article', { name })
  await expect(started.getByRole('button', { name: '运行中' })).toBeDisabled()
})

/**
 * Each row holds the ending of the test's name, the state of the account, the title of the
 * question, the button that answers it and the path where the user ends up.
 */
const gates = [
  ['without an exchange account', { exchange: 'missing' }, '连接交易所账户', '去连接', '/pages/mine/index'],
  ['with an expired exchange account', { exchange: 'expired' }, '授权需更新', '取消', '/'],
  ['before the assessment', { survey: 'open' }, '需要完成测评', '去测评', '/pages/assessment/question'],
  ['without money', { balance: 'none' }, '余额不足', '我知道了', '/'],
  ['with the money in the wrong account', { balance: 'spot' }, '合约账户余额不足', '我知道了', '/'],
] as const

for (const [state, wanted, title, answer, path] of gates) {
  test(`nothing starts ${state}`, async ({ page, signIn, scenario }) => {
    // The state is set before the page loads, so the app meets it from its first request on.
    await scenario(wanted)
    await signIn()
    await page.goto('/')
    const card = strategy(page, '低风险')
    const name = (await card.getAttribute('aria-label'))!
    await card.getByRole('button', { name: '立即使用' }).tap()
    // A missing or expired exchange account stops the user before the confirmation, so there is no
    // start button to tap. The assessment and the balance are checked after it.
    if (!('exchange' in wanted)) await startButton(page).tap()
    await question(page, title).getByRole('button', { name: answer }).tap()
    await expect(question(page, title)).toBeHidden()
    // The home page goes by two addresses, and the longer one is reduced to a slash before
    // comparing. Other paths, such as that of the profile, pass unchanged.
    await expect(page).toHaveURL((url) => url.pathname.replace('/pages/index/index', '/') === path)
    expect(await runsOf(page, name)).toBe(0)
  })
}

test('signed out, a start leads to the login page; a risky strategy to its own', async ({ page }) => {
  // The last recommendation is next to the first. How risky it is depends on the market at the time.
  await page.route(/tab=recommended/, async (route) => {
    const reply = await (await route.fetch()).json()
    // A high risk turns the button of this card into one that opens the details. The other
    // recommendations keep what the service sent.
    reply.data.items.at(-1).risk_level_override = 'high'
    return route.fulfill({ json: reply })
  })
  await page.goto('/')
  await page.getByRole('article').getByRole('button', { name: '查看详情' }).first().tap()
  await expect(page).toHaveURL(/\/pages\/strategy\/detail\?id=\d+$/)
  await page.goBack()
  await strategy(page, '中风险').getByRole('button', { name: '立即使用' }).tap()
  await expect(page).toHaveURL('/pages/login/index')
})

test.describe('with a promotion on its way', () => {
  test.use({ greeted: false })

  test('nothing opens between the questions of a start', async ({ page, signIn, scenario }) => {
    // The slow reply makes the promotion arrive once the confirmation is already open, which is
    // the moment under test.
    await scenario({ reply: 'slow', paths: '/api/v1/strategies/popups' })
    await signIn()
    const promotion = page.waitForResponse(/strategies\/popups/)
    await page.goto('/')
    await strategy(page, '低风险').getByRole('button', { name: '立即使用' }).tap()
    await expect(confirmation(page)).toBeVisible()
    // The promotion must have arrived in full, or the single dialog counted next would say nothing
    // about whether it waits its turn.
    await (await promotion).finished()
    await expect(page.getByRole('dialog')).toHaveCount(1)
    await confirmation(page).getByRole('button', { name: '关闭' }).tap()
    // The promotion was held back, not dropped: it opens once the confirmation is closed.
    await expect(page.getByRole('dialog', { name: '推荐' })).toContainText('今日不再提示')
  })
})

test.describe('a strategy that the AI has made up', () => {
  test.use({ expectedErrors: [/503/] })

  // The same text goes into the cached strategy and is expected in the stored one, so a start that
  // loses the code fails.
  const CODE = 'strategy("AI Swing", overlay=true)'
  const drafted = {
    name: 'AI 波段',
    source: 'ai_generated',
    symbol: 'BTCUSDT',
    timeframe: '1H',
    leverage: 3,
    estimatedMonthlyReturn: '12.50%',
    estimatedMaxDrawdown: '4%',
    stopLossPct: null,
    pineSource: CODE,
  }

  test.beforeEach(async ({ page, signIn }) => {
    await signIn()
    await page.goto('/')
    // Storage belongs to an origin, so a page of the app has to be open before the entry can be
    // written. The reload that follows lets the app start with it.
    await page.evaluate((strategy) => {
      const cache = { strategies: [strategy], timestamp: Date.now() }
      localStorage.setItem('torvane:ai_recommended_strategies', JSON.stringify(cache))
    }, drafted)
    await page.reload()
  })

  // Answers the questions in the order in which they come and returns the card. As a locator, the
  // card can still be used after the page has changed.
  const start = async (page: Page) => {
    const card = page.getByRole('article', { name: drafted.name })
    await card.getByRole('button', { name: '立即使用' }).tap()
    // It has no risk rating.
    await acceptButton(page).tap()
    await startButton(page).tap()
    // Another strategy runs on this pair with another leverage.
    await question(page, '杠杆冲突提醒').getByRole('button', { name: '继续启动' }).tap()
    return card
  }

  test('starts with its code and a stop-loss', async ({ page }) => {
    const card = await start(page)
    await page.getByRole('button', { name: '返回策略广场' }).tap()
    await expect(page).toHaveURL('/pages/strategy/index')
    const started = (await ownStrategies(page)).find((row) => row.name === drafted.name)
    // The draft has null as its stop-loss, yet the started strategy has 3, so a value is filled in
    // on the way.
    expect(started).toMatchObject({ status: 'active', pine_source: CODE, stop_loss_pct: 3 })
    await page.getByRole('button', { name: '首页' }).tap()
    await expect(card.getByRole('button', { name: '运行中' })).toBeDisabled()
  })

  test('is made once, though its start fails', async ({ page }) => {
    // Just the request to start is answered with a failure. The one that creates the strategy
    // still reaches the service, which is why a draft remains.
    await page.route('**/strategies/*/start', (route) => route.fulfill({ status: 503 }))
    const card = await start(page)
    // It could be closed before that, but its card would still be busy.
    await expect(startButton(page)).not.toHaveAttribute('aria-busy')
    await confirmation(page).getByRole('button', { name: '关闭' }).tap()
    await card.getByRole('button', { name: '草稿' }).tap()
    await expect(page).toHaveURL('/pages/strategy/personal-strategy')
    const made = (await ownStrategies(page)).filter((row) => row.name === drafted.name)
    // Comparing the whole list checks two things at once: a second copy would add an entry, and a
    // strategy that did start would not be a draft.
    expect(made.map((row) => row.status)).toEqual(['draft'])
  })
})
