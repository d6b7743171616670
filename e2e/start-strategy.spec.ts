/*
 * Takes the three-step start form from an address with a strategy's id to the success dialog,
 * including detours and failures on the way. Where the sent settings matter, noteStarts listens
 * from the beginning and its array grows with each start, so a test can check both that nothing
 * has left yet and what left in the end. Calls to scenario change how the service behaves from
 * then on, so they stand before the step that is to feel it. The form's steps are reached only by
 * going through the earlier ones or by returning to settings that were kept.
 */
import type { Page } from '@playwright/test'
import { answer, heading } from './answers'
import { expect, test } from './fixtures'
import { acceptButton, confirmation, noteStarts, setUpButton, success } from './start'

const openStart = (page: Page, id: number) => page.goto(`/pages/strategy/start-strategy?id=${id}`)
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()
const next = (page: Page) => press(page, '下一步')
const start = (page: Page) => press(page, '启动策略')
const field = (page: Page, name: string | RegExp) => page.getByRole('textbox', { name })

/**
 * The first button is matched by the beginning of its name alone, so this works whatever follows
 * it. The method itself needs its exact name.
 */
async function chooseMethod(page: Page, method: string) {
  await page.getByRole('button', { name: /^开仓方式/ }).tap()
  await press(page, method)
}

test('a strategy starts with the number of contracts that the user has typed', async ({ page, signIn }) => {
  // Only requests made after this call are collected, so it comes before anything that could send
  // a start.
  const sent = noteStarts(page)
  await signIn()
  await openStart(page, 2002)
  await expect(field(page, '下单数量（USDT）')).toHaveValue('100')
  await chooseMethod(page, '按张')
  // 100 USDT aren't 100 contracts.
  await expect(field(page, '下单张数')).toHaveValue('')
  await field(page, '杠杆').fill('0')
  await next(page)
  // A list of texts asks for exactly these alerts in this order: 0 lies below the range of 1-200,
  // and the number of contracts is still empty. The focus then goes to the first field that is
  // wrong.
  await expect(page.getByRole('alert')).toHaveText(['杠杆须为 1-200 的整数', '请输入大于 0 的数字'])
  await expect(field(page, '杠杆')).toBeFocused()
  await field(page, '杠杆').fill('7')
  await field(page, '下单张数').fill('50')
  await next(page)
  // A decimal comma is taken like a point: "2,5" leaves as the number 2.5.
  await field(page, '止损ROE').fill('2,5')
  await page.getByRole('radio', { name: /^信号平仓/ }).tap()
  await next(page)
  await page.getByRole('radio', { name: /^自定义交易时段/ }).tap()
  await press(page, '工作日')
  // A contract is 0.01 SOL.
  await expect(page.locator('.sum-line')).toHaveText(/投入资金\s*50 张 ≈ \d+\.\d\d USDT · 7x/)
  await start(page)
  await acceptButton(page).tap()
  await success(page).getByRole('button', { name: '查看我的策略' }).tap()
  await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  // The list must have exactly one entry, so a second start would fail here, while further
  // properties in the entry are allowed. The margin is null because the order is counted in
  // contracts, and the days travel as text, not as an array.
  expect(sent).toMatchObject([
    {
      symbol: 'SOL/USDT',
      leverage: 7,
      order_quantity_unit: 'contracts',
      order_quantity_value: 50,
      initial_margin: null,
      stop_loss_pct: 2.5,
      exit_execution_mode: 'signal_close',
      run_days: '[1,2,3,4,5]',
      run_time_start: '08:45',
    },
  ])
})

test('a shared strategy starts with a share of the balance, what its author has locked, and the tick', async ({
  page,
  signIn,
}) => {
  const sent = noteStarts(page)
  await signIn()
  await openStart(page, 3004)
  await page.getByText('BNB/USDT', { exact: true }).tap()
  await expect(page.locator('.toast-place')).toContainText('锁定')
  // Locked leverage has no field to edit, yet the start still has to carry it, as the 5 in the
  // sent settings shows.
  await expect(field(page, '杠杆')).toHaveCount(0)
  await chooseMethod(page, '按百分比')
  await press(page, '25%')
  const amount = Number(await field(page, '下单数量（USDT）').inputValue())
  // At 25%, an amount above 1000 takes a balance above 4000 USDT. It is kept to be compared with
  // the amount in the last step.
  expect(amount).toBeGreaterThan(1000)
  await next(page)
  await next(page)
  const summary = page.locator('.sum-line strong')
  await start(page)
  await expect(page.getByRole('alert')).toContainText('请先勾选')
  // The alert alone wouldn't prove that the start was held back, so the requests are checked as
  // well.
  expect(sent).toEqual([])
  await page.getByRole('checkbox').check()
  await start(page)
  // Another strategy runs on this pair with 10x.
  await press(page, '继续启动')
  await expect(success(page)).toBeVisible()
  expect(sent).toMatchObject([
    { leverage: 5, order_quantity_unit: 'quote', order_quantity_percent: 25, accept_user_share_risk: true },
  ])
  // The balance moves with the market, but the amount in the last step is the one that is sent.
  const shown = Number(/([\d,.]+) USDT/.exec(await summary.innerText())?.[1]?.replace(',', ''))
  // The sent margin may differ from the shown one by less than 0.05, which leaves room for
  // rounding only. The amount of the first step may be off by up to 2%: 2549 against 2500 still
  // passes, 2551 doesn't.
  expect(Number(sent[0]?.initial_margin)).toBeCloseTo(shown, 1)
  expect(Math.abs(shown / amount - 1)).toBeLessThan(0.02)
})

/**
 * One sentence for all places, so that a page wording it differently fails. The gain of 9% is
 * fixed, as no step here changes it, and only the loss varies: ending('5') reads "+9% 或 -5%".
 */
const ending = (loss: string) =>
  `每个仓位盈亏达到保证金的 +9% 或 -${loss}% 时平仓，策略发出信号时会提前平仓。`

test('what closes its positions reads the same before a start, while it is set up, and once it runs', async ({
  page,
  signIn,
}) => {
  // Leaves out pages marked inert, so that the same sentence on a page underneath can't satisfy a
  // check meant for the one on top.
  const top = page.locator('.page:not([inert])')
  await signIn()
  await page.goto('/pages/strategy/detail?id=2002')
  await expect(top.getByText(ending('5'))).toBeVisible()
  await press(page, '启动')
  await acceptButton(page).tap()
  await expect(confirmation(page)).toContainText(`直到您暂停它。${ending('5')}`)
  await setUpButton(page).tap()

  await next(page)
  await expect(top.getByText(ending('5'))).toBeVisible()
  await page.getByRole('radio', { name: /^仅止盈止损/ }).tap()
  // Zero switches the stop loss off. As signals don't close positions in this mode either, both
  // the loss and the part about signals have to leave the sentence.
  await field(page, '止损ROE').fill('0')
  await expect(top.getByText('每个仓位盈亏达到保证金的 +9% 时平仓。没有止损。')).toBeVisible()
  await page.getByRole('radio', { name: /^信号平仓/ }).tap()
  // 4 differs from the default of 5, so the later checks can't pass with the strategy's own
  // settings instead of the user's.
  await field(page, '止损ROE').fill('4')
  await next(page)
  await expect(top.getByText(ending('4'))).toBeVisible()

  await start(page)
  await success(page).getByRole('button', { name: '查看我的策略' }).tap()
  await page.getByRole('article', { name: '趋势突破 · 平衡版' }).getByRole('heading').tap()
  await expect(top.getByText(ending('4'))).toBeVisible()
  await page.getByRole('tab', { name: '策略配置' }).tap()
  // The sentence may be in the document more than once, as on a hidden tab, so only visible ones
  // are counted, and there must be just one.
  await expect(top.getByText(ending('4')).filter({ visible: true })).toHaveCount(1)
})

test('a share of an empty account needs a transfer, and goes on once the money is there', async ({
  page,
  signIn,
  scenario,
}) => {
  // The money is there, but in the funding account, so a share of the futures account comes to
  // nothing and the first step can't be left.
  await scenario({ balance: 'spot' })
  await signIn()
  await openStart(page, 2002)
  await chooseMethod(page, '按百分比')
  await next(page)
  await expect(page.getByRole('alert')).toContainText('请先在 WEEX 将资金从资金账户划转到合约账户')
  await scenario({ balance: 'full' })
  // The page has stayed open and nothing was typed again, so this tap passes only with a newer
  // balance than the one behind the alert.
  await next(page)
  await expect(page.getByText('第 2 步，共 3 步')).toBeVisible()
  await next(page)
  // No percentage was pressed, so the 10% is what this method begins with.
  await expect(page.locator('.sum-line strong')).toHaveText(/^10% ≈ [\d,]+\.\d\d USDT · 10x$/)
})

test('a strategy that leaves by signal starts as it is, on a coin that takes only combined positions', async ({
  page,
  signIn,
}) => {
  const sent = noteStarts(page)
  await signIn()
  await page.goto('/pages/strategy/detail?id=2033')
  // An outer section contains the headings of its inner ones and would match as well, so only
  // nested sections are considered.
  const section = (title: string) =>
    page.locator('section section').filter({ has: page.getByRole('heading', { name: title }) })
  // The s flag lets ".*" run across line breaks, as the values stand in separate rows.
  await expect(section('默认配置')).toContainText(
    /杠杆\s*20倍.*逐仓合仓.*60 USDT，最多 10 单\s*止盈ROE\s*按信号\s*止损ROE\s*按信号/s,
  )
  // Its backtest put in less, and says so.
  await page.getByRole('tab', { name: '回测数据' }).tap()
  await expect(section('核心数据')).toContainText(/杠杆\s*3倍/)

  await openStart(page, 2033)
  await expect(page.getByRole('button', { name: '交易模式 逐仓合仓' })).toBeVisible()
  // Opened a second time because a change kept from the first visit would show up only now,
  // together with the button to discard it.
  await openStart(page, 2033)
  await expect(page.getByRole('button', { name: '交易模式 逐仓合仓' })).toBeVisible()
  // The app changed the mode, not the user, so there is nothing to undo.
  await expect(page.getByRole('button', { name: '放弃' })).toHaveCount(0)
  await next(page)
  // Zero in these fields stands for "by signal" on the detail page, not for closing at 0%.
  await expect(field(page, '止盈ROE')).toHaveValue('0')
  await expect(field(page, '止损ROE')).toHaveValue('0')
  await next(page)
  await start(page)
  await acceptButton(page).tap()
  await expect(success(page)).toBeVisible()
  expect(sent).toMatchObject([{ trade_mode: 'isolated_combined', exit_execution_mode: 'signal_close' }])
  // The keys have to be absent altogether: a property sent as null would still count as present
  // and fail here.
  for (const name of ['take_profit_pct', 'stop_loss_pct', 'tp_sl_mode'])
    expect(sent[0]).not.toHaveProperty(name)
})

test('what was set waits for who leaves the page, the tick for a risk does not', async ({ page, signIn }) => {
  await signIn()
  await openStart(page, 3004)
  const amount = field(page, '下单数量（USDT）')
  // Waiting for the default makes sure that the settings have arrived before 35 replaces it.
  await expect(amount).toHaveValue('100')
  await amount.fill('35')
  await next(page)
  await next(page)
  await page.getByRole('checkbox').check()
  await press(page, '返回')
  // goto loads the whole app again, so the step and the amount can't come from the memory of the
  // page before.
  await openStart(page, 3004)
  await expect(page.getByText('第 3 步，共 3 步')).toBeVisible()
  await expect(page.locator('.sum-line strong')).toHaveText('35 USDT · 5x')
  // Accepting the risk belongs to one visit: the amount comes back, but the tick has to be set
  // anew before a start.
  await expect(page.getByRole('checkbox')).not.toBeChecked()
  await expect(page.getByText('已恢复上次的修改：每单 35 USDT', { exact: true })).toBeVisible()
  // Discarding leads from the third step back to the first, where the default of 100 stands again.
  await press(page, '放弃')
  await expect(amount).toHaveValue('100')
})

test('a pair that is no longer offered stays until another is chosen, and isolated margin stays isolated', async ({
  page,
  signIn,
}) => {
  await signIn()
  await openStart(page, 2039)
  // The form keeps the old pair and warns about it instead of quietly taking another one, so the
  // pair's button still carries its name.
  await expect(page.getByRole('alert')).toContainText('已不再提供')
  await press(page, '币种 ORDI/USDT')
  // Typed in small letters, the code has to find ARB all the same.
  await field(page, '搜索币种名称或代码').fill('arb')
  await page.getByRole('button', { name: /^ARB\/USDT/ }).tap()
  await expect(page.getByRole('alert')).toHaveCount(0)
  await expect(page.getByRole('button', { name: '交易模式 逐仓合仓' })).toBeVisible()
})

test('a start that has to wait for the assessment goes on as it was left', async ({
  page,
  signIn,
  scenario,
}) => {
  // Triples the time limit, as this test passes through the assessment twice and through a login.
  test.slow()
  const sent = noteStarts(page)
  await scenario({ survey: 'open' })
  await signIn()
  await openStart(page, 2002)
  // Waits for the address as well, so that going back or answering afterwards acts on the
  // assessment and not on the form.
  const toAssessment = async () => {
    await press(page, '去测评')
    await expect(page).toHaveURL(/assessment\/question/)
  }
  await field(page, '杠杆').fill('7')
  await next(page)
  await next(page)
  await start(page)
  await acceptButton(page).tap()
  await toAssessment()
  await page.goBack()
  await expect(page.getByText('第 3 步，共 3 步')).toBeVisible()
  // The risk isn't accepted again here, nor after the login further down: the consent given before
  // the first detour still counts.
  await start(page)
  await toAssessment()
  await answer(page, 1, 4)
  await expect(heading(page)).toHaveText(/^1/)
  await page.reload()
  await answer(page, 1, 4)
  await page.getByRole('checkbox').first().tap()
  await press(page, '提交')
  await press(page, '去使用策略')
  await expect(page.getByText('第 3 步，共 3 步')).toBeVisible()
  expect(sent).toEqual([])
  // The browser's own back button finds the page only once.
  expect(await page.evaluate(() => history.state.position)).toBe(0)

  // The login runs out, and after signing in the user goes on from here.
  await scenario({ login: 'ended' })
  // With the login over, this press must lead to the login page without sending a start. The form
  // has to survive that too, so the step and the leverage are checked afterwards.
  await start(page)
  await expect(page).toHaveURL('/pages/login/index')
  await scenario({ login: 'valid' })
  await field(page, '邮箱/手机号').fill('13800138000')
  await page.getByLabel('密码', { exact: true }).fill('torvane123')
  await press(page, '登录')
  await expect(page.getByText('第 3 步，共 3 步')).toBeVisible()
  await start(page)
  await expect(success(page)).toBeVisible()
  // Start was pressed four times in all, but the first three ended at the assessment or the login,
  // so exactly one request may have left.
  expect(sent).toMatchObject([{ leverage: 7 }])
})

test.describe('when the service fails', () => {
  // Covers the answers with 503 and the aborted requests that these tests cause on purpose.
  test.use({ expectedErrors: [/503|ERR_FAILED|Failed to load/] })

  test('nothing starts without its settings, nor twice, and no setting is lost', async ({
    page,
    signIn,
    scenario,
  }) => {
    const sent = noteStarts(page)
    const STRATEGY = '/api/v1/strategies/2002'
    await signIn()
    await scenario({ service: 'failing', paths: STRATEGY })
    await openStart(page, 2002)
    await expect(page.getByText('策略详情加载失败')).toBeVisible()
    // Without the strategy's settings there must be no way forward, since later steps would build
    // on values that nobody has seen.
    await expect(page.getByRole('button', { name: '下一步' })).toHaveCount(0)
    await scenario({ service: 'up' })
    await press(page, '重试')
    await field(page, '杠杆').fill('7')
    await next(page)
    await next(page)

    // This path serves the settings and also takes the start. As nothing is sent below, the
    // failure has to stop the start before its PUT leaves.
    await scenario({ service: 'failing', paths: STRATEGY })
    await start(page)
    await acceptButton(page).tap()
    await expect(page.locator('.toast-place')).toContainText('服务暂时不可用')
    await expect(success(page)).toBeHidden()
    expect(sent).toEqual([])

    // The service gets the next one, but its answer is lost.
    await scenario({ service: 'up' })
    await page.route(/strategies\/2002$/, async (route) => {
      // Reading goes through untouched. For a PUT, fetch delivers the request to the service and
      // abort then drops the answer, so the strategy runs while the page sees a failed call.
      if (route.request().method() !== 'PUT') return route.continue()
      await route.fetch()
      await route.abort()
    })
    // The second press comes while the first is under way and must not send another start. Since
    // the answer to the PUT is lost, the page can report success only after asking for the
    // strategy's state.
    await page.getByRole('button', { name: '启动策略', exact: true }).dblclick()
    await expect(success(page)).toBeVisible()
    expect(sent).toMatchObject([{ leverage: 7 }])
  })

  test('what an earlier tap has started is not told as started with a later amount', async ({
    page,
    signIn,
  }) => {
    const sent = noteStarts(page)
    await signIn()
    await openStart(page, 2002)
    await next(page)
    await next(page)
    // The service gets the start, but neither that answer nor any other arrives.
    await page.route(/strategies\/2002$/, async (route) => {
      if (route.request().method() === 'PUT') await route.fetch()
      // Once a start has been noted, each call to this path is aborted, reading included. Before
      // that they pass, so the form can still load what it needs.
      if (sent.length) await route.abort()
      else await route.continue()
    })
    await start(page)
    await acceptButton(page).tap()
    // With no answer at all the app can't know whether the strategy runs, so it may claim neither
    // success nor failure and sends the user to look.
    await expect(page.locator('.toast-place')).toContainText('请到“我的策略”查看', { timeout: 30_000 })
    await press(page, '上一步')
    await press(page, '上一步')
    await field(page, '下单数量（USDT）').fill('10')
    await next(page)
    await next(page)
    // From here on answers arrive again, and the service already has the start with 100 USDT.
    await page.unroute(/strategies\/2002$/)
    await start(page)
    // The new amount of 10 must not be reported as started. The dialog names the 100 USDT that
    // really run, and the single noted request shows that no second start was sent.
    await expect(success(page)).toContainText(/修改没有生效.*100 USDT/s)
    expect(sent).toHaveLength(1)
  })
})
