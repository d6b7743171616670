/*
 * Checks the detail page of a strategy: that its figures belong to the window marked as chosen,
 * that amounts agree with the history of positions, and that posters and the closing of positions
 * work. Requests are held back, aborted or answered differently to produce situations that seldom
 * arise by themselves. Each test signs in first and then opens the page, with route handlers
 * placed before the tap whose request they should catch.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

/** It has run for weeks. */
const OLD = 7001
/** A martingale with an open position. */
const HOLDING = 7007

const shown = (page: Page) => page.locator('.page:not([inert])')
const choice = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
const isChosen = (page: Page, name: string) =>
  expect(choice(page, name)).toHaveAttribute('aria-pressed', 'true')

const openStrategy = (page: Page) => page.goto(`/pages/strategy/my-strategy-detail?id=${OLD}`)

test('of two windows that are chosen in a hurry, the last one shows', async ({ page, signIn }) => {
  await signIn()
  const held: (() => void)[] = []
  await page.route('**/performance?window=30d', async (route) => {
    // The request waits here until the test calls the stored resolve function, which lets the
    // answer for 30 days arrive after the one for 90.
    await new Promise<void>((resolve) => held.push(resolve))
    await route.continue()
  })
  await openStrategy(page)
  await expect(shown(page).getByText(/^近7天 · /)).toBeVisible()

  await choice(page, '近30天').tap()
  // Without this wait the second tap could come before the first request was caught, and held[0]
  // would be undefined.
  await expect.poll(() => held.length).toBe(1)
  await choice(page, '近90天').tap()
  await expect(shown(page).getByText(/^近90天 · /)).toBeVisible()
  const late = page.waitForResponse(/window=30d/)
  held[0]!()
  // The late answer has to be complete before the next check, which would otherwise pass simply
  // because nothing had arrived yet.
  await (await late).finished()
  await expect(shown(page).getByText(/^近90天 · /)).toBeVisible()
  await isChosen(page, '近90天')
})

test.describe('on a bad connection', () => {
  test.use({ expectedErrors: [/performance\?window=all/] })

  test('figures stay under their own window when another one fails', async ({ page, signIn }) => {
    await signIn()
    await openStrategy(page)
    await expect(shown(page).getByText(/^近7天 · /)).toBeVisible()
    await page.route('**/performance?window=all', (route) => route.abort())
    await choice(page, '累计').tap()
    await expect(page.getByText('刷新失败，当前显示上次结果')).toBeVisible()
    await expect(shown(page).getByText(/^近7天 · /)).toBeVisible()
    await isChosen(page, '近7天')
  })
})

test('a trade has brought the same on every page, and a report without fees says so', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await page.goto('/pages/mine/positions?tab=history')
  const position = shown(page).getByRole('article').filter({ hasText: '趋势突破 · 稳健版' }).first()
  await expect(position.locator('strong')).toHaveText([/^[+-]\d+\.\d{4}$/, /%$/])
  const [pnl = '', rate = ''] = await position.locator('strong').allTextContents()
  await openStrategy(page)
  // Cuts two of the four decimals off without rounding: +12.3456 is looked for as +12.34 USDT.
  const trade = shown(page)
    .getByRole('listitem')
    .filter({ hasText: `${pnl.slice(0, -2)} USDT` })
  await expect(trade.first()).toContainText(rate)
  await expect(shown(page).getByText('未计手续费')).toHaveCount(0)

  await scenario({ fees: 'missing' })
  await choice(page, '刷新').tap()
  await expect(shown(page).getByText('已实现盈亏 · 未计手续费 (USDT)')).toBeVisible()
  // The locator searches anew each time, so it shows that the former amount has gone after the
  // refresh.
  await expect(trade).toHaveCount(0)
  await expect(shown(page).getByRole('listitem').filter({ hasText: '盈利' }).first()).toContainText(
    /\+\d+\.\d\d USDT\s*未计手续费/,
  )
})

test('a poster is chosen and saved', async ({ page, signIn }) => {
  await signIn()
  await openStrategy(page)
  await expect(shown(page).getByText(/^近7天 · /)).toBeVisible()
  await choice(page, '策略分享').tap()

  const popup = page.getByRole('dialog', { name: '策略分享' })
  const posters = popup.getByRole('img')
  await expect(posters.first()).toBeVisible()
  const save = async () => {
    const download = page.waitForEvent('download')
    await popup.getByRole('button', { name: '保存' }).tap()
    // The bytes are kept because a PNG header holds the width at byte 16 and the height at byte
    // 20, after 8 bytes of signature and 8 of chunk length and type.
    return readFile(await (await download).path())
  }
  const first = await save()
  await expect(page.getByText('海报已下载')).toBeVisible()
  // A PNG file begins with its size.
  expect([first.readUInt32BE(16), first.readUInt32BE(20)]).toEqual([1080, 1440])

  await popup.getByRole('button', { name: '下一张海报' }).tap()
  await expect(popup.getByRole('navigation')).toHaveAttribute('aria-label', '2 / 6')
  // Different bytes show that the poster now on display was saved, not the first one again.
  expect((await save()).equals(first)).toBe(false)
})

test('positions leave the page once they are closed', async ({ page, signIn }) => {
  await signIn()
  await page.goto(`/pages/strategy/my-strategy-detail?id=${HOLDING}`)
  const held = shown(page).getByRole('heading', { name: '当前持仓' })
  await expect(held).toBeVisible()
  await expect(shown(page).getByText('数量 (ETH)')).toBeVisible()
  await expect(shown(page).getByText(/^本期：持仓1笔/)).toBeVisible()
  await choice(page, '全部平仓').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '确认平仓' }).tap()
  // Nothing reloads the page here, so it has to take the closed position away by itself.
  await expect(held).toBeHidden()
  await expect(shown(page).getByText(/^本期：持仓0笔/)).toBeVisible()
  await expect(choice(page, '启动')).toBeVisible()
})
