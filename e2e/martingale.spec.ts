/*
 * Checks the editor of martingale strategies from three sides: starting one from the library,
 * starting by address with confirmations, and changing one that runs. What the page sends is
 * collected by noteDeeds and compared at the end, so a request too many fails a test as well as a
 * missing one. Drafts have to outlive a reload, and a change made on another phone has to be
 * merged, not overwritten. The last test checks that grids are handed on to their own editor.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { acceptButton, riskSheet, setUpButton, success } from './start'

/** One of the user's own that is running, and one from the library. */
const OWN = 7007
const LIBRARY = 2049

const EDITOR = '/pages/strategy/martingale-edit'
/**
 * Several pages can be in the document at once. The last one is the one opened latest.
 */
const top = (page: Page) => page.locator('.page').last()
const press = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true }).tap()
const field = (page: Page, name: string) => top(page).getByRole('textbox', { name, exact: true })

/** Collects what is sent to save, pause and start strategies. */
function noteDeeds(page: Page) {
  const deeds: { call: string; body: unknown }[] = []
  page.on('request', (request) => {
    // The call is what follows the id: nothing for a save, '/pause' for a pause. An empty text is
    // a match too, hence the comparison with undefined below.
    const call = /\/strategies\/\d+(.*)$/.exec(request.url())?.[1]
    if (call !== undefined && request.method() !== 'GET')
      deeds.push({ call: request.method() + call, body: request.postDataJSON() })
  })
  return deeds
}

test('one of the library starts from its card, with what the user has set', async ({ page, signIn }) => {
  test.slow()
  // The listener hears only requests made after it was added, so it comes before the first step.
  const deeds = noteDeeds(page)
  await signIn()
  await page.goto('/pages/strategy/index')
  await top(page).getByRole('tab', { name: '广场', exact: true }).tap()
  await top(page).getByRole('textbox', { name: '搜索策略' }).fill('阶梯马丁')
  const card = top(page).getByRole('article', { name: '阶梯马丁 · 平衡版' })
  await card.getByRole('button', { name: '立即使用' }).tap()
  await acceptButton(page).tap()
  await setUpButton(page).tap()
  await expect(page).toHaveURL(/martingale-edit\?id=2049&.*mode=start/)

  // 50 USDT don't become 50 % of the account.
  await expect(field(page, '首仓')).toHaveValue('50')
  await press(page, '账户权益百分比')
  await expect(field(page, '首仓')).toHaveValue('1')
  await field(page, '首仓').fill('95')
  // With 95 for the first order, the other steps and the stop add 7.70, which makes 102.70 and
  // exceeds 100.
  await expect(top(page).getByText('= 102.70%（超限！需 ≤ 100%）')).toBeVisible()
  await press(page, '启动')
  await expect(page.getByRole('alert')).toHaveText('各档投入与止损比例合计不能超过 100%')
  // A comma is accepted as the decimal sign: after the reload below, the field shows 1.5.
  await field(page, '首仓').fill('1,5')
  await press(page, '+ 增加一档')
  // The new step is still empty, so the start is refused and the focus goes to the first field
  // that is missing.
  await press(page, '启动')
  await expect(field(page, '第 4 档触发')).toBeFocused()
  await field(page, '第 4 档触发').fill('12')
  await field(page, '第 4 档加仓').fill('2')
  // Removing the first addition moves the others up: the step filled in as the fourth becomes the
  // third. The request below therefore has three thresholds, 5, 9 and 12, and four costs, the
  // first of them for the opening order.
  await press(page, '删除第 1 档加仓')

  // The inputs have to survive this, since they have not been sent yet.
  await page.reload()
  await expect(field(page, '首仓')).toHaveValue('1.5')
  // The two taps of the double click must lead to one start. The list of deeds below has room for
  // a single request.
  await top(page).getByRole('button', { name: '启动', exact: true }).dblclick()
  // Another strategy runs on the same pair with another leverage.
  await page.getByRole('button', { name: '继续启动' }).tap()
  await success(page).getByRole('button', { name: '返回策略广场' }).tap()
  await expect(page).toHaveURL('/pages/strategy/index')
  expect(deeds).toEqual([
    {
      call: 'PUT',
      body: {
        engine: 'martingale',
        leverage: 10,
        accept_user_share_risk: true,
        martingale_config: expect.objectContaining({
          funding: { mode: 'account_percentage', percentage_basis: 'cycle_snapshot' },
          batch_generation: { mode: 'explicit', costs: [1.5, 0.9, 1.2, 2] },
          add_thresholds_pct: [5, 9, 12],
        }),
      },
    },
  ])

  // It is running now: a second start would buy twice.
  await page.goto(`${EDITOR}?id=${LIBRARY}&mode=start`)
  await top(page).getByText('该策略已在运行').waitFor()
  await press(page, '查看我的策略')
  await expect(top(page).getByText('阶梯马丁 · 平衡版')).toBeVisible()
})

test('a start by its address asks for what has not been confirmed', async ({ page, signIn }) => {
  const deeds = noteDeeds(page)
  await signIn()
  // Pretends that another user shares it.
  await page.route(`**/strategies/${LIBRARY}`, async (route) => {
    // Changes go on to the service untouched. Only the answer to a read is altered, so the start
    // at the end is a real one.
    if (route.request().method() !== 'GET') return route.fallback()
    const { data } = await (await route.fetch()).json()
    const shared = { source: 'user', user_id: '20001', marketplace_access: 'public_free' }
    return route.fulfill({ json: { code: 0, data: { ...data, ...shared } } })
  })
  await page.goto(`${EDITOR}?id=${LIBRARY}&mode=start`)
  // With isolated margin, no more can be lost than what goes in.
  await expect(top(page).locator('.martingale-summary')).toContainText(
    /最多投入395 USDT.*最多亏损\s*395 USDT/s,
  )
  await top(page).getByText('高级参数').tap()
  // A limit of 120 takes the place of the 395 that the steps add up to, in what goes in as well as
  // in what can be lost.
  await field(page, '全部档位总成本上限（USDT）').fill('120')
  await expect(top(page).locator('.martingale-summary')).toContainText(
    /最多投入120 USDT.*最多亏损\s*120 USDT/s,
  )
  await expect(top(page).getByRole('status').filter({ hasText: '因此不会开仓' })).toBeVisible()
  await field(page, '全部档位总成本上限（USDT）').fill('')
  await field(page, '杠杆').fill('5')
  // The box has not been ticked, so this start ends in an alert. The alert must be in view, though
  // the button may be far from it.
  await press(page, '启动')
  await expect(page.getByRole('alert')).toBeInViewport()
  await top(page).getByRole('checkbox').check()
  await press(page, '启动')
  await riskSheet(page).waitFor()
  await page.keyboard.press('Escape')
  await expect(riskSheet(page)).toBeHidden()
  // Neither the refused start nor the risk sheet that was closed has sent anything.
  expect(deeds).toEqual([])
  await press(page, '启动')
  await acceptButton(page).tap()
  await expect(success(page)).toBeVisible()
  expect(deeds).toMatchObject([{ call: 'PUT', body: { leverage: 5, accept_user_share_risk: true } }])
})

test('one that runs is paused for another leverage, and runs again', async ({ page, signIn }) => {
  test.slow()
  const deeds = noteDeeds(page)
  await signIn()
  await page.goto(`/pages/strategy/my-strategy-detail?id=${OWN}`)
  await press(page, '编辑')
  await expect(page).toHaveURL(/martingale-edit\?id=7007/)
  // Its exits belong to its amounts; shares of the account come with their own.
  const stop = field(page, '止损占周期权益')
  await press(page, '账户权益百分比')
  await expect(stop).toHaveValue('5')
  await expect(page.locator('.toast-place')).toContainText('已套用推荐默认')
  await press(page, '固定金额')
  await expect(stop).toHaveValue('0.5')
  await field(page, '第 3 档加仓').fill('170.25')
  await field(page, '杠杆').fill('4')
  await page.reload()
  await expect(field(page, '杠杆')).toHaveValue('4')
  // 100 + 150 + 220 + 170.25 = 640.25, which shows that the changed step came back from the draft
  // too.
  await expect(top(page).getByText('4 档合计 640.25 USDT')).toBeVisible()
  // In the meantime its stop is changed on another phone.
  const { martingale_config } = await onOtherPhone(page, 'GET', `v1/strategies/${OWN}`)
  // The rest of the settings is sent back as it was read, so the stop is the one difference that
  // the editor can come across.
  const changed = { ...martingale_config, stop_loss_pct: 7 }
  await onOtherPhone(page, 'PUT', `v1/strategies/${OWN}`, { martingale_config: changed })

  const question = (name: string) => page.getByRole('alertdialog', { name })
  // The first save stops at the alert about the foreign change. The next one accepts it and goes
  // on to the question about the pause.
  await press(page, '保存')
  await expect(page.getByRole('alert')).toContainText(/止损.*已在别处被修改/)
  await press(page, '保存')
  await question('需要先暂停策略').getByRole('button', { name: '取消' }).tap()
  // Cancelling leaves the strategy running and unsaved. The change from the other phone isn't in
  // this list, as it was not sent by this page.
  expect(deeds).toEqual([])
  await press(page, '保存')
  await question('需要先暂停策略').getByRole('button', { name: '暂停并继续' }).tap()
  await question('参数已保存').getByRole('button', { name: '恢复运行' }).tap()
  await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  // The order matters: pause, save, resume. The saved body unites both sides, with the stop of 7
  // from the other phone and the leverage and costs from this one.
  expect(deeds).toMatchObject([
    { call: 'POST/pause' },
    {
      call: 'PUT',
      body: {
        leverage: 4,
        martingale_config: { stop_loss_pct: 7, batch_generation: { costs: [100, 150, 220, 170.25] } },
      },
    },
    { call: 'POST/resume' },
  ])

  await page.goto(`${EDITOR}?id=${OWN}`)
  await expect(field(page, '第 3 档加仓')).toHaveValue('170.25')
  // Once saved, the draft must be gone, or the editor would offer the same changes again.
  await expect(page.getByText('项修改未保存')).toHaveCount(0)
  await page.goto(`/pages/strategy/my-strategy-detail?id=${OWN}`)
  await top(page).getByRole('tab', { name: '策略配置' }).tap()
  await expect(top(page).getByText('100 USDT / 150 USDT / 220 USDT / 170.25 USDT')).toBeVisible()
  await expect(top(page).getByText('投入资金')).toHaveCount(0)
})

test('a range grid gets into its own editor, in the same mode', async ({ page, signIn }) => {
  await signIn()
  await page.goto(`${EDITOR}?id=7008`)
  await expect(page).toHaveURL(/range-grid-edit\?id=7008/)
  // One from the library keeps its mode and arrives under another parameter than one of the user's
  // own.
  await page.goto(`${EDITOR}?id=2054&mode=start`)
  await expect(page).toHaveURL(/range-grid-edit\?strategyId=2054&mode=start/)
})
