/*
 * Browser tests that drive a strategy's launch wizard, start confirmation and edit form, and check
 * both what the screen says and what the page sends. Each test signs in, opens a strategy through
 * openWizard, a direct address or the personal list, and works in dialogs found by their
 * accessible names. Tests that count starts call noteBodies before they act, because it hears just
 * the requests made after it is attached. Its array goes on filling while the test runs, so its
 * length at a given moment tells whether a tap has sent something. Scenarios, route handlers and a
 * second page change the service's answers midway, so it matters at which step they are put in.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { toLastStep } from './start'

const PLAZA = '/pages/strategy/index'
const MINE = '/pages/strategy/personal-strategy'

/**
 * The exact match matters because the labels contain one another: '启动' is also part of '启动策略' and
 * '确认启动'. The place can be the page, a card or a dialog, which narrows the search further.
 */
const button = (place: Page | Locator, name: string) => place.getByRole('button', { name, exact: true })
const sheet = (page: Page, title: string) => page.getByRole('dialog', { name: title, exact: true })
/**
 * Pages marked inert are left out, so a card of the same name on a page underneath isn't taken. If
 * the page in front has several, the first one counts.
 */
const cardOf = (page: Page, name: string) =>
  page.locator('.page:not([inert])').getByRole('article', { name, exact: true }).first()

/** Opens a strategy's launch, and returns the strategy's name. The usual one's orders have a cost. */
async function openWizard(page: Page, name = '均价回归 · 平衡版'): Promise<string> {
  // This is a full page load, so a second call within a test also drops whatever the app held in
  // memory.
  await page.goto(PLAZA)
  await expect(page.getByText('当前交易所：Bitget')).toBeVisible()
  await page.getByRole('tab', { name: '广场' }).tap()
  await page.getByPlaceholder('搜索名称').fill(name)
  // The name matches as a substring here, and cards that aren't visible are dropped. The tap below
  // fails if more than one button is left, as Playwright acts on a single match only.
  const card = page.getByRole('article', { name }).filter({ visible: true })
  await button(card, '启动策略').tap()
  await expect(sheet(page, '启动策略')).toContainText('使用账户：Bitget 主账户')
  return name
}

/** Collects what is sent to launch or to edit. */
function noteBodies(page: Page) {
  // The caller gets this very array while it is still empty, and later requests are pushed into
  // it. Compare it only after waiting for something on screen that follows the request.
  const sent: unknown[] = []
  page.on('request', (request) => {
    // The address is matched up to the action word and not to its end, so
    // /api/bg/v1/strategies/x/start counts, with or without a query. Requests that only read are
    // kept out by the method.
    const isSent = request.method() === 'POST' && /\/api\/bg\/.*\/(start|edit-apply)/.test(request.url())
    // A body is noted when the request leaves, not when it succeeds. Refused launches and lost
    // replies therefore count too, and some tests below rely on that.
    if (isSent) sent.push(request.postDataJSON())
  })
  return sent
}

test('a strategy is launched as the user sets it up, and its limits change while it runs', async ({
  page,
  signIn,
}) => {
  // Triples the time limit, as this test goes through a launch, a reload and an edit in one run.
  test.slow()
  const sent = noteBodies(page)
  await signIn('bitget')
  const name = await openWizard(page)
  const wizard = sheet(page, '启动策略')

  // Another coin has its own limits, and a wrong value keeps the wizard from going on.
  await wizard.getByRole('button', { name: /^币种/ }).tap()
  await sheet(page, '币种').getByRole('button', { name: 'ETH/USDT' }).tap()
  await expect(wizard).toContainText('当前币种支持 1–50 倍杠杆')
  const leverage = wizard.getByRole('textbox', { name: '杠杆' })
  // 51 is the first whole number above the range of 1 to 50 that the wizard has just shown for
  // this coin.
  await leverage.fill('51')
  await button(wizard, '下一步').tap()
  await expect(wizard.getByRole('alert')).toHaveText('超出当前币种允许的杠杆范围')
  await expect(leverage).toBeFocused()
  await leverage.fill('7')

  // More than the account has is said before anything starts.
  const cost = wizard.getByRole('textbox', { name: '每次开仓成本' })
  // The hint has to follow the field itself: it comes with 90000 and goes with 100, with no tap on
  // the next step in between.
  await cost.fill('90000')
  await expect(wizard).toContainText('不够开仓')
  await cost.fill('100')
  await expect(wizard).not.toContainText('不够开仓')

  // The phone closes the app behind the user's back.
  await openWizard(page)
  // The page was loaded anew, so the 7 can only come from a saved draft. The wizard and leverage
  // locators still work, since they are looked up again at each use.
  await expect(wizard).toContainText('已恢复上次未保存的内容')
  await expect(leverage).toHaveValue('7')

  await wizard.getByText('高级设置').tap()
  await wizard.getByRole('group', { name: '当日亏损上限' }).getByText('百分比').tap()
  const loss = wizard.getByRole('textbox', { name: '亏损达到' })
  // Typed key by key, because the field must leave an unfinished number alone. If it turned '12.'
  // into '12', the 5 that follows would make 125 instead of 12.5.
  await loss.pressSequentially('12.')
  await expect(loss).toHaveValue('12.')
  await loss.pressSequentially('5')
  await toLastStep(page)
  await expect(wizard).toContainText('使用账户：Bitget 主账户 · ETH/USDT')
  // The percentages are left open; what counts is that both exits and the reverse signal are named
  // before the start.
  await expect(wizard).toContainText(/盈利达到保证金的 [\d.]+% 或亏损达到 [\d.]+% 时平仓；出现反向信号时/)
  await button(wizard, '确认启动').tap()

  await expect(page).toHaveURL(MINE)
  const card = cardOf(page, name)
  await expect(card).toContainText('ETH/USDT')
  await button(card, '编辑').tap()
  const form = sheet(page, '编辑策略参数')
  await expect(form.getByRole('textbox', { name: '杠杆' })).toHaveValue('7')
  await form.getByText('高级设置').tap()
  await form.getByRole('textbox', { name: '总持仓上限' }).fill('500')
  await button(form, '保存').tap()
  await expect(page.locator('.toast-place')).toContainText('参数已保存')
  await expect(card).toContainText('已启用')

  // The array must have exactly these two entries, a launch and then an edit, while each object
  // may carry more fields than listed. The 12.5 percent typed above arrives as the ratio 0.125,
  // and the amount in USDT is null because the limit was set as a percentage.
  expect(sent).toMatchObject([
    {
      auto_start: true,
      symbol: 'ETHUSDT',
      leverage: 7,
      daily_loss_limit_ratio: '0.125',
      daily_loss_limit_usdt: null,
    },
    {},
  ])
  // The empty object above accepts any body, so this line does the real check: an edit sends the
  // changed field alone, without the leverage of 7 that the form also shows.
  expect(sent[1]).toEqual({ max_total_exposure: '500' })

  // The plaza offers no second start.
  await page.locator('.tab-bar').getByText('策略', { exact: true }).tap()
  await expect(cardOf(page, name)).toContainText('已启用')
})

test('nothing starts that no step has shown: neither what a coin brings late, nor what a later choice changes', async ({
  page,
  signIn,
}) => {
  const sent = noteBodies(page)
  await signIn('bitget')
  // It counts its orders in coins.
  await page.goto('/pages/strategy/detail-bg?bg_strategy_id=official_mean38_LTCUSDT_30m')
  await button(page, '启动策略').tap()
  const wizard = sheet(page, '启动策略')
  const quantity = wizard.getByRole('textbox', { name: '每次开仓数量' })
  await expect(quantity).toHaveValue('10')

  // A promise runs its callback at once, so answer is set before the route can need it. The
  // compiler can't see that, hence the exclamation mark at the call.
  let answer: () => void
  const isAnswered = new Promise<void>((resolve) => (answer = resolve))
  // Set up before the coin is chosen, or its request would slip through. The reply is held until
  // answer is called, which keeps the wizard in its waiting state for the checks below.
  await page.route('**/runtime-options?*DOGE*', async (route) => {
    await isAnswered
    await route.continue()
  })
  await wizard.getByRole('button', { name: /^币种/ }).tap()
  await sheet(page, '币种').getByRole('button', { name: 'DOGE/USDT' }).tap()
  await expect(button(wizard, '下一步')).toHaveAttribute('aria-busy', 'true')
  // The 10 belonged to LTC. It must be gone while the new coin's options are on their way, or it
  // could be launched as an amount of DOGE.
  await expect(quantity).toHaveValue('')
  answer!()
  // At least four digits are asked for, so the old 10 can't pass. The value is then kept to
  // compare it with what is sent.
  await expect(quantity).toHaveValue(/^\d{4,}$/)
  const coins = await quantity.inputValue()
  await button(wizard, '下一步').tap()
  // Read from the step as the user sees it, in percent. Take profit comes before stop loss, and
  // the comparison at the end depends on that order.
  const exits = [
    await wizard.getByRole('textbox', { name: '止盈' }).inputValue(),
    await wizard.getByRole('textbox', { name: '止损' }).inputValue(),
  ]
  await button(wizard, '上一步').tap()
  await expect(wizard).toContainText(/投入资金每单 [\d,]+ DOGE ≈ \d+\.\d\d USDT，最多 3 单 · 10x/)
  await toLastStep(page)

  await wizard.getByRole('button', { name: /^反向信号动作/ }).tap()
  await sheet(page, '反向信号动作').getByRole('radio', { name: '平仓并反手' }).tap()
  await wizard.getByRole('button', { name: /^反手方式/ }).tap()
  await sheet(page, '反手方式').getByRole('radio', { name: '部分反手' }).tap()
  await wizard.getByRole('textbox', { name: '反手比例' }).fill('0.5')
  await wizard.getByRole('textbox', { name: '反手等待有效期（秒）' }).fill('30')
  await button(wizard, '确认启动').tap()
  // The late choice of a partial reversal also affects the position mode, so the first
  // confirmation leads back to what has changed. Only the second one sends a launch, which is why
  // one entry is expected below.
  await expect(wizard).toContainText('请再确认一遍：持仓方式')
  await toLastStep(page)
  await button(wizard, '确认启动').tap()
  await expect(page).toHaveURL(MINE)
  expect(sent).toMatchObject([
    {
      symbol: 'DOGEUSDT',
      sizing_mode: 'quantity',
      position_actions: { position: { mode: 'hedge_independent' }, reverse: { mode: 'partial' } },
    },
  ])
  const [{ fixed_qty, position_actions }] = sent as [
    { fixed_qty: string; position_actions: { exit: { params: object } } },
  ]
  // Both sides are compared as numbers, so a different spelling such as 1000 and 1000.0 makes no
  // difference.
  expect(Number(fixed_qty)).toBe(Number(coins))
  // The screen shows percent and the request carries fractions, so a 5 in the field has to be sent
  // as 0.05. The values are taken in the order of their keys, and a third parameter would fail the
  // check.
  expect(Object.values(position_actions.exit.params).map(Number)).toEqual(exits.map((it) => Number(it) / 100))
})

test('a stop loss that has changed since it was seen is shown before anything starts', async ({
  page,
  signIn,
}) => {
  const sent = noteBodies(page)
  await signIn('bitget')
  await openWizard(page)
  await toLastStep(page)
  // Put in after the last step is reached, so the wizard has already shown the old stop loss. The
  // real answer is fetched and one value in it replaced; status and headers stay as they were.
  await page.route('**/runtime-options?*', async (route) => {
    const response = await route.fetch()
    const body = await response.text()
    await route.fulfill({ response, body: body.replace(/("stop_loss_margin_ratio":)"[^"]*"/, '$1"0.9"') })
  })
  const wizard = sheet(page, '启动策略')
  await button(wizard, '确认启动').tap()
  await expect(wizard).toContainText('尚未启动')
  await expect(wizard).toContainText('请再确认一遍：止损')
  // The altered ratio of 0.9 appears as 90 percent in the field, which shows that the wizard took
  // over the new value and did not just warn.
  await expect(wizard.getByRole('textbox', { name: '止损' })).toHaveValue('90')
  // The tap on confirm has sent nothing so far. The launch leaves only after the user has passed
  // the step with the new value and confirmed again.
  expect(sent).toEqual([])
  await button(wizard, '下一步').tap()
  await button(wizard, '确认启动').tap()
  await expect(page).toHaveURL(MINE)
  expect(sent).toHaveLength(1)
})

test('a launch goes to no other account than the user has seen, unless he agrees', async ({
  page,
  signIn,
}) => {
  const sent = noteBodies(page)
  await signIn('bitget')
  await openWizard(page)
  const wizard = sheet(page, '启动策略')
  await toLastStep(page)
  // The account is removed behind this page's back, so the wizard goes on showing it until the
  // launch is refused.
  await onOtherPhone(page, 'DELETE', 'bg/v1/accounts/61?force=true')
  await button(wizard, '确认启动').tap()
  await expect(wizard).toContainText('主账户 已解绑，没有启动')
  // The refused launch is the one request counted here. The length must still be 1 after the
  // question is cancelled, which proves that asking sends nothing.
  expect(sent).toHaveLength(1)

  const question = page.getByRole('alertdialog', { name: '确认切换账户' })
  await button(wizard, '确认启动').tap()
  await expect(question).toContainText('不是刚才显示的账户')
  await question.getByRole('button', { name: '取消' }).tap()
  await expect(question).toBeHidden()
  await expect(button(wizard, '确认启动')).toBeVisible()
  expect(sent).toHaveLength(1)

  await button(wizard, '确认启动').tap()
  await question.getByRole('button', { name: '确定' }).tap()
  await expect(page).toHaveURL(MINE)
  // The first entry is the refused launch on account 61, the second the one the user agreed to on
  // account 62.
  expect(sent).toMatchObject([{ credential_id: 61 }, { credential_id: 62 }])
})

test('what was only created shows what goes in before its first start', async ({ page, signIn }) => {
  const sent = noteBodies(page)
  await signIn('bitget')
  await page.goto(MINE)
  // Until the app knows where the user trades, the other exchange's strategies may show there.
  await expect(page.getByRole('article').first()).toContainText('已启用')
  const card = page
    .getByRole('article')
    .filter({ has: button(page, '启动') })
    .first()
  // The name is read before the start. The locator above looks for a card with a start button, so
  // once this one runs it may point to another card.
  const name = (await card.getAttribute('aria-label')) ?? ''
  await button(card, '启动').tap()
  const confirmation = sheet(page, '确认启动')
  await expect(confirmation).toContainText('投入资金每单 300 USDT，最多 3 单 · 10x')
  await expect(confirmation).toContainText('止损比例5%')
  // Opening the confirmation must not start anything; the request may leave only with the second
  // tap.
  expect(sent).toEqual([])
  await button(confirmation, '启动').tap()
  await expect(cardOf(page, name)).toContainText('已启用')
  expect(sent).toEqual([{ credential_id: 61 }])
})

test.describe('with its positions in mind', () => {
  test.use({ keepsPositions: false })

  test('an edit that leaves the strategy paused says so, and lets it run again', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn('bitget')
    await scenario({ edit: 'stuck' })
    await page.goto(MINE)
    const card = page.getByRole('article').filter({ hasText: '已启用' }).first()
    // Kept because the card was found by its running state. After the pause that search would lead
    // to a different card, while the name still leads to this one.
    const name = (await card.getAttribute('aria-label')) ?? ''
    await button(card, '编辑').tap()
    const form = sheet(page, '编辑策略参数')
    await form.getByRole('textbox', { name: '杠杆' }).fill('3')
    await button(form, '保存').tap()
    const box = page.getByRole('alertdialog', { name: '保存失败' })
    await expect(box).toContainText('修改未生效，策略已暂停')
    await button(box, '恢复运行').tap()
    // Resuming leaves the form open with the unsaved 3 in it, so the same save can be tried again
    // below.
    await expect(form).toContainText('策略运行中')
    await expect(form.getByRole('textbox', { name: '杠杆' })).toHaveValue('3')

    // Whoever leaves it paused hears what is still open.
    await button(form, '保存').tap()
    await button(box, '暂不恢复').tap()
    await button(page.getByRole('alertdialog', { name: '已暂停，还有持仓' }), '先不平仓').tap()
    await button(form, '取消').tap()
    // The edit never took effect, so the form still differs from what is stored, and leaving it
    // has to be confirmed.
    await button(page, '放弃修改').tap()
    await expect(cardOf(page, name)).toContainText('已暂停')
  })
})

test('an edit outlives a login that ends at its save', async ({ page, signIn, scenario }) => {
  await signIn('bitget')
  await page.goto(MINE)
  const card = page.getByRole('article').filter({ hasText: '已启用' }).first()
  const name = (await card.getAttribute('aria-label')) ?? ''
  await button(card, '编辑').tap()
  const form = sheet(page, '编辑策略参数')
  const leverage = form.getByRole('textbox', { name: '杠杆' })
  await leverage.fill('3')
  // The login ends only after the field is filled, so the save is what runs into it.
  await scenario({ login: 'ended' })
  await button(form, '保存').tap()
  await expect(page).toHaveURL('/pages/login/index')
  await scenario({ login: 'valid' })
  await page.getByRole('textbox', { name: '邮箱/手机号' }).fill('13800138000')
  await page.getByLabel('密码', { exact: true }).fill('torvane123')
  await button(page, '登录').last().tap()
  // The test itself doesn't go back to the form. The app has to return there after the login and
  // bring the 3 with it.
  await expect(leverage).toHaveValue('3')
  await button(form, '保存').tap()
  await expect(cardOf(page, name)).toContainText('3x')
})

test('an edit starts nothing that was paused meanwhile', async ({ page, signIn }) => {
  await signIn('bitget')
  await page.goto(MINE)
  const running = page.getByRole('article').filter({ hasText: '已启用' }).first()
  const name = (await running.getAttribute('aria-label')) ?? ''
  await button(running, '编辑').tap()
  const form = sheet(page, '编辑策略参数')
  await form.getByRole('textbox', { name: '杠杆' }).fill('3')

  // A second page in the same context shares cookies and storage, and so the login. It pauses the
  // strategy while the first page still has the form open from when it ran.
  const other = await page.context().newPage()
  await other.goto(MINE)
  await button(cardOf(other, name), '暂停').tap()
  await expect(cardOf(other, name)).toContainText('已暂停')
  await other.close()

  await button(form, '保存').tap()
  await expect(page.getByText('策略当前处于暂停状态')).toBeVisible()
  // Declining to resume must not undo the edit: the card shows the new 3x and stays paused.
  await button(page, '暂不恢复').tap()
  await expect(cardOf(page, name)).toContainText('3x')
  await expect(cardOf(page, name)).toContainText('已暂停')
})

test('a link to Bitget leads on to its tabs, also for who trades elsewhere', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await scenario({ account: 'unbound' })
  // The link is opened directly, after a sign-in that names no exchange, so the app has to get
  // from here to the right tabs by itself.
  await page.goto('/pages/strategy/my-strategy-detail-bg?instance_id=bgi-1003')
  await button(page, '恢复').tap()
  await button(page, '绑定账户').tap()
  await expect(page.locator('.page:not([inert])').getByText('交易授权')).toBeVisible()
})

test.describe('without an answer', () => {
  // An aborted route reaches the browser as ERR_FAILED, which this test brings about on purpose.
  test.use({ expectedErrors: [/ERR_FAILED/] })

  test('a launch that has got through all the same is told as done, and not offered again', async ({
    page,
    signIn,
  }) => {
    const sent = noteBodies(page)
    await signIn('bitget')
    // The service takes it, but its reply is lost.
    await page.route(/\/strategies\/[^/]+\/start$/, async (route) => {
      // The pattern ends at /start, so other requests about the strategy pass untouched. The fetch
      // has to come before the abort, or the service would never receive the launch.
      await route.fetch()
      await route.abort()
    })
    const name = await openWizard(page)
    await toLastStep(page)
    await button(page, '确认启动').tap()
    await expect(sheet(page, '启动策略')).toBeHidden()
    await expect(page).toHaveURL(MINE)
    await expect(cardOf(page, name)).toContainText('已启用')
    await page.locator('.tab-bar').getByText('策略', { exact: true }).tap()
    // The card has to be there first, because the check for a hidden button would also pass if the
    // card were missing.
    await expect(cardOf(page, name)).toBeVisible()
    await expect(button(cardOf(page, name), '启动策略')).toBeHidden()
    // One entry means the app did not send the launch again after the lost reply.
    expect(sent).toHaveLength(1)
  })
})
