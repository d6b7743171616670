/*
 * Walks through the strategy detail page in a browser: opening it from a card, its tabs and
 * panels, taking over AI settings, favourites, a visitor's view and a failing service. The
 * locators start from `shown`, which leaves out inert pages, so a covered page with the same words
 * does not match. Where a test counts requests, `sent` has to be called before the tap that causes
 * them. Locators are looked up anew at each use, so one constant serves before and after a reload.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { doubleTap, placeOf } from './touch'

const DETAIL = '/pages/strategy/detail?id='

const shown = (page: Page) => page.locator('.page:not([inert])')
const tab = (page: Page, name: string) => shown(page).getByRole('tab', { name })
const section = (page: Page, title: string) =>
  shown(page)
    .locator('section')
    .filter({ has: page.getByRole('heading', { name: title, exact: true }) })
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
/**
 * Returns the array at once and goes on filling it while the page lives, also across reloads.
 * Requests from before the call are missing. Callers compare the array itself, since the listener
 * pushes to that same one.
 */
const sent = (page: Page, method: string, address: RegExp) => {
  const found: string[] = []
  page.on('request', (request) => {
    if (request.method() === method && address.test(request.url())) found.push(request.url())
  })
  return found
}

test('what the card knew shows at once, and the rest follows', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/strategy/index')
  const card = shown(page).getByRole('article').first()
  // Name and return are read while the card is still on top, because the detail page has to show
  // the same ones later.
  const name = (await card.getAttribute('aria-label'))!
  const earned = await card
    .getByText(/^[+-]\d+\.\d\d%$/)
    .first()
    .innerText()

  // Holds back the request for the strategy until the four checks have passed, so nothing they
  // find can come from its reply. The pattern ends after the digits, so an address such as
  // `strategies/2001/equity-curve` is not held.
  await page.route(/strategies\/\d+$/, async (route) => {
    await expect(shown(page).getByRole('heading', { name })).toBeVisible()
    await expect(section(page, '实盘数据')).toContainText('使用人数')
    await expect(section(page, '默认配置')).toContainText('杠杆')
    await expect(button(page, '启动')).toBeDisabled()
    await route.continue()
  })
  await card.getByRole('heading').getByRole('button').tap()
  await tab(page, '回测数据').tap()
  await expect(section(page, '核心数据')).toContainText(earned)
  await expect(section(page, '收益曲线').locator('.drawn')).toBeVisible()

  // Back closes whatever lies over the page before it leaves the page.
  await button(page, '展开简介').tap()
  await page.goBack()
  await expect(shown(page).locator('.curtain')).toBeHidden()
  await expect(shown(page).getByRole('heading', { name })).toBeVisible()
})

test('a strategy is read from its head to its last panel', async ({ page, signIn }) => {
  await signIn()
  await page.goto(`${DETAIL}2001`)
  const intro = shown(page).locator('.curtain')
  await button(page, '展开简介').tap()
  // Asks for twenty characters in a row, whatever they are: the intro needs a body, but its
  // wording may change.
  await expect(intro).toContainText(/.{20}/)
  await intro.getByRole('button').tap()
  await expect(intro).toBeHidden()
  await expect(section(page, '默认配置')).toContainText(/杠杆\s*\d+倍/)

  await tab(page, '回测数据').tap()
  await expect(section(page, '核心数据')).toContainText(/回测区间\s*90天/)
  await expect(section(page, '收益曲线')).toContainText('累计收益率')
  await button(page, '回撤').tap()
  await expect(section(page, '收益曲线')).not.toContainText('累计收益率')
  await expect(section(page, '信号记录')).toBeVisible()
  await expect(section(page, '近期成交')).toBeVisible()
})

test('the best settings that the AI has found are taken over once the user agrees', async ({
  page,
  signIn,
}) => {
  const applied = sent(page, 'POST', /apply-optimize/)
  await signIn()
  await page.goto(`${DETAIL}7001`)
  await tab(page, '回测数据').tap()
  const results = section(page, 'AI 智能优化')
  // Takes the digits before the x, so `12x` gives `12`. The same number then has to turn up in the
  // question and, after agreeing, in the default settings as `12倍`.
  const leverage = /(\d+)x/.exec(await results.locator('strong').innerText())![1]!
  const question = page.getByRole('alertdialog', { name: '使用此配置' })
  await results.getByRole('button').tap()
  await expect(question).toContainText(`杠杆 5x → ${leverage}x`)
  await question.getByRole('button', { name: '取消' }).tap()
  await expect(question).toBeHidden()
  // Cancelling must send nothing. The check comes after the question has closed, so a request sent
  // on closing would count too.
  expect(applied).toEqual([])

  await results.getByRole('button').tap()
  await question.getByRole('button', { name: '确定' }).tap()
  await tab(page, '基础数据').tap()
  await expect(section(page, '默认配置')).toContainText(`${leverage}倍`)
})

test('the AI says what it thinks of a strategy', async ({ page, signIn }) => {
  await signIn()
  await page.goto(`${DETAIL}2001`)
  await button(page, 'AI分析').tap()
  const analysis = page.getByRole('dialog', { name: 'AI投资分析' })
  await expect(analysis).toContainText('AI 生成内容')
  await analysis.getByRole('button', { name: '关闭' }).tap()
  await expect(analysis).toBeHidden()
})

test('a double tap on the star makes one favourite, which stays', async ({ page, signIn }) => {
  // The pattern ends with `/favorite`, so the request for `favorites/ids` does not count.
  const toggled = sent(page, 'POST', /\/favorite$/)
  await signIn()
  await page.goto(`${DETAIL}2002`)
  const star = button(page, '收藏')
  await expect(star).toHaveAttribute('aria-pressed', 'false')
  await doubleTap(page, await placeOf(star))
  await expect(star).toHaveAttribute('aria-pressed', 'true')
  // Polls, since the star may turn before its request has been noted. The plain check after the
  // reload then catches a second request that came late.
  await expect.poll(() => toggled).toHaveLength(1)
  await page.reload()
  await expect(star).toHaveAttribute('aria-pressed', 'true')
  expect(toggled).toHaveLength(1)
})

test('a visitor reads a strategy of another user, and signs in to like it', async ({ page }) => {
  // The link comes from somebody for whom it runs.
  await page.goto(`${DETAIL}3001&userRunStatus=active`)
  await expect(shown(page).getByText('社区策略')).toBeVisible()
  await expect(shown(page).getByText('并非平台发布')).toBeVisible()
  await expect(button(page, '启动')).toBeEnabled()
  await tab(page, '回测数据').tap()
  await expect(section(page, '核心数据')).toContainText('总收益率')
  // Nobody has signed in during this journey, so the tap leads to the login. Going back has to
  // return to the tab that was open, not to the first one.
  await button(page, '收藏').tap()
  await expect(page).toHaveURL(/login/)
  await page.goBack()
  await expect(section(page, '核心数据')).toBeVisible()
})

test.describe('when the service fails', () => {
  // The browser logs an error for a reply with a failing status, and the `page` fixture fails a
  // test on any console error that is not expected here.
  test.use({ expectedErrors: [/Failed to load resource/] })

  test('the page says so, offers another try, and starts nothing', async ({ page, scenario }) => {
    await scenario({ service: 'failing', paths: '/api/v1/strategies/2001' })
    await page.goto(`${DETAIL}2001`)
    await expect(shown(page).getByRole('alert')).toContainText('策略详情加载失败')
    await expect(button(page, '启动')).toBeHidden()
    await scenario({ service: 'up' })
    await button(page, '重试').tap()
    await expect(button(page, '启动')).toBeEnabled()

    // Here the strategy itself loads and just its curve fails. The core figures must still show,
    // and the alert and its retry belong to the one section.
    await scenario({ service: 'failing', paths: '/api/v1/strategies/2002/equity-curve' })
    await page.goto(`${DETAIL}2002`)
    await tab(page, '回测数据').tap()
    await expect(section(page, '核心数据')).toBeVisible()
    await expect(section(page, '收益曲线').getByRole('alert')).toBeVisible()
    await scenario({ service: 'up' })
    await section(page, '收益曲线').getByRole('button', { name: '重试' }).tap()
    await expect(section(page, '收益曲线').locator('.drawn')).toBeVisible()
  })
})

test('a favourite stays or goes as the tap meant it, whatever another phone has done before', async ({
  page,
  context,
  signIn,
}) => {
  await signIn()
  const other = await context.newPage()
  for (const phone of [page, other]) {
    // Waits from before `goto`, or a quick reply could be missed. Without the reply the next check
    // would prove little, because a star may also look unset while the favourites are still
    // unknown.
    const favourites = phone.waitForResponse(/favorites\/ids/)
    await phone.goto(`${DETAIL}2002`)
    await favourites
    await expect(button(phone, '收藏')).toHaveAttribute('aria-pressed', 'false')
  }
  // The second phone still shows an unset star although the first has set it by then. Its tap must
  // set the favourite again and not switch it off.
  for (const phone of [page, other]) {
    await button(phone, '收藏').tap()
    await expect(button(phone, '收藏')).toHaveAttribute('aria-pressed', 'true')
  }

  const cards = shown(page).getByRole('article')
  await page.goto('/pages/mine/favorites')
  await expect(cards).toHaveCount(4)
  // The other phone removes 2002 while the list here still shows four cards, so the tap below
  // takes away a favourite that is already gone.
  await button(other, '收藏').tap()
  await expect(button(other, '收藏')).toHaveAttribute('aria-pressed', 'false')
  await cards.first().getByRole('button', { name: '取消收藏' }).tap()
  await expect(cards).toHaveCount(3)
  await page.reload()
  // Three cards after the reload mean that both phones removed the same one. Had the second tap
  // put it back, there would be four; had it hit another card, two.
  await expect(cards).toHaveCount(3)
})
