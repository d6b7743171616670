import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const TAB = '/pages/strategy/personal-strategy'
const detail = (id: string) => `/pages/strategy/my-strategy-detail-bg?instance_id=${id}`

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const part = (page: Page, name: string) => page.getByRole('region', { name })
const answer = (page: Page, name: string) => page.getByRole('alertdialog').getByRole('button', { name }).tap()

/** A call of the signed-in user from another phone. */
async function elsewhere(page: Page, path: string) {
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('torvane:token') ?? ''))
  const reply = await page.request.post(`/api/bg/v1/instances/${path}`, {
    headers: { Authorization: `Bearer ${token}` },
    data: {},
  })
  expect(reply.ok()).toBe(true)
}

test('what a strategy holds is closed, and everything is paused', async ({ page, signIn }) => {
  await signIn('bitget')
  await page.goto(TAB)
  const cards = page.getByRole('article')
  // Until the app knows where the user trades, the other exchange's strategies may show there.
  await expect(cards.first()).toContainText('已启用')
  const name = await cards.first().getByRole('heading').innerText()
  await cards.first().getByRole('button', { name: '详情' }).tap()

  const held = part(page, '当前持仓')
  await expect(held.getByRole('article')).toHaveCount(1)
  const lot = part(page, '开平仓记录').getByRole('article').first()
  await expect(lot).toContainText('持仓中')

  await held.getByRole('button', { name: '一键平仓' }).tap()
  await answer(page, '一键平仓')
  await expect(held).toContainText('等待执行')
  // Users who want to get rid of it for good don't wait for the exchange.
  await button(page, '暂停').tap()
  await expect(button(page, '恢复')).toBeVisible()
  await expect(held).toContainText('暂无持仓', { timeout: 20_000 })
  await expect(held.getByRole('button', { name: '一键平仓' })).toBeHidden()
  await expect(lot).toContainText('已平仓')

  await page.goBack()
  await expect(page.getByRole('article', { name, exact: true }).first()).toContainText('已暂停')
  for (;;) {
    const running = cards.filter({ has: button(page, '暂停') })
    const left = await running.count()
    if (left === 0) break
    await running.first().getByRole('button', { name: '暂停' }).tap()
    await expect(running).toHaveCount(left - 1)
  }
  await expect(page.locator('.mine-header .now span').first()).toHaveText(/0$/)
})

test('a strategy that the service has paused does not stay enabled on its page', async ({ page, signIn }) => {
  await page.clock.install()
  await signIn('bitget')
  await page.goto(detail('bgi-1001'))
  await expect(button(page, '暂停')).toBeVisible()
  await elsewhere(page, 'bgi-1001/pause')
  await page.clock.runFor(31_000)
  await expect(button(page, '恢复')).toBeVisible()
})

test.describe('without an answer', () => {
  test.use({ expectedErrors: [/ERR_FAILED/] })

  test('a pause that has got through all the same is told as done', async ({ page, signIn }) => {
    await signIn('bitget')
    await page.goto(detail('bgi-1001'))
    await page.route('**/pause', async (route) => {
      await route.fetch()
      await route.abort()
    })
    await button(page, '暂停').tap()
    await expect(page.getByRole('status').filter({ hasText: '已暂停' })).toBeVisible()
    await expect(button(page, '恢复')).toBeVisible()
  })
})

test('strategies are found by status and name, and one that is paused under a filter stays at hand', async ({
  page,
  signIn,
}) => {
  await signIn('bitget')
  await page.goto(TAB)
  const cards = page.getByRole('article')
  await button(page, '全部').tap()
  await page.getByRole('dialog').getByRole('button', { name: '已启用' }).tap()
  await expect(cards).toHaveCount(3)
  await cards.first().getByRole('button', { name: '暂停' }).tap()
  await expect(cards.first()).toContainText('已暂停')
  await expect(cards).toHaveCount(3)

  await page.getByRole('textbox', { name: '搜索策略名称' }).fill('没有')
  await expect(page.getByText('没有匹配“没有”的策略')).toBeVisible()
  await button(page, '显示全部策略').tap()
  await expect(cards).toHaveCount(6)

  // Its earnings of today are on its own account's page.
  await cards.first().getByRole('button', { name: '今日盈亏' }).tap()
  await expect(page).toHaveURL(/bitget-positions\?tab=history&date=today&cid=61$/)
})
