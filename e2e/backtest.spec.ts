/*
 * Drives the backtest pages of the app in a browser: setting up a run, watching it, its history
 * and the comparison of two runs. Tests that need to see an unfinished run hold the service at
 * 'running' through the scenario fixture, assert the waiting state and then switch to 'done',
 * after which the open page has to catch up by itself. The locator helpers are evaluated anew at
 * every use, so the same call follows the user from page to page. Other tests cover lost answers,
 * failed runs, kept settings and a dropped connection.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'

/** One of the user's own strategies. */
const STRATEGY = 7001

/**
 * Pages under the current one can stay in the document, marked inert. Without this filter a
 * locator could match the same button on two pages, and Playwright's strict mode would fail the
 * tap.
 */
const top = (page: Page) => page.locator('.page:not([inert])')
const button = (page: Page, name: string | RegExp) => top(page).getByRole('button', { name })
const result = (page: Page) => top(page).locator('.return-card')
const runs = (page: Page) => top(page).locator('.run-card')
const candles = (page: Page) => top(page).getByRole('textbox', { name: '回测K线数量' })
const openHistory = (page: Page) => page.goto(`/pages/strategy/backtest-history?strategyId=${STRATEGY}`)

test('a backtest is started in two taps, watched until it is done, and compared with another', async ({
  page,
  signIn,
  scenario,
}) => {
  await scenario({ backtest: 'running' })
  await signIn()
  await openHistory(page)
  await expect(top(page)).toContainText('该策略还没有回测记录')
  await button(page, '策略回测').tap()
  await expect(candles(page)).toHaveValue('500')

  // In the meantime, another one starts elsewhere.
  await onOtherPhone(page, 'POST', `v1/strategies/${STRATEGY}/backtest`, { kline_count: 1000 })
  await button(page, '开始回测').tap()
  await expect(result(page)).toContainText(/总收益率\s*--/)
  await expect(result(page)).toContainText(/回测(排队中|运行中)/)
  await scenario({ backtest: 'done' })
  // No reload comes between the switch to 'done' and this check, so the page has to ask for the
  // state on its own within 15 seconds.
  await expect(result(page).locator('.chart')).toBeVisible({ timeout: 15_000 })
  const total = await result(page).locator('.big-figure strong').innerText()
  expect(total).toMatch(/^[+-]\d+\.\d\d%$/)

  await top(page).getByRole('tab', { name: '交易明细' }).tap()
  const trades = top(page).locator('.trade-row')
  await trades.first().getByRole('button').tap()
  await expect(trades.first()).toContainText('开仓价格')
  // The trades add up to the profit.
  const amounts = await trades.locator('strong').allInnerTexts()
  // Number('+1,234.50') would be NaN, so the comma goes first: '+1234.50' adds 1234.5 to the sum.
  const sum = amounts.reduce((all, text) => all + Number(text.replace(',', '')), 0)
  // Rounding to two decimals removes floating-point noise, as 0.1 + 0.2 becomes '0.30'. The sign
  // is left out of this comparison.
  await expect(result(page)).toContainText(Math.abs(sum).toFixed(2))

  await page.goBack()
  // One run was started here and one by onOtherPhone; the history has both, with this page's own
  // run first.
  await expect(runs(page)).toHaveCount(2)
  await expect(runs(page).first()).toContainText(total)
  await expect(runs(page).last()).toContainText(/总收益率（未计手续费）\s*[+-]\d/)

  await button(page, '对比').first().tap()
  await button(page, '与所选对比').tap()
  const comparison = page.getByRole('dialog', { name: '回测对比' })
  await expect(comparison.getByRole('row', { name: '总收益率（未计手续费）' })).toContainText(total)
  // The run picked first gives the first column: 500 candles from this page, then 1000 from the
  // other phone.
  await expect(comparison.getByRole('row', { name: '回测K线数量' })).toHaveText(/500\s*1000/)
  await expect(comparison.locator('.chart')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(comparison).toBeHidden()
  await button(page, '查看详情').first().tap()
  await expect(result(page)).toContainText(total)
})

test('a strategy is tested from its card, and the history follows the run', async ({
  page,
  signIn,
  scenario,
}) => {
  await scenario({ backtest: 'running' })
  await signIn()
  await page.goto('/pages/strategy/personal-strategy')
  await page.getByRole('article', { name: '逆势反转' }).getByRole('button', { name: '更多操作' }).tap()
  await page.getByRole('button', { name: '运行回测' }).tap()
  await expect(result(page)).toContainText(/回测(排队中|运行中)/)
  await button(page, '历史回测').tap()
  await expect(runs(page)).toContainText(/排队中|回测中/)
  await scenario({ backtest: 'done' })
  await expect(runs(page)).toContainText(/总收益率（未计手续费）\s*[+-]\d/, { timeout: 12_000 })
})

test('a reload in the middle of a start leads to the run that has come of it', async ({ page, signIn }) => {
  await signIn()
  await page.goto(`/pages/strategy/backtest?strategyId=${STRATEGY}`)
  await candles(page).fill('700')
  // Resolves once the service has handled the start, while the page is still waiting for the
  // answer.
  const taken = new Promise<void>((resolve) => {
    void page.route('**/backtest', async (route) => {
      if (route.request().method() !== 'POST') return route.continue()
      // The answer never comes.
      await route.fetch()
      resolve()
    })
  })
  await button(page, '开始回测').tap()
  // A reload before this point could cancel the request on its way, and there would be no run to
  // be led to.
  await taken
  await page.reload()
  // The route outlives the reload, so a POST sent by this tap would go unanswered as well.
  await button(page, '开始回测').tap()
  await expect(result(page)).toBeVisible()
  await button(page, '历史回测').tap()
  await expect(runs(page)).toHaveCount(1)
})

test('a failed run says why, and leads back to its settings', async ({ page, signIn }) => {
  await signIn()
  await page.goto(`/pages/strategy/backtest?strategyId=${STRATEGY}`)
  await candles(page).fill('20')
  await button(page, '开始回测').tap()
  await expect(result(page)).toContainText('K线数量不足', { timeout: 15_000 })
  await expect(result(page)).not.toContainText('0.00')
  await button(page, '修改设置').tap()
  await expect(candles(page)).toHaveValue('20')
})

test('a wrong setting is named where it is folded away, and a reload loses nothing', async ({
  page,
  signIn,
  scenario,
}) => {
  await scenario({ backtest: 'running' })
  await signIn()
  await page.goto(`/pages/strategy/backtest?strategyId=${STRATEGY}`)
  const stopLoss = top(page).getByRole('textbox', { name: '止损ROE' })
  await candles(page).fill('600')
  await button(page, /^止盈止损设置/).tap()
  await stopLoss.fill('')
  // Folded again with the empty field inside, so the start below has to unfold the section before
  // it can focus the field.
  await button(page, /^止盈止损设置/).tap()
  await button(page, '开始回测').tap()
  await expect(stopLoss).toBeFocused()

  await page.reload()
  await expect(candles(page)).toHaveValue('600')
  await button(page, /^止盈止损设置/).tap()
  // Even the invalid empty value comes back; a default in its place would hide what the user left.
  await expect(stopLoss).toHaveValue('')
  await stopLoss.fill('2')
  await button(page, '开始回测').tap()
  await expect(result(page)).toContainText(/回测(排队中|运行中)/)
})

test('settings from an earlier visit say so before they are tested, and can be discarded', async ({
  page,
  signIn,
}) => {
  await signIn()
  const setup = `/pages/strategy/backtest?strategyId=${STRATEGY}`
  await page.goto(setup)
  const basics = button(page, /^基础设置/)
  await basics.tap()
  await top(page).getByRole('textbox', { name: '杠杆' }).fill('20')
  await page.goto(setup)
  await expect(top(page)).toContainText('已恢复上次未保存的内容')
  await expect(basics).toContainText('20x')
  await button(page, '放弃').tap()
  await expect(basics).toContainText('5x')
  // The wait has to begin before the tap, or the request could be gone before anyone listens. It
  // is awaited further down, since awaiting it here would block the tap that triggers it.
  const sent = page.waitForRequest(
    (request) => request.method() === 'POST' && request.url().endsWith('/backtest'),
  )
  await button(page, '开始回测').tap()
  expect((await sent).postDataJSON()).toMatchObject({ leverage: 5 })
})

test.describe('without a connection', () => {
  test.use({ expectedErrors: [/Failed to load resource/] })

  test('the page of a run keeps what it shows, says so once, and goes on when the line is back', async ({
    page,
    context,
    signIn,
    scenario,
  }) => {
    await scenario({ backtest: 'running' })
    await signIn()
    await page.goto(`/pages/strategy/backtest?strategyId=${STRATEGY}`)
    await button(page, '开始回测').tap()
    await expect(result(page)).toContainText(/回测(排队中|运行中)/)
    await context.setOffline(true)
    await expect(page.getByRole('alert')).toContainText('刷新失败', { timeout: 10_000 })
    await expect(result(page)).toContainText(/回测(排队中|运行中)/)
    // The run ends while the page is cut off, so the page has to fetch the outcome after the
    // connection returns.
    await scenario({ backtest: 'done' })
    await context.setOffline(false)
    await expect(result(page).locator('.chart')).toBeVisible({ timeout: 15_000 })

    await page.reload()
    await expect(result(page).locator('.chart')).toBeVisible()
    await page.getByRole('button', { name: '返回' }).tap()
    await expect(runs(page)).toHaveCount(1)
  })
})
