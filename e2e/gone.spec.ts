/*
 * Checks how the app behaves when something it shows or links to no longer exists, and when a
 * login ends in the middle of a pause. `remove` deletes a strategy behind the app's back, after
 * which a page, a card or a dialog has to notice. Checks that something is hidden follow a check
 * that something else is visible, because an unloaded page would hide it as well. The last
 * journeys take the login away through a scenario and sign in again by hand.
 */
import type { Page, Route } from '@playwright/test'
import { expect, test } from './fixtures'

/** Strategies that another phone or a plaza takes away while the app still shows them. */
test.use({ contextOptions: { reducedMotion: 'reduce' } })

const shown = (page: Page) => page.locator('.page:not([inert])')
const button = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name })
const cards = (page: Page, name: string) => shown(page).getByRole('article').filter({ hasText: name })
const GONE = '该策略已不存在，可能已被删除或下架'

/**
 * Goes through `page.request`, which shares the cookies of the browser context. The cookie that
 * the fixtures set keeps the removal within the service of this test.
 */
const remove = (page: Page, id: string) => page.request.get(`/sandbox?remove=${id}`)

test('every page about a strategy that is gone says so and leads back', async ({ page, signIn }) => {
  // Triples the time limit, since one test opens fifteen pages in turn.
  test.slow()
  await signIn()
  for (const id of ['2003', '7004']) await remove(page, id)
  // Addresses that belong to the user's own strategy lead back to his list, and those in `library`
  // to the plaza. The name of the parameter differs between pages, as `id` or `strategyId`.
  const own = [
    'my-strategy-detail?id=7004',
    'edit-strategy?id=7004',
    'martingale-edit?id=7004',
    'range-grid-edit?id=7004',
    'backtest?strategyId=7004',
    'backtest-result?strategyId=7004&backtestId=1',
    'backtest-history?strategyId=7004',
    'range-grid-backtest?id=7004',
    'signal-records?id=7004',
    'recent-trades?id=7004&mode=mine',
    'sharing-strategy?id=7004',
    'sharing-strategy-grants?strategyId=7004&codeId=801',
  ]
  const library = ['detail?id=2003', 'start-strategy?id=2003', 'create-strategy?id=2003']
  for (const address of [...own, ...library]) {
    await page.goto(`/pages/strategy/${address}`)
    // The address is passed as the message, so a failure tells which page it was.
    await expect(shown(page).getByText(GONE), address).toBeVisible()
    await expect(button(page, own.includes(address) ? '查看我的策略' : '返回策略广场')).toBeVisible()
  }
  // The loop ends on a library page, so this button is there to try the way back.
  await button(page, '返回策略广场').tap()
  await expect(page).toHaveURL('/pages/strategy/index')
})

test('cards follow a strategy that is gone, and stay if only one of its records is', async ({
  page,
  signIn,
}) => {
  await signIn()
  const name = '波段捕手 · 稳健版'
  // The strategy still exists here and just the backtest does not, so the page must not claim that
  // the strategy is gone.
  await page.goto('/pages/strategy/backtest-result?strategyId=7004&backtestId=1')
  await expect(shown(page).getByText('回测不存在')).toBeVisible()
  await expect(shown(page).getByText(GONE)).toBeHidden()

  await page.goto('/pages/strategy/personal-strategy')
  await expect(cards(page, name)).toBeVisible()
  // The list has been loaded by now and still shows the card, which lets the tap open a strategy
  // that no longer exists.
  await remove(page, '7004')
  await button(page, name).tap()
  await button(page, '查看我的策略').tap()
  // Waits for a card that stays. Without it the next check could pass on a list that has not
  // loaded yet.
  await expect(cards(page, '周末节奏')).toBeVisible()
  await expect(cards(page, name)).toBeHidden()
})

test('what else is gone says so too, without a retry that could not help', async ({ page, signIn }) => {
  await signIn()
  for (const [address, text] of [
    ['market-news/article?id=1', '文章不存在'],
    ['banner-article/index?id=1', '文章不存在'],
    ['mine/message-detail?id=1', '消息不存在'],
    ['mine/tutorial-video?videoId=999', '视频不存在'],
    ['mine/order-detail', '订单不存在'],
    ['mine/address-edit?id=999', '地址不存在'],
    ['strategy/sharing-strategy-grants?strategyId=7004&codeId=999', '订阅码不存在'],
  ] as const) {
    await page.goto(`/pages/${address}`)
    await expect(shown(page).getByText(text), address).toBeVisible()
    await expect(button(page, '重试'), address).toBeHidden()
  }
})

test('the log of a strategy that is gone says so, and its card goes', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/strategy/personal-strategy')
  const card = cards(page, '波段捕手 · 稳健版')
  await expect(card).toBeVisible()
  // Removed after the card is visible, so that its log can still be asked for.
  await remove(page, '7004')
  await card.getByRole('button', { name: '日志' }).tap()
  await expect(page.getByRole('dialog', { name: '策略日志' }).getByText(GONE)).toBeVisible()
  // The answer for the log is also news for the list underneath, which drops the card without
  // being reloaded.
  await expect(card).toBeHidden()
})

test('an instance whose strategy has left the plaza goes on without its signals', async ({
  page,
  signIn,
}) => {
  // Run before and after the removal, to compare the same search. It waits for the name of the
  // exchange before it turns to the plaza.
  const searchPlaza = async () => {
    await page.goto('/pages/strategy/index')
    await expect(shown(page).getByText('当前交易所：Bitget')).toBeVisible()
    await shown(page).getByRole('tab', { name: '广场' }).tap()
    await shown(page)
      .getByRole('textbox', { name: /^搜索名称/ })
      .fill('ETHUSDT')
  }
  // Several cards may be about the same pair; the status picks the one that runs for this user.
  const running = cards(page, 'ETH/USDT').filter({ hasText: '已启用' })
  await signIn('bitget')
  await searchPlaza()
  await running.getByRole('button').first().tap()
  // The status leads to the instance, where it can be paused.
  await button(page, '已启用').tap()
  await expect(button(page, '暂停')).toBeVisible()
  const signals = shown(page).getByRole('heading', { name: '信号时间线' })
  await expect(signals).toBeVisible()

  // The instance page carries the id of its plaza strategy in the address. Removing that one
  // leaves the instance itself alone.
  await remove(page, new URL(page.url()).searchParams.get('bg_strategy_id')!)
  await page.reload()
  // The trades show that the instance has loaded. Its signals are then left out quietly, with no
  // error to retry.
  await expect(shown(page).getByRole('heading', { name: '成交明细' })).toBeVisible()
  await expect(signals).toBeHidden()
  await expect(button(page, '重试')).toBeHidden()
  await searchPlaza()
  // Other strategies for the pair are still found, so the missing card is not due to an empty
  // search.
  await expect(cards(page, 'ETH/USDT').first()).toBeVisible()
  await expect(running).toBeHidden()
})

/** The login has run out, and the user is back. */
async function signInAgain(page: Page) {
  await page.getByRole('textbox', { name: '邮箱/手机号' }).fill('13800138000')
  await page.getByLabel('密码', { exact: true }).fill('torvane123')
  // The name is not matched exactly here, so other buttons may contain the word; the last one
  // sends the form.
  await button(page, '登录').last().tap()
}

test.describe('a login that runs out', () => {
  // The fixture would otherwise answer the question about open positions by itself, and this
  // journey has to see it.
  test.use({ keepsPositions: false })

  test('during an edit: its user learns that the strategy is still paused', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    await page.goto('/pages/strategy/martingale-edit?id=7007')
    await page.getByRole('textbox', { name: '杠杆' }).fill('4')
    await page.route('**/pause', async (route) => {
      // The order matters: the pause is carried out first, then the login ends, then the page gets
      // the good reply. So the strategy is paused, but the save that should follow is refused.
      const response = await route.fetch()
      await scenario({ login: 'ended' })
      await route.fulfill({ response })
    })
    await button(page, '保存').tap()
    await page.getByRole('button', { name: '暂停并继续' }).tap()
    await expect(page).toHaveURL('/pages/login/index')
    await scenario({ login: 'valid' })
    await signInAgain(page)
    const notice = page.getByRole('alertdialog', { name: '已暂停' })
    // The notice has to outlast the login, since the edit is broken off and the strategy would
    // otherwise stay paused unnoticed.
    await expect(notice).toContainText('「以太阶梯马丁」正因修改参数而暂停')
    await notice.getByRole('button', { name: '知道了' }).tap()
    // The question about open positions waits until the first notice is closed.
    await expect(page.getByRole('alertdialog', { name: '已暂停，还有持仓' })).toBeVisible()
  })
})

// Makes one test for each venue, with the page on which its strategies can be paused.
for (const [venue, address] of [
  ['weex', 'my-strategy-detail?id=7001'],
  ['bitget', 'personal-strategy'],
] as const)
  test(`a login that runs out takes no strategy away, and its user is asked about the missed pause at ${venue}`, async ({
    page,
    signIn,
    scenario,
  }) => {
    // `null` leaves the venue of the user as it is, so just the second case sends a change.
    await signIn(venue === 'bitget' ? venue : null)
    await page.goto(`/pages/strategy/${address}`)
    const endLogin = async (route: Route) => {
      // Ends the login before the request goes on, so the pause itself is refused. In the edit
      // above it had gone through.
      await scenario({ login: 'ended' })
      await route.continue()
    }
    // Catches one request. The pause after the new login has to reach the service with a valid
    // login.
    await page.route('**/pause', endLogin, { times: 1 })
    await button(page, /^暂停/).first().tap()
    await expect(page).toHaveURL('/pages/login/index')
    // The phone may close the app while its user fetches a code.
    if (venue === 'bitget') await page.reload()
    await scenario({ login: 'valid' })
    await signInAgain(page)
    const question = page.getByRole('alertdialog', { name: '还没有暂停' })
    // The missed pause is not made up for by itself: the user has to confirm it, and then the
    // toast reports it.
    await question.getByRole('button', { name: '暂停' }).tap()
    await expect(page.locator('.toast-place')).toContainText('已暂停')
  })
