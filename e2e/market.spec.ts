/*
 * Follows a user through the ranking of coins, the search and the news, and checks that prices
 * keep moving. Lists load further rows on scrolling, so several tests scroll to the end first and
 * then look for the closing text. Liveness is tested by reading a price and waiting for another
 * text in the same place. The tests on a shaky network switch the service or the socket off and on
 * through the scenario fixture, and expect the page to recover without a reload.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

/**
 * Pages that are inert are left out, so that a row on a page in the background can't be taken for
 * one in sight.
 */
const shown = (page: Page) => page.locator('.page:not([inert])')
/**
 * The name has to start with the symbol, a space and a slash. With ETH, a coin whose symbol merely
 * begins with these letters doesn't match.
 */
const coin = (page: Page, symbol: string) =>
  shown(page).getByRole('button', { name: new RegExp(`^${symbol} /`) })
const scrollToEnd = (page: Page) =>
  shown(page)
    .locator('.scroll-pane')
    .evaluate((pane) => pane.scrollTo(0, pane.scrollHeight))

test('a coin opens from the ranking, and back leads to the same place', async ({ page }) => {
  await page.goto('/pages/market/index')
  await expect(coin(page, 'BTC')).toBeVisible()
  await scrollToEnd(page)
  await expect(shown(page).getByText('没有更多了')).toBeAttached()
  await coin(page, 'WIF').tap()
  await expect(page).toHaveURL('/pages/market/detail?pair=WIF/USDT')
  await page.goBack()
  // Being attached would not be enough here: the row must be in sight again, which shows that the
  // scroll position came back.
  await expect(coin(page, 'WIF')).toBeInViewport()

  await shown(page).getByRole('tab', { name: '涨幅榜' }).tap()
  // The list had been scrolled to the end, so the first row is in sight only if the new ranking
  // starts at its top.
  await expect(shown(page).locator('.coin-row').first()).toBeInViewport()
  await expect(shown(page).locator('.coin-row .change').first()).toHaveText(/^\+/)
})

test('every coin in sight is live, after a scroll and a change of ranking too', async ({ page }) => {
  /** A price that stays the same for 15 s isn't live: in the sandbox, each one changes every second or two. */
  const moves = async (place: number) => {
    const price = shown(page).locator('.coin-row .price').nth(place)
    const before = await price.textContent()
    await expect(price).not.toHaveText(before!, { timeout: 15_000 })
  }
  await page.goto('/pages/market/index')
  await expect(coin(page, 'BTC')).toBeVisible()
  await scrollToEnd(page)
  await shown(page).getByRole('tab', { name: '涨幅榜' }).tap()
  // A first row with a plus sign shows that the new ranking has arrived. A price read before that
  // could change merely because the rows were exchanged.
  await expect(shown(page).locator('.coin-row .change').first()).toHaveText(/^\+/)
  await moves(5)

  await page.goto('/pages/index/search')
  await expect(coin(page, 'BTC')).toBeVisible()
  // The row is the 27th, far enough down that it has to be scrolled to before its price is
  // watched.
  await shown(page).locator('.coin-row').nth(26).scrollIntoViewIfNeeded()
  await moves(26)
})

test.describe('on a shaky network', () => {
  test.use({ expectedErrors: [/503|WebSocket/] })

  test('further coins come with the next scroll', async ({ page, scenario }) => {
    await page.goto('/pages/market/index')
    await expect(coin(page, 'BTC')).toBeVisible()
    // Just the list of coins fails, and only after the first rows have come, so the error belongs
    // to the further ones.
    await scenario({ service: 'failing', paths: '/api/v1/coins' })
    await scrollToEnd(page)
    await expect(shown(page).getByRole('button', { name: '加载失败，点击重试' })).toBeVisible()
    await scenario({ service: 'up' })
    // The wheel acts on what lies under the pointer, so the pointer has to be over the list first.
    // The small turn upwards is a new scroll, and it is what brings the rest without a tap on the
    // retry.
    await page.mouse.move(200, 500)
    await page.mouse.wheel(0, -40)
    await expect(shown(page).getByText('没有更多了')).toBeAttached()
  })

  test('prices move on when the connection is back', async ({ page, scenario }) => {
    await page.goto('/pages/market/index')
    const price = coin(page, 'BTC').locator('.price')
    const moves = async () => {
      const before = await price.textContent()
      await expect(price).not.toHaveText(before!, { timeout: 15_000 })
    }
    await moves()
    await scenario({ socket: 'cut' })
    await scenario({ socket: 'on' })
    // The first one may already have been on its way.
    await moves()
    await moves()
  })
})

test('a coin is found by a part of its name', async ({ page }) => {
  await page.goto('/')
  await shown(page).getByRole('button', { name: '搜索' }).tap()
  const field = shown(page).getByRole('textbox', { name: 'BTC/USDT' })
  await expect(field).toBeFocused()
  await field.fill('doge')
  await expect(shown(page).locator('.coin-row')).toHaveCount(1)
  await field.fill('nothing like it')
  await expect(shown(page).getByText('没有找到相关结果')).toBeVisible()
  await shown(page).getByRole('button', { name: '清除' }).tap()
  // The coin was not in the list for the last search, so finding it shows that clearing the field
  // brought the others back.
  await coin(page, 'ETH').tap()
  await expect(page).toHaveURL('/pages/market/detail?pair=ETH/USDT')
})

test('an article is read while the AI reads it too', async ({ page }) => {
  await page.goto('/pages/market-news/index')
  await expect(shown(page).getByRole('definition').first()).toHaveText(/ - \d+$/)
  await shown(page).getByRole('tab', { name: '政策观察' }).tap()
  const article = shown(page).getByRole('button', { name: '多地拟统一加密资产托管披露标准' })
  await expect(shown(page).locator('.news-row')).not.toHaveCount(10)
  await article.tap()

  const reading = shown(page).locator('.ai-reading')
  await expect(reading).toContainText('分析中')
  const text = shown(page).getByText('过渡期预计为一年')
  await text.scrollIntoViewIfNeeded()
  // The place of the text is taken while the reading is still in progress, to be compared once the
  // result has come.
  const place = await text.boundingBox()
  await expect(reading).toContainText('看涨', { timeout: 15_000 })
  await expect(reading).toContainText('+35')
  // With -1 digits, the two heights may differ by less than 5 px. The result must not push away
  // the text that the user is reading.
  expect((await text.boundingBox())!.y).toBeCloseTo(place!.y, -1)

  await shown(page).getByRole('button', { name: '图片' }).tap()
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.goBack()
  await shown(page).getByRole('button', { name: '去使用策略' }).tap()
  await expect(page).toHaveURL('/pages/strategy/index')
})
