/*
 * Drives the wizard for strategies and the edit pages through whole journeys, and compares what
 * the app sends with what was typed. Requests are recorded from the start of a test, while routes
 * and scenarios are put in place later, just before the step they are to disturb: a lost answer,
 * an ended login, a lock, a foreign reply. The helpers look at the page that isn't inert, whereas
 * questions and toasts are looked up in the whole document. Reloads and second visits show which
 * drafts are kept and when they are dropped.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'

const top = (page: Page) => page.locator('.page:not([inert])')
const press = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true }).tap()
const next = (page: Page) => press(page, '下一步')
const field = (page: Page, name: string | RegExp) => top(page).getByRole('textbox', { name })
/**
 * Waits until the text is visible and fails at the timeout, so it serves as a check as well as a
 * pause.
 */
const step = (page: Page, text: string) => top(page).getByText(text).waitFor()
const question = (page: Page, name: string) => page.getByRole('alertdialog', { name })
const toast = (page: Page) => page.locator('.toast-place')

/** Collects what is sent to create or change strategies. */
function noteSaves(page: Page) {
  // The caller gets this very list, which goes on filling, so it has to be set up before the first
  // save. It holds requests, whether or not they are answered.
  const sent: Record<string, unknown>[] = []
  page.on('request', (request) => {
    // Matches `strategies/` for a new strategy and `strategies/7001` for a change, but not longer
    // paths such as `strategies/7008/range-grid`.
    if (['POST', 'PUT'].includes(request.method()) && /strategies\/\d*$/.test(request.url()))
      sent.push(request.postDataJSON())
  })
  return sent
}

test('a strategy made from nothing outlasts a reload, and is there once', async ({ page, signIn }) => {
  test.slow()
  const sent = noteSaves(page)
  await signIn()
  await page.goto('/pages/strategy/create-strategy')
  await press(page, '趋势跟踪')
  await field(page, '策略描述').fill('低杠杆\n慢慢来 < 快快来')
  await next(page)
  await step(page, '第 2 步，共 4 步')

  // Makes several fields wrong at once: all messages must appear together, and the focus must go
  // to the first wrong field.
  await field(page, '策略名称').fill('')
  await field(page, '杠杆').fill('2.5')
  await next(page)
  await expect(top(page).getByRole('alert')).toHaveText([
    '请输入策略名称',
    '杠杆须为 1-200 的整数',
    '请输入大于 0 的数字',
  ])
  await expect(field(page, '策略名称')).toBeFocused()
  await field(page, '策略名称').fill('晨跑')
  await field(page, '杠杆').fill('3')
  // A comma counts as the decimal sign: `12,50` has to go out as 12.5.
  await field(page, '下单数量（USDT）').fill('12,50')
  await next(page)
  await step(page, '第 3 步，共 4 步')
  // The final zero shows below that the draft keeps the text as typed. Only the request turns it
  // into the number 1.1.
  await field(page, '止盈ROE').fill('1.10')

  await page.reload()
  await step(page, '第 3 步，共 4 步')
  await expect(field(page, '止盈ROE')).toHaveValue('1.10')
  // A stop loss of 0 means there is none, which is why `tp_sl_mode` is expected to be `tp_only`.
  await field(page, '止损ROE').fill('0')
  await top(page).getByRole('group', { name: '最大订单数' }).getByRole('button', { name: '增加' }).tap()
  await field(page, '连亏保护').fill('4')
  await next(page)
  // The second click must not create a second strategy: the list below has exactly one entry.
  await top(page).getByRole('button', { name: '创建策略', exact: true }).dblclick()

  await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  await expect(page.getByText('晨跑')).toBeVisible()
  expect(sent).toEqual([
    expect.objectContaining({
      name: '晨跑',
      description: '低杠杆\n慢慢来 < 快快来',
      label_ids: [4],
      leverage: 3,
      initial_margin: 12.5,
      take_profit_pct: 1.1,
      stop_loss_pct: 0,
      tp_sl_mode: 'tp_only',
      max_orders_limit: 1,
      run_days: '[1,2,3,4,5,6,7]',
      source: 'user',
    }),
  ])
  // The next one starts from scratch.
  await page.goto('/pages/strategy/create-strategy')
  await step(page, '第 1 步，共 4 步')
  await expect(field(page, '策略描述')).toHaveValue('')
})

test('a login that runs out at the last step changes none of the settings', async ({
  page,
  signIn,
  scenario,
}) => {
  const sent = noteSaves(page)
  await signIn()
  // Its coin can't be traded in the mode of its author.
  await page.goto('/pages/strategy/create-strategy?id=2030')
  for (const number of [1, 2, 3]) {
    await step(page, `第 ${number} 步，共 4 步`)
    await next(page)
  }
  await step(page, '第 4 步，共 4 步')
  // Ends the login only now, after the steps have loaded what they need, so that the save is what
  // meets the refusal.
  await scenario({ login: 'ended' })
  await press(page, '创建策略')
  await expect(page).toHaveURL('/pages/login/index')
  // Has to come before the new login, because the sandbox refuses even fresh tokens while the
  // scenario is `ended`.
  await scenario({ login: 'valid' })
  await field(page, '邮箱/手机号').fill('13800138000')
  await page.getByLabel('密码', { exact: true }).fill('torvane123')
  await press(page, '登录')
  await step(page, '第 4 步，共 4 步')
  await press(page, '创建策略')
  await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  // Looks at the last request only, since the attempt with the ended login may be in the list too.
  expect(sent.at(-1)).toMatchObject({ trade_mode: 'isolated_combined' })
})

test.describe('when the line is cut', () => {
  // Chromium reports these for aborted requests and for those made offline, and both are caused on
  // purpose here.
  test.use({ expectedErrors: [/ERR_FAILED|ERR_INTERNET_DISCONNECTED/] })

  test('a strategy of the library is rebuilt once, whatever became of the answer', async ({
    page,
    context,
    signIn,
  }) => {
    test.slow()
    const sent = noteSaves(page)
    await signIn()
    await page.goto('/pages/strategy/personal-strategy')
    await press(page, '创建策略')
    await page.getByPlaceholder('输入策略模板关键词').fill('均线动量')
    await page.getByRole('button', { name: /^均线动量 · 稳健版/ }).tap()
    await page.getByLabel('策略名称', { exact: true }).fill('晚风')
    await next(page)
    await step(page, '第 1 步，共 4 步')
    await next(page)
    await field(page, '杠杆').fill('4')
    await next(page)
    await step(page, '第 3 步，共 4 步')
    // The phone's back button goes back one step.
    await page.goBack()
    await step(page, '第 2 步，共 4 步')
    await expect(field(page, '杠杆')).toHaveValue('4')
    // Twice, from step 2 to step 4, as going back has cost one step.
    await next(page)
    await next(page)

    await context.setOffline(true)
    await press(page, '创建策略')
    await expect(top(page).getByRole('alert')).toBeVisible()
    await context.setOffline(false)
    // Nothing may have left the page while it was offline. This also keeps the list empty for the
    // count at the end.
    expect(sent).toEqual([])

    // The service gets the next one, but its answer is lost, and then the network is gone for a while.
    await page.route(
      /strategies\/$/,
      async (route) => {
        // Lets the service do its work first, so the strategy exists although the page never sees
        // the reply.
        await route.fetch()
        // Comes before the abort, so that the page is already offline when it learns of the
        // failure and can't ask at once what became of the strategy.
        await context.setOffline(true)
        await route.abort()
      },
      { times: 1 },
    )
    await press(page, '创建策略')
    await expect(toast(page)).toContainText('“创建策略”还没有收到回复')
    await context.setOffline(false)
    await expect(page).toHaveURL('/pages/strategy/personal-strategy')
    await expect(page.getByText('晚风')).toHaveCount(1)
    // A single request means the app found the strategy by itself once the network was back,
    // instead of sending it again.
    expect(sent).toMatchObject([{ name: '晚风', template_id: expect.any(Number), leverage: 4 }])
  })

  // The typed values end in a zero, so comparing them as text with a stored number would fail:
  // `4.50` is not `4.5`, though the value is the same.
  for (const [kind, url, name, typed, button] of [
    ['strategy', 'edit-strategy?id=7004', '止盈ROE', '4.50', '确认修改'],
    ['martingale', 'martingale-edit?id=7007', '止盈', '12.50', '保存'],
    ['range grid', 'range-grid-edit?strategyId=7008', '共享保证金上限', '700.50', '保存配置'],
  ] as const)
    test(`an edit of a ${kind} whose answer is lost counts as saved, however the service writes it`, async ({
      page,
      signIn,
    }) => {
      await signIn()
      await page.goto(`/pages/strategy/${url}`)
      // Only this kind is edited in the wizard, where the field is on the second step and the
      // button on the third. The other two have everything on one page.
      if (kind === 'strategy') await next(page)
      await field(page, name).fill(typed)
      if (kind === 'strategy') await next(page)
      // Without a limit on the times, every PUT loses its answer. The success message can
      // therefore only rest on what other requests, which pass through, tell about the strategy.
      await page.route(/strategies\/\d+(\/range-grid)?$/, async (route) => {
        if (route.request().method() !== 'PUT') return route.fallback()
        await route.fetch()
        await route.abort()
      })
      await press(page, button)
      await expect(toast(page)).toContainText(/修改成功|已保存/)
    })
})

test('an edit of a running strategy sends what was edited, and pauses it where it must', async ({
  page,
  signIn,
}) => {
  test.slow()
  const sent = noteSaves(page)
  await signIn()
  // Its pair is no longer offered, and another one only has combined positions.
  await page.route(/open-symbol-options/, (route) =>
    route.fulfill({ json: { code: 0, data: [{ symbol: 'ETH/USDT', supports_separated_mode: false }] } }),
  )
  // Starts from the detail page, because a successful save is expected to lead back there.
  const edit = async () => {
    await page.goto('/pages/strategy/my-strategy-detail?id=7001')
    await press(page, '编辑')
    await step(page, '第 1 步，共 3 步')
  }
  await edit()
  await expect(top(page).getByRole('button', { name: /^币种 BTC\/USDT/ })).toBeVisible()
  await expect(top(page).getByRole('alert')).toContainText('已不再提供')
  // The coin that is no longer offered is only pointed out. It doesn't block the edit of a
  // strategy that already has it.
  await next(page)
  await field(page, '止损ROE').fill('2.25')
  await next(page)
  await press(page, '确认修改')
  await expect(toast(page)).toContainText('修改成功')
  await expect(page).toHaveURL(/my-strategy-detail/)
  expect(sent).toEqual([expect.objectContaining({ stop_loss_pct: 2.25 })])
  // Take profit, stop loss and their mode go together even if one of them changed. Everything
  // else, the coin included, stays out of the request.
  expect(Object.keys(sent[0]!).sort()).toEqual(['stop_loss_pct', 'take_profit_pct', 'tp_sl_mode'])

  await edit()
  // Unlike the stop loss, the leverage can't be changed while the strategy runs, so this save has
  // to ask for a pause.
  await field(page, '杠杆').fill('7')
  await next(page)
  await next(page)
  await press(page, '确认修改')
  await expect(top(page).locator('main')).toHaveAttribute('inert')
  // Cancelling neither pauses nor saves: the strategy still runs, and no request is added to the
  // list.
  await question(page, '需要先暂停策略').getByRole('button', { name: '取消' }).tap()
  await expect(top(page).getByText('策略运行中')).toBeVisible()

  // Between the pause and the save, a hotel's network wants him to sign in.
  const save = /strategies\/7001$/
  // The reply has status 200 but isn't the service's JSON, so a check of the status alone would
  // take it for a success. Other methods pass, which keeps reading the strategy possible.
  await page.route(save, (route) =>
    route.request().method() === 'PUT' ? route.fulfill({ body: 'Welcome' }) : route.fallback(),
  )
  await press(page, '确认修改')
  await question(page, '需要先暂停策略').getByRole('button', { name: '暂停并继续' }).tap()
  // Declines to resume after the failure, so the strategy stays paused for the next attempt.
  await question(page, '保存失败').getByRole('button', { name: '暂不恢复' }).tap()
  await expect(top(page).getByText('策略运行中')).toHaveCount(0)
  await page.unroute(save)
  // No question about a pause this time, as it is paused already. After the save he is asked
  // whether to resume.
  await press(page, '确认修改')
  await question(page, '参数已保存').getByRole('button', { name: '恢复运行' }).tap()
  await expect(toast(page)).toContainText('策略已恢复运行')
  await expect(page).toHaveURL(/my-strategy-detail/)
  // Leaves out the save of the first edit. Of the two that remain, one got the foreign reply and
  // one reached the service.
  expect(sent.slice(1)).toEqual([{ leverage: 7 }, { leverage: 7 }])
})

test('a copy of a grid needs no price range, but a coin that is still offered', async ({ page, signIn }) => {
  await signIn()
  await page.route(/open-symbol-options/, (route) =>
    route.fulfill({ json: { code: 0, data: [{ symbol: 'ETH/USDT' }] } }),
  )
  await page.goto('/pages/strategy/create-strategy?id=2002&name=我的网格')
  await next(page)
  await expect(field(page, '价格上限')).toHaveValue('')
  // Stays on step 2. The only alert is about the coin, so the empty price limit is accepted.
  await next(page)
  await step(page, '第 2 步，共 4 步')
  await expect(top(page).getByRole('alert')).toHaveText('已不再提供，请选择其他币种')
  await press(page, '币种 SOL/USDT')
  await page.getByRole('button', { name: /^ETH\/USDT/ }).tap()
  await next(page)
  await step(page, '第 3 步，共 4 步')
})

test('what was typed in an edit waits for the user, who may discard it', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/strategy/edit-strategy?id=7009')
  await field(page, '杠杆').fill('9')
  // Leaves without saving, so the 9 can only come back from a kept draft.
  await press(page, '返回')
  await page.goto('/pages/strategy/edit-strategy?id=7009')
  await expect(field(page, '杠杆')).toHaveValue('9')
  await step(page, '已恢复上次未保存的内容')

  // Changes the same field on the service while the draft still holds 9, which makes the two
  // disagree.
  await onOtherPhone(page, 'PUT', 'v1/strategies/7009', { leverage: 7 })
  await page.goto('/pages/strategy/edit-strategy?id=7009')
  await step(page, '后来在别处改过：杠杆')
  await press(page, '放弃')
  // Discarding brings the 7 saved elsewhere, not the value this page showed when it was first
  // opened.
  await expect(field(page, '杠杆')).toHaveValue('7')

  const martingale = '/pages/strategy/martingale-edit?id=7007'
  await page.goto(martingale)
  const before = await field(page, '止盈').inputValue()
  await field(page, '止盈').fill('9')
  // Loads the page anew without going back first, so the draft must have been kept while typing.
  await page.goto(martingale)
  await step(page, '已恢复上次未保存的内容')
  await press(page, '放弃')
  await expect(field(page, '止盈')).toHaveValue(before)
})

test('what the platform has locked meanwhile goes back, and the rest can be saved', async ({
  page,
  signIn,
}) => {
  const sent = noteSaves(page)
  await signIn()
  await page.goto('/pages/strategy/edit-strategy?id=7004')
  const leverage = await field(page, '杠杆').inputValue()
  await field(page, '杠杆').fill('9')
  await next(page)
  await field(page, '止损ROE').fill('2.5')
  await next(page)

  // Set only after the wizard has loaded the strategy, so the lock is news to it. Replies to
  // reading and to saving are both altered.
  await page.route(/strategies\/7004$/, async (route) => {
    const reply = await (await route.fetch()).json()
    reply.data.locked_fields = ['leverage']
    await route.fulfill({ json: reply })
  })
  // This attempt must send nothing: it takes back the leverage and says so, and the second press
  // saves the rest.
  await press(page, '确认修改')
  await step(page, '你改过的部分设置已被平台锁定')
  await press(page, '确认修改')
  await expect(toast(page)).toContainText('修改成功')
  expect(sent).toMatchObject([{ stop_loss_pct: 2.5 }])
  expect(sent[0]).not.toHaveProperty('leverage')
  await page.goto('/pages/strategy/edit-strategy?id=7004')
  // The leverage now stands as plain text with its old value, because the route still reports it
  // as locked.
  await expect(top(page).getByText(`${leverage}x`, { exact: true })).toBeVisible()
})

test('a strategy that builds its position in steps never gets into the wizard', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/strategy/edit-strategy?id=7007')
  await expect(page).toHaveURL(/martingale-edit\?id=7007/)
  await page.goto('/pages/strategy/edit-strategy?id=7008')
  await expect(page).toHaveURL(/range-grid-edit\?id=7008/)
  // Creating from such a template leads to its detail page instead of an editor.
  await page.goto('/pages/strategy/create-strategy?id=2049')
  await expect(page).toHaveURL(/strategy\/detail\?id=2049/)
})

test('settings come from the pages of the app, not from an address', async ({ page, signIn }) => {
  await signIn()
  // Even a well-formed draft in the address must not fill in settings. The page treats it as a
  // plan that isn't on this device and offers no way on.
  const draft = JSON.stringify({ symbol: 'DOGE/USDT', leverage: '125' })
  await page.goto(`/pages/strategy/create-strategy?name=Gift&draft=${encodeURIComponent(draft)}`)
  await expect(top(page)).toContainText('这份 AI 方案已不在本机')
  await expect(top(page).getByRole('button', { name: '下一步' })).toBeHidden()
})
