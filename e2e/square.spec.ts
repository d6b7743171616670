/*
 * Drives the strategy square as a user would: narrowing and ordering the list, recovering from a
 * failed search, and opening a strategy that needs a code. Each test cuts the socket and then goes
 * through openSquare, which returns only once a card is visible, so what is read next comes from a
 * loaded list. The locators are evaluated anew at each use, which is why the same ones serve
 * before and after a filter.
 */
import type { Page } from '@playwright/test'
import { SAMPLE_CODE } from '../sandbox/strategies/marketplace.ts'
import { expect, test } from './fixtures'

// An incoming message would cover the filters for a while.
test.use({ expectedErrors: [/WebSocket|503/] })

const cards = (page: Page) => page.getByRole('article')
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const count = (page: Page) => page.getByText(/^共 \d+ 个策略$/)

async function openSquare(page: Page) {
  await page.goto('/pages/strategy/index')
  await page.getByRole('tab', { name: '广场' }).tap()
  await expect(cards(page).first()).toBeVisible()
}

test('a strategy is found by a word, a category and an order', async ({ page, scenario }) => {
  await scenario({ socket: 'cut' })
  await openSquare(page)
  // The unfiltered total is the reference: it has to change with the word, and come back exactly
  // once both filters are cleared.
  const all = await count(page).innerText()

  await page.getByPlaceholder('搜索策略').pressSequentially('BTC')
  await expect(count(page)).not.toHaveText(all)
  await expect(cards(page).filter({ hasNotText: 'BTC' })).toHaveCount(0)

  await button(page, '查看全部').tap()
  const drawer = page.getByRole('dialog', { name: '策略分类' })
  await drawer.getByRole('button', { name: '资金与情绪' }).tap()
  await drawer.getByRole('region', { name: '二级分类' }).getByRole('button', { name: '全部' }).tap()
  await expect(drawer).toBeHidden()
  await expect(button(page, '资金与情绪')).toHaveAttribute('aria-pressed', 'true')

  await button(page, '清除').tap()
  await button(page, '全部').tap()
  await expect(count(page)).toHaveText(all)
  // parseFloat stops at the first character that can't belong to a number, so "63.5%" counts as
  // 63.5.
  const rates = () =>
    cards(page)
      .locator('dl > div', { hasText: /^胜率/ })
      .locator('dd')
      .evaluateAll((figures) => figures.map((it) => parseFloat(it.textContent ?? '')))
  // With -1 the comparison is reversed: for 60 and 70 it gives (60 - 70) * -1 = 10, so 70 comes
  // first. The first tap thus orders downwards, the second upwards. toPass repeats the reading
  // while the cards still stand in their former order.
  for (const turn of [-1, 1]) {
    await page.getByRole('button', { name: /^胜率/ }).tap()
    await expect(async () => {
      const shown = await rates()
      expect(shown.length).toBeGreaterThan(10)
      expect(shown).toEqual([...shown].sort((a, b) => (a - b) * turn))
    }).toPass()
  }
  // Equal tops mean two cards side by side, and a positive difference means that the second stands
  // below the first.
  const topOf = async (place: number) => (await cards(page).nth(place).boundingBox())!.y
  await expect.poll(async () => (await topOf(1)) - (await topOf(0))).toBe(0)
  await button(page, '紧凑视图').tap()
  await expect.poll(async () => (await topOf(1)) - (await topOf(0))).toBeGreaterThan(0)
})

test('a search that fails says so, and goes on from the same word', async ({ page, scenario }) => {
  await scenario({ socket: 'cut' })
  await openSquare(page)
  // Set only after the square has loaded, so that the failure meets the search and not the first
  // list.
  await scenario({ service: 'failing', paths: '/api/v1/strategies/library' })
  await page.getByPlaceholder('搜索策略').fill('ETH/USDT')
  await expect(page.getByText('加载失败')).toBeVisible()
  await expect(cards(page)).toHaveCount(0)
  await scenario({ service: 'up' })
  await button(page, '重试').tap()
  await expect(cards(page).first()).toContainText('ETH/USDT')

  await page.getByPlaceholder('搜索策略').fill('nothing is called so')
  await expect(page.getByText('暂无策略')).toBeVisible()
})

test("another user's strategy opens with his code, asked for once", async ({ page, signIn, scenario }) => {
  await signIn()
  await scenario({ socket: 'cut' })
  await openSquare(page)
  await button(page, '用户分享').tap()
  const use = cards(page).filter({ hasText: '北极星内测' }).getByRole('button', { name: '立即使用' })
  await use.tap()

  const popup = page.getByRole('dialog', { name: '输入订阅码' })
  const code = popup.getByRole('textbox')
  await code.fill('wrong123')
  await popup.getByRole('button', { name: '确定' }).tap()
  await expect(popup.getByRole('alert')).toContainText('无效')
  await expect(code).toHaveValue('wrong123')

  // Spaces around the code must not matter, and Enter has to work like the button.
  await code.fill(`  ${SAMPLE_CODE} `)
  await code.press('Enter')
  await expect(page).toHaveURL(/strategy\/detail\?id=\d+/)
  await page.goBack()
  // The address of the earlier visit fits the next URL check too, so the detail page must be gone
  // before the second tap.
  await expect(page.getByRole('heading', { name: '详情', exact: true })).toBeHidden()
  await use.tap()
  await expect(page).toHaveURL(/strategy\/detail\?id=\d+/)

  // Nor after the app was closed.
  await openSquare(page)
  await button(page, '用户分享').tap()
  await use.tap()
  await expect(page).toHaveURL(/strategy\/detail\?id=\d+/)
})
