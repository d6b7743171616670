/*
 * Follows the signals of a strategy from its detail page to the full list, and those of a backtest
 * through groups and pages. Both lists are read by the same locators, which look only into the
 * page that isn't inert. The tests compare the rows with the filters and with the counts above the
 * list. The last one lets the service fail and recover.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const shown = (page: Page) => page.locator('.page:not([inert])')
const rows = (page: Page) => shown(page).getByRole('button', { name: /详情/ })
const filter = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
/**
 * Finds the pair of a description list by its label and gives the value beside it.
 */
const count = (page: Page, label: string) =>
  shown(page).locator('dl > div').filter({ hasText: label }).getByRole('definition')

test('from a running strategy to all its signals: those that differ, and one of them explained', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/strategy/my-strategy-detail?id=7001')
  const latest = shown(page)
    .locator('section')
    .filter({ has: page.getByRole('heading', { name: '信号记录' }) })
  await latest.scrollIntoViewIfNeeded()
  await latest.getByRole('button', { name: '查看全部' }).tap()
  await expect(page).toHaveURL(/signal-records\?id=7001/)
  // Before the numbers arrive a count can read `--`, which this pattern refuses. The plain read on
  // the next line wouldn't wait for them.
  await expect(count(page, '全部信号')).toHaveText(/^[\d,]+$/)
  const differences = Number(await count(page, '有差异').textContent())

  await filter(page, '筛选').tap()
  await filter(page, '异常').tap()
  await expect(rows(page).filter({ hasNotText: '有差异' })).toHaveCount(0)
  await rows(page).last().scrollIntoViewIfNeeded()
  // The filtered list must end up with as many rows as the count above it has promised.
  await expect(rows(page)).toHaveCount(differences)
  // The other filter stays.
  const [side] = /[多空]/.exec(await rows(page).first().innerText())!
  await filter(page, `做${side}`).tap()
  await expect(filter(page, '异常')).toHaveAttribute('aria-pressed', 'true')

  await expect(rows(page).first()).toContainText(/未开仓.*回测 已执行.*策略当时未运行/)
  await rows(page).first().tap()
  const sheet = page.getByRole('dialog', { name: '信号详情' })
  await expect(sheet.getByRole('listitem')).toHaveCount(4)
  await expect(sheet).toContainText('策略当时未运行')
  await page.goBack()
  await expect(sheet).toBeHidden()
  await filter(page, '全部').tap()
  await expect(rows(page).filter({ hasNotText: '有差异' })).not.toHaveCount(0)
})

test('signals of a backtest: a group unfolds, and pages follow while there is room or a scroll', async ({
  page,
  signIn,
}) => {
  await signIn()
  // Three of four signals are skipped, so ten of them leave most of the screen empty.
  await page.goto(
    '/pages/strategy/backtest-signals?id=2025&name=%E8%B6%8B%E5%8A%BF&symbol=BTC/USDT&period=1h',
  )
  await expect(shown(page).getByRole('heading', { name: '趋势' })).toBeVisible()
  // With one executed signal and one folded group of three in every four, ten signals make six
  // rows at most. More than six means that another page came without a scroll.
  await expect.poll(() => rows(page).count()).toBeGreaterThan(6)

  const signals = shown(page).getByRole('listitem')
  await shown(page).getByRole('button', { name: '展开3条' }).first().tap()
  await expect(signals).toHaveCount(3)
  await shown(page).getByRole('button', { name: '收起' }).tap()
  await expect(signals).toHaveCount(0)

  const before = await rows(page).count()
  await rows(page).last().scrollIntoViewIfNeeded()
  await expect.poll(() => rows(page).count()).toBeGreaterThan(before)

  await filter(page, '筛选').tap()
  await filter(page, '回测开仓').tap()
  await expect(rows(page).first()).toContainText('已执行')
  await expect(rows(page).filter({ hasText: '跳过' })).toHaveCount(0)
})

test.describe('while the service fails', () => {
  test.use({ expectedErrors: [/503/] })

  test('the list says so once, and comes with a retry', async ({ page, signIn, scenario }) => {
    await signIn()
    // Only this path fails, so the page itself still opens.
    await scenario({ service: 'failing', paths: '/api/v1/strategies/7001/signal' })
    await page.goto('/pages/strategy/signal-records?id=7001')
    // Two alerts would fail this check, as the locator must match a single element.
    await expect(shown(page).getByRole('alert')).toContainText('加载失败')
    // An unknown count shows as `--`, not as 0, which would claim that there are no signals.
    await expect(count(page, '全部信号')).toHaveText('--')
    await scenario({ service: 'up' })
    await shown(page).getByRole('button', { name: '重试' }).tap()
    await expect(rows(page)).not.toHaveCount(0)
  })
})
