/*
 * Checks the tab with the user's own strategies: its figures and filters, pausing and starting
 * from a card, loading page by page, and what stays in view after a start. Cards are found by
 * their names, and numbers are read from the labels beside them, so the tests compare what a user
 * would see. Strategies that a test needs in addition are created through another phone. Where a
 * second tap could do harm, the tests send two and check that one took effect. Waiting for a text
 * or a count comes before reading it, since reading alone doesn't wait for new data.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { startButton, success, toLastStep } from './start'
import { moveFingers, placeOf } from './touch'

const TAB = '/pages/strategy/personal-strategy'

const cards = (page: Page) => page.getByRole('article')
const cardOf = (page: Page, name: string) => page.getByRole('article', { name, exact: true })
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const goTo = (page: Page, tab: string) =>
  page.getByRole('navigation').getByRole('button', { name: tab, exact: true }).tap()
/**
 * The finger goes down by 140 px in the upper part of the screen, which has to be enough to set
 * off a refresh.
 */
const pullDown = (page: Page) =>
  moveFingers(page, [
    [
      [190, 300],
      [190, 440],
    ],
  ])

/** The text below a label, on a card or in the summary. */
const figure = async (place: Locator, label: string) => {
  const cell = place.locator('dl > div').filter({ has: place.page().locator('dt', { hasText: label }) })
  // A label can be there before its number. Without this wait, a placeholder would be read and
  // turned into NaN.
  await expect(cell.locator('dd')).toHaveText(/\d/)
  // Separators have to go before the conversion: '1,234.5' becomes 1234.5, and a leading plus or
  // minus sign is understood.
  return Number((await cell.locator('dd').innerText()).replaceAll(',', ''))
}

/** Gives the signed-in user more strategies, the latest at the top of the list. */
async function addStrategies(page: Page, names: string[]) {
  // They are sent one after the other, not together, so the order in the list is known: the last
  // name comes first.
  for (const name of names) await onOtherPhone(page, 'POST', 'v1/strategies/', { name })
}

test('the home tab leads to what runs, and its figures are those of the cards', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/')
  const today = page.getByRole('button', { name: /^今日盈亏/ }).locator('strong')
  await expect(today).toHaveText(/\d/)
  const atHome = Number((await today.innerText()).replaceAll(',', ''))
  const running = page.getByRole('button', { name: /^运行中策略/ })
  await expect(running.locator('strong')).toHaveText(/\d/)
  // parseInt stops at the first character that is no digit, so a unit behind the number does no
  // harm.
  const count = Number.parseInt(await running.locator('strong').innerText())
  await running.tap()
  await expect(page).toHaveURL(TAB)
  await expect(cards(page)).toHaveCount(count)
  // Both counts have to agree: the list has as many cards as the home tab said, and all of them
  // are running.
  await expect(cards(page).filter({ hasText: '运行中' })).toHaveCount(count)

  // A strategy that no longer runs may have earned something today too.
  await button(page, '运行中').tap()
  await page.getByRole('dialog').getByRole('button', { name: '全部' }).tap()
  // The longer list has arrived once a stopped strategy shows. The cards are collected below
  // without any further wait.
  await expect(cards(page).filter({ hasText: '已停止' })).toBeVisible()
  const TODAY = '今日盈亏'
  const all = await figure(page.locator('.mine-header'), TODAY)
  expect(all).toBe(atHome)
  const each = await Promise.all((await cards(page).all()).map((card) => figure(card, TODAY)))
  // The sum is built from decimal fractions, so it may differ by a tiny rounding error, here less
  // than 0.000005.
  expect(each.reduce((sum, earned) => sum + earned, 0)).toBeCloseTo(all, 5)
})

test('strategies are found by source, status and name', async ({ page, signIn }) => {
  await signIn()
  await page.goto(TAB)
  await page.getByRole('tab', { name: '官方' }).tap()
  await button(page, '全部').tap()
  await page.getByRole('dialog').getByRole('button', { name: '已停止' }).tap()
  await expect(cards(page)).toHaveCount(1)
  await expect(cards(page)).toContainText('已停止')

  await page.getByRole('tab', { name: '我创建的' }).tap()
  // The status chosen before still applies, and no strategy of the user's own is stopped, so both
  // filters together find nothing.
  await expect(page.getByText('暂无策略')).toBeVisible()
  await button(page, '显示全部策略').tap()
  await expect(cards(page).filter({ hasText: '运行中' }).first()).toBeVisible()
  // Showing all has reset the source as well, so it has to be chosen once more.
  await page.getByRole('tab', { name: '我创建的' }).tap()
  const own = cardOf(page, '周末节奏')
  await expect(own.getByRole('button', { name: '邀请' })).toBeVisible()
  // The name of the strategy doesn't contain this text: it is found by its coin.
  await page.getByRole('textbox', { name: '搜索策略名称或币种' }).fill('atom')
  await expect(cards(page)).toHaveCount(1)
  await expect(own).toBeVisible()
})

test('a strategy pauses and runs again by two taps on its card, and its log tells it', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto(TAB)
  const running = page.locator('.mine-header .now span').first()
  await expect(running).toHaveText(/\d/)
  // The text may hold words beside the number, so the first run of digits is taken. It is the
  // count before the pause, from which the later ones follow.
  const count = Number(/\d+/.exec(await running.innerText())![0])
  await button(page, '全部').tap()
  await page.getByRole('dialog').getByRole('button', { name: '运行中' }).tap()
  await expect(cards(page)).toHaveCount(count)

  // It stays even in a list of running strategies, so that it can be started again.
  const card = cards(page).first()
  await card.getByRole('button', { name: '暂停' }).tap()
  await expect(card).toContainText('已暂停')
  // With 5 running, the header must say 4 after the pause and 5 again after the start.
  await expect(running).toContainText(`${count - 1}`)
  await card.getByRole('button', { name: '启动' }).tap()
  await expect(card.getByRole('button', { name: '暂停' })).toBeVisible()
  await expect(running).toContainText(`${count}`)

  await card.getByRole('button', { name: '日志' }).tap()
  await expect(page.getByRole('dialog')).toContainText('策略已启动')
})

test('a strategy that has never run shows what it puts in, and starts as it is', async ({ page, signIn }) => {
  // Each request that changes a strategy is noted with its path, from before the login on, so
  // nothing can slip by.
  const sent: string[] = []
  page.on('request', (request) => {
    if (request.method() !== 'GET' && request.url().includes('/strategies/'))
      sent.push(`${request.method()} ${new URL(request.url()).pathname}`)
  })
  await signIn()
  await page.goto(TAB)
  const draft = cards(page).filter({ hasText: '草稿' })
  await draft.getByRole('button', { name: '启动' }).tap()
  const confirmation = page.getByRole('dialog', { name: '确认启动' })
  await expect(confirmation).toContainText(/投入资金\s*400 USDT/)
  // The tap on the card has only opened the question. Nothing may be sent before the user agrees
  // to the amount.
  expect(sent).toEqual([])
  await confirmation.getByRole('button', { name: '确定' }).dblclick()
  await expect(draft).toBeHidden()
  // The double click on the confirmation must send one start, and no save before it, since the
  // strategy starts as it is.
  expect(sent).toEqual(['POST /api/v1/strategies/7006/start'])
})

test('the second tap of a pause does not start the strategy again', async ({ page, signIn }) => {
  // The clock is installed before the page loads, so that the app's timers can be stopped later.
  await page.clock.install()
  await signIn()
  // What the strategy holds depends on the hour: the question about it would cover the card.
  await page.route('**/performance?*', () => {})
  await page.goto(TAB)
  const card = cards(page).first()
  // The place is kept as coordinates, because the button that pauses is replaced by one that
  // starts. A second search by name would no longer find it.
  const place = await placeOf(card.getByRole('button', { name: '暂停' }))
  // However slow the machine is, the app gets the second tap at once.
  await page.clock.pauseAt(Date.now() + 60_000)
  await page.touchscreen.tap(...place)
  await expect(card).toContainText('已暂停')
  // For the app, no time has passed since the first tap. This one meets the start button and has
  // to be ignored.
  await page.touchscreen.tap(...place)
  await page.clock.resume()
  // A start on its way would make the button busy. Idle and still offering to start, it shows that
  // the strategy stayed paused.
  await expect(card.getByRole('button', { name: '启动' })).not.toHaveAttribute('aria-busy', 'true')
})

test('after a deletion on the second page, the third skips nothing', async ({ page, signIn }) => {
  await signIn()
  await page.goto(TAB)
  await addStrategies(
    page,
    Array.from({ length: 32 }, (_, i) => `夜航 ${i + 1} 号`),
  )
  await page.getByRole('textbox', { name: '搜索策略名称或币种' }).fill('夜航')
  // A page holds 15 cards, so 32 strategies take three pages: 15, 15 and 2.
  await expect(cards(page)).toHaveCount(15)
  await cards(page).last().scrollIntoViewIfNeeded()
  await expect(cards(page)).toHaveCount(30)

  // The newest is on top, so number 10 is in place 32 - 10 + 1 = 23, on the second page.
  const card = cardOf(page, '夜航 10 号')
  await card.getByRole('button', { name: '更多操作' }).tap()
  await button(page, '删除').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).tap()
  await expect(card).toBeHidden()
  // After the deletion 29 cards are loaded and the old 31st has moved to place 30. A third page
  // that simply starts after place 30 would skip it and end at 30 cards instead of 31. The scroll
  // is repeated because the last card changes whenever more arrive.
  await expect(async () => {
    await cards(page).last().scrollIntoViewIfNeeded()
    await expect(cards(page)).toHaveCount(31, { timeout: 500 })
  }).toPass()
  // The count alone could hide a card shown twice in place of a missing one, so the names have to
  // differ too.
  expect(new Set(await cards(page).getByRole('heading').allInnerTexts()).size).toBe(31)
})

test('a visitor is asked in and comes back; the next user sees nothing of him', async ({ page, context }) => {
  test.slow()
  const other = { phone: '13911112222', password: 'torvane456', verification_code: '123456' }
  // The code has to be requested before the registration that uses it. Both go straight to the
  // service, as this test isn't about the form.
  await context.request.post('/api/v1/auth/send-sms-code', {
    data: { phone: other.phone, action: 'verify' },
  })
  await context.request.post('/api/v1/auth/register', { data: other })
  const signInAs = async (phone: string, password: string) => {
    await button(page, '去登录').tap()
    await page.getByRole('textbox', { name: '邮箱/手机号' }).fill(phone)
    await page.getByLabel('密码', { exact: true }).fill(password)
    await page.locator('button[type=submit]').tap()
    // The login has to lead back to the tab from which the visitor was sent, not to the start
    // page.
    await expect(page).toHaveURL(TAB)
  }
  await page.goto(TAB)
  await signInAs('13800138000', 'torvane123')
  await expect(cards(page).first()).toBeVisible()

  await page.getByRole('navigation').getByRole('button', { name: '个人中心' }).tap()
  await button(page, '设置').tap()
  await button(page, '退出登录').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '退出登录' }).tap()
  await page.getByRole('navigation').getByRole('button', { name: '我的策略' }).tap()
  // The first user's cards must be gone as soon as he has signed out, before anybody else signs
  // in.
  await expect(cards(page)).toHaveCount(0)
  await signInAs(other.phone, other.password)
  // This button stands in for an empty list, so finding it shows that the new user has no
  // strategies, and none left over from the first.
  await button(page, '去策略广场看看').tap()
  await expect(page).toHaveURL('/pages/strategy/index')
})

test.describe('on a shaky network', () => {
  // Figures that count up would be read too early.
  test.use({ expectedErrors: [/503/], contextOptions: { reducedMotion: 'reduce' } })

  test('summary and list fail apart, and a failed refresh keeps both and says so', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    // Only the paths of the summary fail. The list of cards comes from elsewhere and has to load
    // regardless.
    await scenario({ service: 'failing', paths: '/api/v1/strategies/my/' })
    await page.goto(TAB)
    await expect(cards(page).first()).toBeVisible()
    const count = await cards(page).count()
    const summary = page.locator('.mine-header')
    await expect(summary.locator('.today dd')).toHaveText('--')
    // The number of open positions isn't among the failing figures, so it has to show beside the
    // dashes.
    await expect(summary).toContainText(/当前持仓 *\d/)
    await scenario({ service: 'up' })
    await button(page, '加载失败，点击重试').tap()
    await expect(summary).not.toContainText('--')
    // It comes last.
    await expect(summary).toContainText(/近30日盈亏 \(USDT\)\s*[+-]?\d/, { useInnerText: true })
    // The text is kept once the summary is complete. Taken earlier, it would lack figures that
    // arrive later, and the comparison after the refresh would fail.
    const before = await summary.innerText()

    // Now everything fails, so whatever is still shown after the pull is what was there before.
    await scenario({ service: 'failing', paths: '/api/v1/' })
    await pullDown(page)
    await expect(page.getByRole('alert')).toContainText('刷新失败')
    await expect(cards(page)).toHaveCount(count)
    await expect(summary).toContainText(before, { useInnerText: true })
  })
})

test('a filter that a link has chosen goes when the user leaves, and all filters with "show all"', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/')
  await page.getByRole('button', { name: /^运行中策略/ }).tap()
  await expect(button(page, '运行中')).toBeVisible()
  // Leaving the tab drops the filter that came with the link. A stopped strategy in the list
  // proves it, as the filter would have hidden it.
  await goTo(page, '首页')
  await goTo(page, '我的策略')
  await expect(cards(page).filter({ hasText: '已停止' })).toBeVisible()

  await page.getByRole('tab', { name: '用户分享' }).tap()
  await button(page, '去策略广场看看').waitFor()
  // A second filter is set on top of the first, so that the button below has two of them to clear.
  await page.locator('.mine-filters .status').tap()
  await page.getByRole('dialog').getByRole('button', { name: '已暂停' }).tap()
  await button(page, '显示全部策略').tap()
  await expect(cards(page).filter({ hasText: '已停止' })).toBeVisible()
})

test('each new strategy is the first in the list', async ({ page, signIn }) => {
  test.slow()
  await signIn()
  await page.goto(TAB)
  const wizard = page.locator('.page:not([inert])')
  // The second round matters: the new one has to go above the strategy created just before, not
  // merely above the old ones.
  for (const name of ['晨跑', '夜跑']) {
    await button(page, '创建策略').tap()
    const sheet = page.getByRole('dialog', { name: '创建策略' })
    await sheet.getByPlaceholder('输入策略模板关键词').fill('均线动量')
    await sheet.getByRole('button', { name: '均线动量' }).first().tap()
    await sheet.getByLabel('策略名称').fill(name)
    await sheet.getByRole('button', { name: '下一步' }).tap()
    for (const step of [1, 2, 3]) {
      // The number of the step is awaited before the tap. Otherwise a quick second tap could hit
      // the button of the step before. Three taps lead from the first step to the fourth, which
      // has the button that creates.
      await expect(wizard).toContainText(`第 ${step} 步，共 4 步`)
      await wizard.getByRole('button', { name: '下一步' }).tap()
    }
    await wizard.getByRole('button', { name: '创建策略', exact: true }).tap()
    await expect(page).toHaveURL(TAB)
    await expect(cards(page).first()).toContainText(name)
    // Nor does it move once the list has renewed itself.
    await page.waitForLoadState('networkidle')
    await expect(cards(page).first()).toContainText(name)
  }
})

test.describe('what was just started is in sight, though the list had been scrolled', () => {
  // The way to a start differs by venue: one confirms and then follows a button to the list, the
  // other goes through steps and gets there by itself. Both have to end on the same tab.
  const STARTS = {
    async weex(page: Page) {
      await cards(page)
        .filter({ has: button(page, '低风险') })
        .getByRole('button', { name: '立即使用' })
        .first()
        .tap()
      await startButton(page).tap()
      await success(page).getByRole('button', { name: '查看我的策略' }).tap()
    },
    async bitget(page: Page) {
      await cards(page).getByRole('button', { name: '启动策略' }).first().tap()
      await toLastStep(page)
      await button(page, '确认启动').tap()
    },
  }

  for (const venue of ['weex', 'bitget'] as const)
    test(`at ${venue}`, async ({ page, signIn }) => {
      await signIn(venue === 'weex' ? null : venue)
      await page.goto(TAB)
      // Until the app knows where the user trades, the other exchange's strategies may show.
      await expect(cards(page).first()).toContainText(venue === 'weex' ? '运行中' : '已启用')
      // Scrolling to the sixth card leaves the list away from its top. Without it, the new card
      // would be in sight anyway.
      await cards(page).nth(5).scrollIntoViewIfNeeded()
      await goTo(page, '策略')
      await STARTS[venue](page)
      await expect(page).toHaveURL(TAB)
      // The new card has a name with 版 in it, a running status and a figure of 0.00, as it has
      // earned nothing yet. The s flag lets the pattern reach across line breaks.
      await expect(cards(page).first()).toContainText(/^.*版.*(运行中|已启用).*0\.00/s)
      // A ratio of 1 asks for the whole card, so one that is half hidden at the top edge fails.
      await expect(cards(page).first()).toBeInViewport({ ratio: 1 })
    })
})
