/*
 * Opens a strategy's log in a browser and checks how it reads, what stays when loading fails, what
 * the orders tab tells, and that scrolling reaches the end. The scenario fixture changes how the
 * service answers, and the page is then watched for the result. Locators search the page anew at
 * each use, so one taken from the first sheet still works after that sheet was closed and opened
 * again.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

async function openLog(page: Page) {
  const card = page.getByRole('article', { name: '趋势突破 · 稳健版' })
  await card.getByRole('button', { name: '日志' }).tap()
  return page.getByRole('dialog', { name: '策略日志' })
}

test.describe(() => {
  test.use({ expectedErrors: [/503/] })

  test('the log reads like sentences, and stays when it cannot be loaded anew', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    await page.goto('/pages/strategy/personal-strategy')
    const sheet = await openLog(page)
    const closed = sheet
      .getByRole('listitem')
      .filter({ hasText: /平仓 [多空]单 BTC\/USDT 订单号 \d+, 盈亏 [+-]?\d+\.\d\d USDT, 原因 \S+平仓/ })
    await expect(closed.first()).toBeVisible()
    // Raw field names and codes in capitals, such as CLOSE_LONG, would match here. The check for a
    // visible line comes first, since an empty sheet would also have a count of zero.
    await expect(sheet.getByText(/orderId|pnl=|cmt_|[A-Z]_[A-Z]/)).toHaveCount(0)

    // The service fails only after one good load, so the reopened sheet has earlier lines to keep
    // beside its alert.
    await scenario({ service: 'failing', paths: '/api/v1/strategies/7001/logs' })
    await sheet.getByRole('button', { name: '关闭' }).tap()
    await openLog(page)
    await expect(sheet.getByRole('alert')).toContainText('日志加载失败')
    await expect(closed.first()).toBeVisible()
    // A longer period isn't known.
    await sheet.getByRole('button', { name: '近1个月' }).tap()
    // With nothing loaded before for this period, the list must be empty rather than show the
    // shorter period's lines as if they were the answer.
    await expect(closed).toHaveCount(0)
    await scenario({ service: 'up', paths: '' })
    await sheet.getByRole('button', { name: '重试' }).tap()
    await expect(closed.first()).toBeVisible()
    await expect(sheet.getByRole('alert')).toHaveCount(0)
  })
})

test('the orders of a strategy tell what they brought, and why one was refused', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/strategy/personal-strategy')
  const sheet = await openLog(page)
  await sheet.getByRole('tab', { name: '交易订单' }).tap()
  const orders = sheet.getByRole('article')
  await expect(
    orders.filter({ hasText: /平[多空]\s*BTC\/USDT\s*[+-]\d+\.\d{4} USDT\s*未计手续费/ }).first(),
  ).toBeVisible()
  await expect(orders.filter({ hasText: '失败' }).first()).toContainText('可用保证金不足')
})

test('a pause that is answered late appears in the open log', async ({ page, signIn, scenario }) => {
  await signIn()
  await page.goto('/pages/strategy/my-strategy-detail?id=7001')
  // Set before the tap, so that the log opens while the pause is still unanswered.
  await scenario({ reply: 'slow', paths: '/api/v1/strategies/7001/pause' })
  await page.getByRole('button', { name: '暂停' }).tap()
  await page.getByRole('button', { name: '日志' }).tap()
  const lines = page.getByRole('dialog', { name: '策略日志' }).getByRole('listitem')
  await expect(lines.first()).toBeVisible()
  // The first line is looked up again until it has this text, so a line that arrives later at the
  // top fulfils it.
  await expect(lines.first()).toContainText('策略已暂停')
})

test('the log of a busy strategy goes on to the end of its days', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/strategy/personal-strategy')
  const sheet = await openLog(page)
  const lines = sheet.getByRole('listitem')
  await expect(lines).toHaveCount(20)
  // Each scroll to the last line may bring more lines and move the end away, so the step repeats.
  // The short timeout keeps one round from waiting long for an end that isn't there yet.
  await expect(async () => {
    await lines.last().scrollIntoViewIfNeeded()
    await expect(sheet.getByText('没有更多了')).toBeVisible({ timeout: 500 })
  }).toPass()
  expect(await lines.count()).toBeGreaterThan(20)
  const texts = await lines.allInnerTexts()
  // A set drops equal texts: 45 lines with one repeated would give 44. So no line may come twice
  // where one page of the log meets the next.
  expect(new Set(texts).size).toBe(texts.length)
})
