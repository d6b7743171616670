/*
 * Follows a strategy's open positions through a pause, a close, a deletion and a change of coin,
 * at WEEX and at Bitget. The tables feed loops, so that one test body runs for several exchanges
 * with the texts of each, while small helpers find and answer the dialogs on the way. Where a test
 * needs fixed numbers, a position that disappears or a request that hangs, it intercepts that one
 * call with page.route before opening the page that makes it.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const MINE = '/pages/strategy/personal-strategy'
/** Each of these always holds something. */
const HOLDERS = [
  {
    exchange: 'WEEX',
    venue: null,
    name: '以太阶梯马丁',
    pair: 'ETH/USDT',
    closed: '平仓已提交',
    running: '运行中',
  },
  {
    exchange: 'Bitget',
    venue: 'bitget',
    name: '趋势突破 · 稳健版',
    pair: 'BTC/USDT',
    closed: '平仓已完成',
    running: '已启用',
  },
] as const
/** Where positions don't say whose they are, either. */
const CASES = [
  ...HOLDERS.map((holder) => ({ ...holder, holders: 'named' })),
  { ...HOLDERS[1], exchange: 'Bitget without names', holders: 'missing' },
]

/**
 * The name matches as a part, so "已暂停，还有持仓" also finds the dialog whose title begins with the
 * strategy's name in brackets.
 */
const box = (page: Page, name: string) => page.getByRole('alertdialog', { name })
const press = (page: Page, title: string, name: string) =>
  box(page, title).getByRole('button', { name, exact: true }).tap()

/** At WEEX, this is in the card's menu for rarer things. */
async function remove(page: Page, name: string, venue: 'bitget' | null = null) {
  const card = page.getByRole('article', { name, exact: true })
  if (!venue) await card.getByRole('button', { name: '更多操作' }).tap()
  // This only asks for the deletion. The alert dialog that follows depends on whether something is
  // still open, and is left to the caller.
  await (venue ? card : page.getByRole('dialog')).getByRole('button', { name: '删除' }).tap()
}

test.use({ keepsPositions: false })

// The third case is the Bitget strategy again, but with holders "missing". It needs its own
// exchange text because Playwright refuses two tests with the same title in one file.
for (const { exchange, venue, name, pair, closed, running, holders } of CASES) {
  test(`at ${exchange}, what a strategy holds is named after its pause, and closed before it is deleted`, async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn(venue)
    // Set before the page opens, so that its first requests already fall under it.
    await scenario({ holders })
    await page.goto(MINE)
    const card = page.getByRole('article', { name, exact: true })
    await card.waitFor()
    // The list is narrowed to running strategies before the pause. The card must still be there
    // afterwards, although its new status no longer fits the filter, because the following steps
    // go on using it.
    await page.getByRole('button', { name: '全部', exact: true }).first().tap()
    await page.getByRole('dialog').getByRole('button', { name: running }).tap()
    await card.getByRole('button', { name: '暂停' }).tap()
    const notice = box(page, `「${name}」已暂停，还有持仓`)
    await expect(notice).toContainText('暂停只会停止该策略的新交易，不会主动平掉当前持仓。')
    // Expects pair, direction, size and unit, then the start of the estimated value, as in
    // "ETH/USDT 多 0.5 ETH（约".
    await expect(notice).toContainText(new RegExp(`${pair} [多空] [\\d.]+ \\w+（约`))
    await expect(notice).toContainText(/止损\s[\d,.]+\s· 止盈\s[\d,.]+/)
    await press(page, '已暂停，还有持仓', '先不平仓')

    const gain = card.locator('.figures dd').first()
    // Kept from before the close. The later check that the figure differs makes the test wait
    // until the card has caught up, before it asks for the deletion again.
    const before = await gain.innerText()
    await remove(page, name, venue)
    await expect(box(page, '先平仓，再删除')).toContainText(pair)
    await expect(box(page, '先平仓，再删除')).toContainText('以市价平掉它的全部持仓')
    await press(page, '先平仓，再删除', '全部平仓')

    // WEEX only reports the close as submitted, Bitget as completed, so the expected text comes
    // from the table.
    await expect(page.locator('.toast-place')).toContainText(closed, { timeout: 20_000 })
    await expect(gain).not.toHaveText(before)
    // The same taps as before now lead to the plain question, since nothing is open any more.
    await remove(page, name, venue)
    await expect(page.getByRole('alertdialog')).toContainText('确定要删除策略')
    await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).tap()
    await expect(card).toBeHidden()
  })
}

for (const { exchange, venue, name, closed, running } of HOLDERS)
  test(`at ${exchange}, a card says what is open stands at, and so does the notice after a pause, which closes it`, async ({
    page,
    signIn,
  }) => {
    const sent: string[] = []
    // Listens from before the sign-in and keeps the last part of each POST path, so a call to
    // ".../close-positions" is noted as "close-positions".
    page.on('request', (request) => {
      if (request.method() === 'POST') sent.push(new URL(request.url()).pathname.split('/').at(-1)!)
    })
    await signIn(venue)
    await page.goto(MINE)
    const card = page.getByRole('article', { name, exact: true })
    await expect(card).toContainText(running)
    const open = card.locator('.figures > div', { hasText: '未实现盈亏' }).locator('dd')
    // Waits for a digit other than zero. Neither "0.00" nor "--" has one, so the figure isn't read
    // before the position has arrived.
    await expect(open).toHaveText(/[1-9]/)
    // Number() can't read thousands separators: "1,035.72" has to become "1035.72" first.
    const before = Number((await open.innerText()).replaceAll(',', ''))
    await card.getByRole('button', { name: '暂停' }).tap()

    const notice = box(page, '已暂停，还有持仓')
    await expect(notice).toContainText(/持仓盈亏：约\s[-+][\d.,]+\sUSDT/)
    // The m flag lets $ match at the end of any line, so the amount may stand in the middle of the
    // notice. "约 +1,035.72 USDT" gives 1035.72, sign included.
    const told = Number(/约\s([-+][\d.,]+)\sUSDT$/m.exec(await notice.innerText())![1]!.replaceAll(',', ''))
    // The price moves on.
    expect(Math.abs(told - before)).toBeLessThan(5)
    await press(page, '已暂停，还有持仓', '全部平仓')
    await expect(page.locator('.toast-place')).toContainText(closed, { timeout: 20_000 })
    await expect(page.getByRole('alertdialog')).toHaveCount(0)
    await expect(open).toHaveText('0.00')
    // Exactly one request: the notice really closes the position, and doesn't send the order
    // twice.
    expect(sent.filter((call) => call === 'close-positions')).toHaveLength(1)
  })

// As in HOLDERS, null means WEEX. The title falls back to "weex" for it.
for (const [venue, address] of [
  [null, 'my-strategy-detail?id=7007'],
  ['bitget', 'my-strategy-detail-bg?instance_id=bgi-1001'],
] as const)
  test(`the page of a paused strategy says what still protects its position at ${venue ?? 'weex'}`, async ({
    page,
    signIn,
  }) => {
    await signIn(venue)
    await page.goto(`/pages/strategy/${address}`)
    await page.getByRole('button', { name: '暂停', exact: true }).tap()
    await press(page, '已暂停，还有持仓', '先不平仓')
    // The anchors demand that the text holds nothing but one stop and one take profit, for example
    // "仍然有效：止损 1,800 · 止盈 2,200".
    await expect(page.getByText(/^仍然有效：止损\s[\d,.]+\s· 止盈\s[\d,.]+$/)).toBeVisible()
  })

test('what a card says of open positions renews itself, and is "--" where one is unknown', async ({
  page,
  signIn,
}) => {
  // Has to come before the page loads, so that the page's timers run on this clock and runFor can
  // push them on.
  await page.clock.install()
  await signIn()
  let gains = ['-30', '-5.72']
  let calls = 0
  await page.route('**/weex/snapshot', (route) => {
    calls++
    // Built anew for each call, so a new value of gains shows in the next reply. Both positions
    // belong to 7007, and its card has to add them: -30 - 5.72 = -35.72.
    const positions = gains.map((unrealizedPnl) => ({
      strategyId: '7007',
      openValue: '100',
      markPrice: unrealizedPnl && '80000',
      unrealizedPnl,
    }))
    return route.fulfill({ json: { code: 0, data: { positions } } })
  })
  await page.goto(MINE)
  const figure = (name: string) =>
    page
      .getByRole('article', { name, exact: true })
      .locator('.figures > div', { hasText: '未实现盈亏' })
      .locator('dd')
  await expect(figure(HOLDERS[0].name)).toHaveText('-35.72')
  // No position in the reply belongs to this strategy. That is a known zero, not an unknown
  // figure.
  await expect(figure('周末节奏')).toHaveText('0.00')
  // One unknown part makes the sum unknown: the card must not show -30 as if that were all.
  gains = ['-30', '']
  await page.clock.runFor(16_000)
  await expect(figure(HOLDERS[0].name)).toHaveText('--')

  // Leaves by a tap because page.goto would load a new document and end the old timers by itself.
  // This way, the list has to stop its own.
  await page.getByRole('navigation').getByRole('button', { name: '个人中心' }).tap()
  await expect(page).toHaveURL('/pages/mine/index')
  await page.waitForLoadState('networkidle')
  // Reset only after the network is idle, so that calls made before leaving don't count. The
  // minute that follows holds three full spans of the 16 seconds that sufficed for a renewal
  // above.
  calls = 0
  await page.clock.runFor(60_000)
  expect(calls).toBe(0)
})

test('at Bitget, a new coin for a running strategy first names what stays open in the old one', async ({
  page,
  signIn,
}) => {
  await signIn('bitget')
  await page.goto(MINE)
  const { name, pair } = HOLDERS[1]
  const card = page.getByRole('article', { name, exact: true })
  await card.getByRole('button', { name: '编辑' }).tap()
  const form = page.getByRole('dialog', { name: '编辑策略参数' })
  await form.getByRole('button', { name: /^币种/ }).tap()
  await page.getByRole('dialog', { name: '币种' }).getByRole('button', { name: 'ETH/USDT' }).tap()
  // Used twice: after "取消", the form is still open with the new coin chosen.
  const save = () => form.getByRole('button', { name: '保存' }).tap()
  await save()
  // The s flag lets .* run across line breaks. The order counts: first the new coin, then the
  // warning, then the position in the old coin.
  await expect(box(page, '更换币种')).toContainText(
    new RegExp(`改为：ETH/USDT.*不会平掉.*${pair} [多空]`, 's'),
  )
  await press(page, '更换币种', '取消')
  await expect(card).toContainText(pair)
  await save()
  await press(page, '更换币种', '确定')
  await expect(card).toContainText('ETH/USDT')
})

test('at WEEX, too, but only if something is open', async ({ page, signIn }) => {
  await signIn()
  let items: object[] = [{ symbol: 'BTC/USDT', side: 'LONG', size: '0.05', entry_price: '80000' }]
  await page.route(/strategies\/7001\/performance/, async (route) => {
    // Lets the request through and replaces only the list of positions, so the rest of the reply
    // stays as the service gave it.
    const reply = await (await route.fetch()).json()
    reply.data.position = { ...reply.data.position, items }
    return route.fulfill({ json: reply })
  })
  await page.goto('/pages/strategy/edit-strategy?id=7001')
  await page.getByRole('button', { name: /^币种/ }).tap()
  await page.getByRole('dialog', { name: '币种' }).getByRole('button', { name: /ETH/ }).first().tap()
  await page.getByRole('button', { name: '下一步' }).tap()
  await page.getByRole('button', { name: '下一步' }).tap()
  const save = () => page.getByRole('button', { name: '确认修改' }).tap()
  await save()
  await expect(box(page, '更换币种')).toContainText('BTC/USDT 多 0.05 BTC')
  await press(page, '更换币种', '取消')
  // The handler reads items at each reply. The second save therefore has to ask again what is
  // open, and goes straight on to the question about the pause.
  items = []
  await save()
  await expect(box(page, '需要先暂停策略')).toBeVisible()
})

test('a range grid is closed at WEEX, and not deleted before', async ({ page, signIn }) => {
  await signIn()
  await page.goto(MINE)
  await remove(page, 'BTC 区间网格')
  await expect(box(page, '先平仓，再删除')).toContainText('请到 WEEX 平仓')
  // The service counts them in contracts.
  await expect(box(page, '先平仓，再删除')).toContainText(/BTC\/USDT [多空] 0\.00\d+ BTC（约\s1\d\d\sUSDT/)
  // The notice is only acknowledged, and the strategy must survive that.
  await press(page, '先平仓，再删除', '知道了')
  await expect(page.getByRole('article', { name: 'BTC 区间网格' })).toBeVisible()
})

test('while a close hangs, everything else goes on', async ({ page, signIn }) => {
  await signIn()
  // A handler that neither answers nor passes the request on leaves it pending, so the close stays
  // busy for the rest of the test.
  await page.route('**/close-positions', () => {})
  await page.goto('/pages/strategy/my-strategy-detail?id=7007')
  const close = page.getByRole('button', { name: '全部平仓' })
  await close.tap()
  await press(page, '确认平仓', '确认平仓')
  await expect(close).toHaveAttribute('aria-busy', 'true')
  await page.getByRole('button', { name: '暂停' }).tap()
  await expect(page.getByRole('button', { name: '启动' })).toBeVisible()
  await page.getByRole('button', { name: '返回' }).tap()
  await expect(page).toHaveURL(MINE)
})

test.describe('when the service fails', () => {
  test.use({ expectedErrors: [/503/] })

  test('who wants to pause learns that nobody knows, and what is old says so in its place', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    await page.goto('/pages/strategy/my-strategy-detail?id=7007')
    await expect(page.getByRole('button', { name: '全部平仓' })).toBeVisible()
    // Only after the page has loaded, so that there is something old to keep on show once a
    // refresh fails.
    await scenario({ service: 'failing' })
    await page.getByRole('button', { name: '暂停' }).tap()
    const toast = page.locator('.toast-place')
    // The toast goes through two stages: first there is no reply yet, then, within 30 seconds, it
    // sends the user to the list to look. It never has to claim that the pause worked or failed.
    await expect(toast).toContainText('“暂停”还没有收到回复')
    await expect(toast).toContainText('请到“我的策略”查看', { timeout: 30_000 })
    await expect(page.getByRole('alert')).toContainText('刷新失败')
  })
})
