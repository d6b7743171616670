/*
 * Reads a Bitget strategy from its card in the plaza down to its signals, and launches it from
 * there. Several tests take the name and result from the first card that can be started and then
 * demand the same values on the detail page, so they don't depend on which strategy comes first.
 * Delayed and failing detail requests show what the page can tell from the card alone, and what it
 * keeps when a refresh fails.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { createWithoutStart } from './start'
import { moveFingers } from './touch'

const PLAZA = '/pages/strategy/index'
const DETAIL = '/pages/strategy/detail-bg?bg_strategy_id='

const shown = (page: Page) => page.locator('.page:not([inert])')
/**
 * exact keeps '策略' from matching '启动策略' as well.
 */
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
const tab = (page: Page, name: string) => shown(page).getByRole('tab', { name })
const part = (page: Page, name: string) => shown(page).getByRole('region', { name, exact: true })
const result = (page: Page) => shown(page).locator('.big-figure')

/** The name and result of the first strategy in the plaza that can be started. */
async function findFirst(page: Page) {
  await page.goto(PLAZA)
  const card = shown(page)
    .getByRole('article')
    .filter({ has: page.getByRole('button', { name: '启动策略' }) })
    .first()
  const name = (await card.getAttribute('aria-label'))!
  const earned = await card.getByText(/^[+-]\d+\.\d\d%$/).innerText()
  return { name, earned }
}

const openCard = (page: Page, name: string) =>
  shown(page)
    .getByRole('article', { name, exact: true })
    .first()
    .getByRole('heading')
    .getByRole('button')
    .tap()

test('a strategy is known from its card, and read to its last signal', async ({ page, signIn }) => {
  await signIn('bitget')
  const { name, earned } = await findFirst(page)
  // Holds back the strategy's own request until the checks inside have passed, which proves that
  // heading, result and button come from the card's data. The pattern ends after the ID, so
  // requests further down that path are not held.
  await page.route(/\/bg\/v1\/strategies\/official_[^/]+$/, async (route) => {
    await expect(shown(page).getByRole('heading', { name })).toBeVisible()
    await expect(result(page)).toContainText(earned)
    await expect(button(page, '启动策略')).toBeEnabled()
    await route.continue()
  })
  await openCard(page, name)
  await expect(shown(page).getByText(/^数据更新于 \d{4}/)).toBeVisible()
  await expect(result(page)).toContainText(earned)
  await expect(shown(page).getByText('启动配置')).toBeVisible()

  await shown(page).locator('.strategy-header .chips button').first().tap()
  // Any text of eight characters or more will do, so the check is not tied to a wording.
  await expect(page.getByRole('dialog')).toContainText(/.{8}/)
  // Going back closes the dialog and has to leave the page itself in place.
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()

  await tab(page, '回测数据').tap()
  await expect(part(page, '交易分布')).toContainText(/盈利笔数\s*\d+\s*亏损笔数\s*\d+/)
  const signals = part(page, '信号时间线')
  for (const title of ['回测持仓', '回测信号', '信号时间线']) {
    await part(page, title).scrollIntoViewIfNeeded()
    // Each list begins with four entries; 展开 then brings the timeline to 50.
    await expect(part(page, title).getByRole('article')).toHaveCount(4)
  }
  await signals.getByRole('button', { name: '展开' }).last().tap()
  await expect(signals.getByRole('article')).toHaveCount(50)
})

test('after a launch the page shows how the strategy stands, and leads there', async ({ page, signIn }) => {
  await signIn('bitget')
  const { name } = await findFirst(page)
  await openCard(page, name)
  await button(page, '启动策略').tap()
  await createWithoutStart(page)
  await button(page, '待启动').tap()
  await expect(page).toHaveURL(/instance_id=/)
})

test('a strategy that has left the plaza says so', async ({ page, signIn }) => {
  await signIn('bitget')
  await page.goto(`${DETAIL}gone`)
  await expect(shown(page).getByText('该策略不存在或已下架')).toBeVisible()
  await expect(button(page, '启动策略')).toBeHidden()
  await button(page, '策略').tap()
  await expect(page).toHaveURL(PLAZA)
})

test.describe('on a shaky network', () => {
  test.use({ expectedErrors: [/503/] })

  test('what is known stays, with a retry for the rest', async ({ page, signIn, scenario }) => {
    await signIn('bitget')
    // The failing path covers the official strategies' details, while the plaza still has to load
    // for findFirst.
    await scenario({ service: 'failing', paths: '/api/bg/v1/strategies/official' })
    const { name, earned } = await findFirst(page)
    await openCard(page, name)
    await expect(button(page, '重试')).toBeVisible()
    await expect(result(page)).toContainText(earned)
    await scenario({ service: 'up' })
    await button(page, '重试').tap()
    await expect(shown(page).getByText('启动配置')).toBeVisible()

    await scenario({ service: 'failing', paths: '/api/bg/v1/strategies/official' })
    // One finger is drawn from y 300 down to y 440, a pull of 140 pixels that asks for a refresh.
    await moveFingers(page, [
      [
        [190, 300],
        [190, 440],
      ],
    ])
    // A failed refresh adds an alert but takes away none of what had been loaded before.
    await expect(shown(page).getByRole('alert')).toContainText('重试')
    await expect(shown(page).getByRole('heading', { name })).toBeVisible()
    await expect(shown(page).getByText('启动配置')).toBeVisible()
    await expect(button(page, '启动策略')).toBeEnabled()
  })
})
