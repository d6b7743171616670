import type { Page, Route } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { doubleTap, placeOf } from './touch'

/** One that runs, one that is paused, a martingale with an open cycle, and a range grid. */
const RUNNING = 7001
const PAUSED = 7004
const MARTINGALE = 7007
const RANGE_GRID = 7008

const openStrategy = (page: Page, id: number) => page.goto(`/pages/strategy/my-strategy-detail?id=${id}`)
const top = (page: Page) => page.locator('.page:not([inert])')
const button = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true })
const header = (page: Page) => top(page).locator('.strategy-header')
const toast = (page: Page) => page.locator('.toast-place')
const question = (page: Page, name: string) => page.getByRole('alertdialog', { name })

/** Collects what the page asks the service to do, such as "POST pause". */
function watchDeeds(page: Page) {
  const deeds: string[] = []
  page.on('request', (request) => {
    const deed = /strategies\/\d+(?:\/([\w/-]+))?$/.exec(new URL(request.url()).pathname)
    if (deed && request.method() !== 'GET') deeds.push([request.method(), deed[1]].join(' ').trim())
  })
  return deeds
}

test('a strategy is paused and started again, each by one tap of two', async ({ page, signIn }) => {
  const deeds = watchDeeds(page)
  await signIn()
  await openStrategy(page, RUNNING)
  await doubleTap(page, await placeOf(button(page, '暂停')))
  await expect(header(page)).toContainText('已暂停')
  await expect(button(page, '启动')).toBeEnabled()
  expect(deeds).toEqual(['POST pause'])

  await doubleTap(page, await placeOf(button(page, '启动')))
  await expect(header(page)).toContainText('运行中')
  await expect(button(page, '暂停')).toBeEnabled()
  expect(deeds).toEqual(['POST pause', 'POST start'])
  await page.reload()
  await expect(header(page)).toContainText('运行中')
})

test('who comes from his list and back finds on both screens what has become of the strategy', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/strategy/personal-strategy')
  const card = page.getByRole('article', { name: '趋势突破 · 稳健版', exact: true })
  await card.getByRole('heading').tap()
  await expect(page).toHaveURL(/my-strategy-detail\?id=7001/)
  await button(page, '编辑').tap()
  await expect(page).toHaveURL(/edit-strategy\?id=7001/)

  // In the meantime it is paused on another phone.
  await onOtherPhone(page, 'POST', 'v1/strategies/7001/pause')
  await page.goBack()
  await expect(header(page)).toContainText('已暂停')
  await button(page, '启动').tap()
  await expect(button(page, '暂停')).toBeEnabled()
  await page.goBack()
  await expect(card).toContainText('运行中')
})

test('until the strategy is known it can only be paused, and no late answer undoes that', async ({
  page,
  signIn,
}) => {
  await signIn()
  const held: Route[] = []
  await page.route(/strategies\/\d+$/, (route) => void held.push(route))
  await openStrategy(page, RUNNING)
  await expect(button(page, '编辑')).toBeDisabled()
  await expect(button(page, '更多操作')).toBeDisabled()
  await expect.poll(() => held.length).toBe(1)
  // The service answers before the pause, but the answer arrives after it.
  const late = await held[0]!.fetch()
  await button(page, '暂停').tap()
  await expect(toast(page)).toContainText('已暂停')
  // Both the page and the question about open positions ask for it.
  await expect.poll(() => held.length).toBe(3)
  for (const route of held.slice(1)) await route.continue()
  await expect(header(page)).toContainText('已暂停')
  await held[0]!.fulfill({ response: late })
  await expect(button(page, '启动')).toBeEnabled()
  await expect(header(page)).toContainText('已暂停')
})

test.describe('on a bad line', () => {
  test.use({ expectedErrors: [/ERR_FAILED/] })

  test('a pause that got through is told, one that did not is not', async ({ page, signIn }) => {
    await signIn()
    await openStrategy(page, RUNNING)
    await expect(button(page, '编辑')).toBeEnabled()
    await page.route('**/pause', (route) => route.abort(), { times: 1 })
    await button(page, '暂停').tap()
    await expect(toast(page)).toContainText(/没有完成/)
    await expect(header(page)).toContainText('运行中')

    await page.route('**/pause', async (route) => {
      await route.fetch()
      await route.abort()
    })
    await button(page, '暂停').tap()
    await expect(toast(page)).toContainText('已暂停')
    await expect(button(page, '启动')).toBeEnabled()
  })

  test('what could not be loaded is tried again, and what failed hides nothing else', async ({
    page,
    signIn,
  }) => {
    await signIn()
    await page.route(/strategies\/\d+$/, (route) => route.abort(), { times: 1 })
    await page.route('**/martingale/runtime', (route) => route.abort(), { times: 1 })
    await openStrategy(page, MARTINGALE)
    await expect(button(page, '暂停')).toBeEnabled()
    await button(page, '重试').tap()
    await top(page).getByRole('tab', { name: '策略配置' }).tap()
    const part = (name: string) =>
      top(page)
        .locator('section')
        .filter({ has: page.getByRole('heading', { name, exact: true }) })
    await expect(part('周期记录')).toContainText(/周期数\s*\d+/)
    await part('马丁运行状态').getByRole('button', { name: '重试' }).tap()
    await expect(part('马丁运行状态')).toContainText(/持仓均价\s*[\d,]+\.\d+/)
  })
})

test('a running strategy is not deleted, a paused one after a question', async ({ page, signIn }) => {
  const deeds = watchDeeds(page)
  await signIn()
  const remove = async () => {
    await button(page, '更多操作').tap()
    await page.getByRole('dialog', { name: '更多操作' }).getByRole('button', { name: '删除' }).tap()
  }
  await openStrategy(page, RUNNING)
  await remove()
  await question(page, '提示').getByRole('button').tap()
  expect(deeds).toEqual([])

  await openStrategy(page, PAUSED)
  await remove()
  await question(page, '确认删除').getByRole('button', { name: '删除' }).tap()
  await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  expect(deeds).toEqual(['DELETE'])
  await openStrategy(page, PAUSED)
  await expect(top(page)).toContainText('该策略已不存在')
})

test('closing all positions pauses the strategy, and its page says so everywhere', async ({
  page,
  signIn,
}) => {
  const deeds = watchDeeds(page)
  await signIn()
  await openStrategy(page, MARTINGALE)
  await button(page, '全部平仓').tap()
  await question(page, '确认平仓').getByRole('button', { name: '确认平仓' }).tap()
  await expect(toast(page)).toContainText('平仓已提交')
  await expect(button(page, '全部平仓')).toHaveAttribute('aria-busy', 'true')
  await expect(header(page)).toContainText('已暂停')
  await expect(button(page, '启动')).toBeEnabled()
  await expect(button(page, '全部平仓')).toHaveCount(0)
  await top(page).getByRole('tab', { name: '策略配置' }).tap()
  await expect(top(page).getByText('空闲')).toBeVisible()
  expect(deeds).toEqual(['POST close-positions'])
})

test('what another phone has closed doesn’t live on', async ({ page, signIn }) => {
  await page.clock.install()
  await signIn()
  await openStrategy(page, MARTINGALE)
  await expect(button(page, '全部平仓')).toBeVisible()
  await onOtherPhone(page, 'POST', `v1/strategies/${MARTINGALE}/close-positions`)
  await expect(async () => {
    await page.clock.runFor(16_000)
    await expect(button(page, '全部平仓')).toHaveCount(0, { timeout: 1000 })
  }).toPass()
  await expect(header(page)).toContainText('已暂停')
})

test('a pause needs no file of a release that is gone', async ({ page, signIn }) => {
  await signIn()
  const code = page.waitForResponse(/assets\/ownDeeds/)
  await openStrategy(page, RUNNING)
  await code
  await page.waitForLoadState('networkidle')
  await page.route('**/assets/**', (route) => route.fulfill({ status: 404 }))
  await button(page, '暂停').tap()
  await expect(header(page)).toContainText('已暂停')
})

test('a range grid starts in its own way, and its books follow', async ({ page, signIn }) => {
  const deeds = watchDeeds(page)
  await signIn()
  await openStrategy(page, RANGE_GRID)
  const regime = top(page).getByText('未知（等待运行）')
  await expect(regime).toHaveCount(2)
  await button(page, '启动').tap()
  await expect(header(page)).toContainText('运行中')
  await expect(regime).toHaveCount(0)
  expect(deeds).toEqual(['POST range-grid/start'])
})

test('a backtest of the settings leads to its result', async ({ page, signIn }) => {
  await signIn()
  await openStrategy(page, RUNNING)
  await button(page, '更多操作').tap()
  await page.getByRole('button', { name: /^运行回测/ }).tap()
  await expect(page).toHaveURL(/backtest-result\?strategyId=7001&backtestId=\d+&name=/)
})
