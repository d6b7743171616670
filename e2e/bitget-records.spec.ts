/*
 * Browser tests of an instance's trade records and of its log. The records are opened by address,
 * with the instance in the query and, if wanted, the tab. Scenarios make the service fail or
 * answer with empty lists, so that three cases stay apart on screen: records, no records, and
 * records that could not be loaded.
 */
import { expect, test } from './fixtures'

const PAGE = '/pages/strategy/bitget-instance-records?instance_id=bgi-1001'

test('all that an instance has traded is there, fill by fill and lot by lot', async ({ page, signIn }) => {
  await signIn('bitget')
  await page.goto(PAGE)
  const fills = page.getByRole('article')
  // The first page holds 20 fills, and the second brings the list to 40. An exact count also shows
  // that nothing is loaded ahead of the scroll.
  await expect(fills).toHaveCount(20)
  await expect(
    fills.filter({ hasText: /平[多空]\s*BTC\/USDT\s*(买入|卖出) · 20\d\d-/ }).first(),
  ).toContainText(/[+-]\d/)
  // Reaching the end of the list loads the next page.
  await fills.last().scrollIntoViewIfNeeded()
  await expect(fills).toHaveCount(40)

  await page.getByRole('tab', { name: '开平仓记录' }).tap()
  const closed = page.getByRole('article').filter({ hasText: '已平仓' }).first()
  await expect(closed).toContainText(/平仓时间 20\d\d-/)
  // The opening time is hidden until the card is unfolded, so this check gives the later one its
  // meaning.
  await expect(closed.getByText('开仓时间')).toBeHidden()
  await closed.getByText('展开').tap()
  await expect(closed.getByText('开仓时间')).toBeVisible()
})

test.describe(() => {
  test.use({ expectedErrors: [/503/] })

  test('records that cannot be loaded are not said to be missing', async ({ page, signIn, scenario }) => {
    await signIn('bitget')
    // Only the lots are made to fail, and the address below opens their tab directly.
    await scenario({ service: 'failing', paths: '/api/bg/v1/instances/bgi-1001/lots' })
    await page.goto(`${PAGE}&tab=lots`)
    const retry = page.getByRole('button', { name: '重试' })
    await expect(retry).toBeVisible()
    await expect(page.getByText('暂无开平仓记录')).toHaveCount(0)
    // The empty paths value lifts the limit to the lots set above.
    await scenario({ service: 'up', paths: '' })
    await retry.tap()
    await expect(page.getByRole('article').filter({ hasText: '已平仓' }).first()).toBeVisible()
  })
})

test('an instance that has not traded yet says so', async ({ page, signIn }) => {
  await signIn('bitget')
  // Turns bgi-1001 into bgi-1004 and leaves the rest of the address as it is.
  await page.goto(PAGE.replace('1001', '1004'))
  await expect(page.getByText('暂无成交')).toBeVisible()
})

test('the log of an instance tells what became of its signals, day by day', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn('bitget')
  await page.goto('/pages/strategy/my-strategy-detail-bg?instance_id=bgi-1001')
  await page.getByRole('button', { name: '日志' }).tap()
  const sheet = page.getByRole('dialog', { name: '运行日志' })
  await expect(sheet.getByText(/^运行状态：正常 · \d+ 秒前上报$/)).toBeVisible()
  await sheet.getByRole('button', { name: '昨日' }).tap()
  const lines = sheet.getByRole('listitem')
  // The s flag lets the dot match line breaks, so a signal and its outcome are found together even
  // if they stand on separate lines of one entry.
  await expect(
    lines.filter({ hasText: /信号：做[多空] · 开仓.*已开仓，请核对成交明细/s }).first(),
  ).toBeVisible()

  // For other days the service is asked again, and a failed answer isn't an empty log.
  await scenario({ lists: 'empty', paths: '/api/bg/v1/audit-logs' })
  // The lists were made empty after yesterday's log had loaded, so the message can appear only if
  // this tap asks the service again.
  await sheet.getByRole('button', { name: '今日' }).tap()
  await expect(sheet.getByText('该时间段暂无日志')).toBeVisible()
})
