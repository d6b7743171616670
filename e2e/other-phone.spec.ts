/*
 * Changes strategies through onOtherPhone while the page under test still holds older values, and
 * checks that the user sees the change before anything starts, resumes or is saved over it. The
 * order of steps carries each test: the page must first have shown the old state, then the other
 * phone writes, then the user acts. A first tap may only reveal the change, and a later one counts
 * as consent. Statuses are read back from the service, because the page alone can't prove that
 * nothing was started.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { acceptButton, noteStarts, riskSheet, startButton, success } from './start'

const MINE = '/pages/strategy/personal-strategy'

/**
 * Matches any text on the card, its status included, and is looked up anew at each use. A card
 * found by "草稿" is therefore gone as soon as its strategy is no longer a draft.
 */
const cardOf = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })
/**
 * The role "dialog" doesn't include "alertdialog", so buttons in those need their own locator.
 */
const ok = (page: Page) => page.getByRole('dialog').getByRole('button', { name: '确定' })

test('what another phone has changed is shown before a first run and before a resume', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto(MINE)
  const sheet = page.getByRole('dialog', { name: '确认启动' })
  const draft = cardOf(page, '草稿')
  await draft.getByRole('button', { name: '启动' }).tap()
  await expect(sheet).toContainText(/投入资金\s*400 USDT/)
  // On a small phone, the user scrolls to the end of the settings.
  await page.setViewportSize({ width: 320, height: 568 })
  await sheet.getByText('运行时间').scrollIntoViewIfNeeded()
  // Three fields change, but the note below names only two, amount and leverage: the margin goes
  // along with the amount.
  await onOtherPhone(page, 'PUT', 'v1/strategies/7006', {
    order_quantity_value: 4000,
    initial_margin: 4000,
    leverage: 50,
  })
  await ok(page).tap()
  // Being visible isn't enough. The sheet was scrolled to its end on a small screen, so it has to
  // bring the note into view by itself.
  await expect(sheet.getByText('下单数量、杠杆已在别处被修改，尚未启动')).toBeInViewport()
  await expect(sheet).toContainText(/投入资金\s*4,000 USDT · 50x/)
  expect((await onOtherPhone(page, 'GET', 'v1/strategies/7006')).status).toBe('draft')
  // The first tap only showed the new values, and the service still had a draft. This second one
  // agrees to them and starts it.
  await ok(page).tap()
  await expect(draft).toBeHidden()

  await page.reload()
  // The card has to be shown before the other phone writes, because the old amount must be the one
  // this page knows.
  await expect(cardOf(page, '波段捕手')).toBeVisible()
  await onOtherPhone(page, 'PUT', 'v1/strategies/7004', { order_quantity_value: 3000, initial_margin: 3000 })
  // The list has the new amount by then, but its card doesn't show it.
  await page.reload()
  await cardOf(page, '波段捕手').getByRole('button', { name: '启动' }).tap()
  await expect(sheet).toContainText(/投入资金\s*3,000 USDT/)
  await expect(sheet).toContainText('下单数量已在别处被修改')
  expect((await onOtherPhone(page, 'GET', 'v1/strategies/7004')).status).toBe('paused')
})

test('a strategy that another phone has started meanwhile is not started a second time', async ({
  page,
  signIn,
}) => {
  const sent = noteStarts(page)
  await signIn()
  await page.goto('/pages/strategy/detail?id=2004')
  await page.getByRole('button', { name: '启动', exact: true }).tap()
  await expect(startButton(page)).toBeVisible()
  // This is the other phone's start. It comes while the confirmation is already open, so the page
  // has to find out when the user confirms.
  await onOtherPhone(page, 'PUT', 'v1/strategies/2004', { accept_user_share_risk: true })
  await startButton(page).tap()
  await expect(page).toHaveURL(MINE)
  await expect(page.locator('.toast-place')).toHaveText('该策略已在运行中')
  // The page must notice before it sends a start of its own, not learn it from a refusal.
  expect(sent).toEqual([])
})

test('the start page shows first what has changed since the user went through its steps', async ({
  page,
  signIn,
}) => {
  const sent = noteStarts(page)
  const next = page.getByRole('button', { name: '下一步', exact: true })
  const start = page.getByRole('button', { name: '启动策略', exact: true })
  await signIn()
  await page.goto('/pages/strategy/start-strategy?id=7006')
  await next.tap()
  await next.tap()
  // Both steps are already behind the user, so the page still holds the old coin and the old stop.
  await onOtherPhone(page, 'PUT', 'v1/strategies/7006', { symbol: 'LINK/USDT', stop_loss_pct: 0 })
  await start.tap()
  // After this, the strategy is loaded again.
  await riskSheet(page).getByRole('button', { name: '暂不启用' }).tap()
  await expect(riskSheet(page)).toBeHidden()
  await expect(start).toBeEnabled()
  // This tap must not start anything: it leads back to the settings with a note of both changes.
  await start.tap()
  await expect(page.getByText('交易对、止损ROE已在别处被修改')).toBeVisible()
  await expect(page.getByRole('button', { name: '币种 LINK/USDT' })).toBeVisible()
  expect(sent).toEqual([])
  // The user is back at the first step and goes through both again before the start counts.
  await next.tap()
  await next.tap()
  await start.tap()
  await acceptButton(page).tap()
  await expect(success(page)).toBeVisible()
  // The array must match in length too: one start in all, and with the coin the other phone chose.
  expect(sent).toMatchObject([{ symbol: 'LINK/USDT' }])
})

test('an edit keeps the stop that another phone has set meanwhile, once the user has seen it', async ({
  page,
  signIn,
}) => {
  const field = (name: string) => page.getByRole('textbox', { name })
  const next = page.getByRole('button', { name: '下一步', exact: true })
  const save = page.getByRole('button', { name: '确认修改' })
  await signIn()
  await page.goto('/pages/strategy/edit-strategy?id=7004')
  await next.tap()
  await field('止盈ROE').fill('12')
  await next.tap()
  // The other phone changes both exits, while the user has edited only the take profit. That makes
  // one field with two rival values and one that only the other phone touched.
  await onOtherPhone(page, 'PUT', 'v1/strategies/7004', { take_profit_pct: 30, stop_loss_pct: 4 })
  await save.tap()
  await expect(page.getByRole('alert')).toContainText('止损ROE已在别处被修改')
  await save.tap()
  await expect(page).toHaveURL(MINE)
  const saved = await onOtherPhone(page, 'GET', 'v1/strategies/7004')
  // The user's own 12 wins over the other phone's 30, while the stop of 4, which the user didn't
  // edit, is kept.
  expect(saved).toMatchObject({ take_profit_pct: 12, stop_loss_pct: 4 })
})

test('an edit that needs a pause does not resume with an amount from another phone unseen', async ({
  page,
  signIn,
}) => {
  const saved = page.getByRole('alertdialog', { name: '参数已保存' })
  await signIn()
  await page.goto('/pages/strategy/edit-strategy?id=7002')
  await page.getByRole('textbox', { name: '杠杆' }).fill('4')
  await page.getByRole('button', { name: '下一步', exact: true }).tap()
  await page.getByRole('button', { name: '下一步', exact: true }).tap()
  await page.getByRole('button', { name: '确认修改' }).tap()
  const pause = page.getByRole('button', { name: '暂停并继续' })
  await expect(pause).toBeVisible()
  // Written while the question about the pause is open, after the user has finished editing but
  // before anything is saved.
  await onOtherPhone(page, 'PUT', 'v1/strategies/7002', { order_quantity_value: 4000, initial_margin: 4000 })
  await pause.tap()
  await expect(saved).toContainText('下单数量已在别处被修改，因此策略保持暂停')
  await saved.getByRole('button', { name: '确定' }).tap()
  await expect(page).toHaveURL(MINE)
  const fetchRecord = () => onOtherPhone(page, 'GET', 'v1/strategies/7002')
  // The edit itself is saved, as the leverage shows. Only the resume that would normally follow is
  // held back.
  expect(await fetchRecord()).toMatchObject({ status: 'paused', leverage: 4 })

  // By now, the card's record has the new amount, but the user has never seen it.
  await page.reload()
  const sheet = page.getByRole('dialog', { name: '确认启动' })
  const card = cardOf(page, '均线动量 · 平衡版')
  await card.getByRole('button', { name: '启动' }).tap()
  await expect(sheet).toContainText('下单数量已在别处被修改')
  await expect(sheet).toContainText(/投入资金\s*4,000 USDT · 4x/)
  expect((await fetchRecord()).status).toBe('paused')
  await ok(page).tap()
  await expect(sheet).toBeHidden()
  await expect(card).toContainText('运行中')
  // The user has agreed to the amount by now, so another pause and resume must go through without
  // the sheet.
  await card.getByRole('button', { name: '暂停' }).tap()
  await card.getByRole('button', { name: '启动' }).tap()
  await expect(card).toContainText('运行中')
})

test('filters that another phone has changed are shown before a resume, until the user agrees', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/strategy/my-strategy-detail?id=7004')
  await page.getByRole('tab', { name: '筛选器', exact: true }).tap()
  // Waits until the tab has loaded, so that the page knows the state without these filters before
  // the other phone adds them.
  await expect(page.getByRole('button', { name: '自己新建筛选器组' })).toBeVisible()
  const items = [{ indicator_code: 'volume_ratio', params: { period: 20, min_ratio: 1.2 } }]
  await onOtherPhone(page, 'PUT', 'v1/strategies/7004/filter-groups', {
    groups: [{ group_name: '量能', group_logic: 'ALL', items }],
  })

  // Their tab shows the new ones now, but nobody has agreed to them.
  await page.reload()
  await page.getByRole('tab', { name: '筛选器', exact: true }).tap()
  await expect(page.getByRole('heading', { name: '量能' })).toBeVisible()
  await page.goto(MINE)
  const sheet = page.getByRole('dialog', { name: '确认启动' })
  const card = cardOf(page, '波段捕手')
  await card.getByRole('button', { name: '启动' }).tap()
  await expect(sheet).toContainText('筛选器已在别处被修改')
  // The one group with its one condition has to be spelled out, down to the ratio of 1.2, not just
  // reported as changed.
  await expect(sheet).toContainText(/仅在信号满足以下条件时开仓：\(量比 \[.*=1.2\]\)/)
  expect((await onOtherPhone(page, 'GET', 'v1/strategies/7004')).status).toBe('paused')
  // Closing the sheet is no consent: the next attempt has to show the same note again.
  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()
  await card.getByRole('button', { name: '启动' }).tap()
  await expect(sheet).toContainText('筛选器已在别处被修改')
  await ok(page).tap()
  await expect(card).toContainText('运行中')
  // After the consent, the same filters must not be brought up a second time.
  await card.getByRole('button', { name: '暂停' }).tap()
  await card.getByRole('button', { name: '启动' }).tap()
  await expect(card).toContainText('运行中')
})

test('an editor names what has changed elsewhere before its first save, and looking at it is no consent', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto(MINE)
  const card = cardOf(page, '波段捕手')
  // Without this wait, the other phone could write before the list has loaded. The page would then
  // take 4000 for the known amount and have nothing to report.
  await expect(card).toBeVisible()
  await onOtherPhone(page, 'PUT', 'v1/strategies/7004', { order_quantity_value: 4000, initial_margin: 4000 })
  // The editor loads the new amount from the start, so it can only notice the change by comparing
  // with what was shown before.
  await page.goto('/pages/strategy/edit-strategy?id=7004')
  const next = page.getByRole('button', { name: '下一步', exact: true })
  await next.tap()
  await page.getByRole('textbox', { name: '止盈ROE' }).fill('12')
  await next.tap()
  await page.getByRole('button', { name: '确认修改' }).tap()
  await expect(page.getByRole('alert')).toContainText('下单数量已在别处被修改')

  // Leaves after the first save was stopped, without a second one. The amount has been named, but
  // not agreed to, so the resume must bring it up again.
  await page.goto(MINE)
  const sheet = page.getByRole('dialog', { name: '确认启动' })
  await card.getByRole('button', { name: '启动' }).tap()
  await expect(sheet).toContainText('下单数量已在别处被修改')
  await expect(sheet).toContainText(/投入资金\s*4,000 USDT/)
  expect((await onOtherPhone(page, 'GET', 'v1/strategies/7004')).status).toBe('paused')
})

test('a range grid whose entries have changed elsewhere is not resumed unseen', async ({ page, signIn }) => {
  await signIn()
  await page.goto(MINE)
  const card = cardOf(page, 'BTC 区间网格')
  await expect(card).toBeVisible()
  const grid = 'v1/strategies/7008/range-grid'
  // The whole profile is read, changed in one value and put back. The hash from the same read goes
  // along as the expected one, so both must come from one reply.
  const { profile, config_hash } = await onOtherPhone(page, 'GET', grid)
  profile.symbols.BTCUSDT.entry_notional = '1200'
  await onOtherPhone(page, 'PUT', grid, { profile, expected_config_hash: config_hash })
  await card.getByRole('button', { name: '启动' }).tap()
  const sheet = page.getByRole('dialog', { name: '确认启动' })
  await expect(sheet).toContainText('首仓（含杠杆）已在别处被修改')
  await expect(sheet).toContainText('1,200 USDT')
  expect((await onOtherPhone(page, 'GET', 'v1/strategies/7008')).status).toBe('paused')
})

test('at Bitget, an amount from another phone is shown before a resume, until the user agrees', async ({
  page,
  signIn,
}) => {
  await signIn('bitget')
  await page.goto(MINE)
  const card = cardOf(page, '逆势反转 · 稳健版')
  await expect(card).toContainText('已暂停')
  const id = 'bg/v1/instances/bgi-1003'
  await onOtherPhone(page, 'PATCH', id, { fixed_margin_usdt: '3000' })
  // The list now has the new amount itself. The sheet must still appear, because loading a value
  // doesn't mean that the user has agreed to it.
  await page.reload()
  // A locator is resolved at each tap, so this one also serves after the card has changed its
  // status and back.
  const resume = card.getByRole('button', { name: '恢复' })
  await resume.tap()
  const sheet = page.getByRole('dialog').filter({ hasText: '已在别处被修改' })
  await expect(sheet).toContainText('3,000 USDT')
  expect((await onOtherPhone(page, 'GET', id)).status).toBe('paused')
  // Refuses by closing the sheet. The second attempt must show the amount again, and only the
  // button inside the sheet agrees to it.
  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()
  await resume.tap()
  await expect(sheet).toContainText('3,000 USDT')
  await sheet.getByRole('button', { name: '恢复' }).tap()
  await expect(card).toContainText('已启用')
  // With the amount agreed to, the resume now goes through at once.
  await card.getByRole('button', { name: '暂停' }).tap()
  await resume.tap()
  await expect(card).toContainText('已启用')
})

test('at Bitget, an edit of the leverage does not take along an amount from another phone unseen', async ({
  page,
  signIn,
}) => {
  await signIn('bitget')
  await page.goto(MINE)
  await cardOf(page, '已启用').first().getByRole('button', { name: '编辑' }).tap()
  const form = page.getByRole('dialog', { name: '编辑策略参数' })
  const save = form.getByRole('button', { name: '保存' })
  await form.getByRole('textbox', { name: '杠杆' }).fill('3')
  // Has to be the instance whose form is open, the first card with "已启用". Otherwise the save would
  // meet no change from elsewhere.
  const id = 'bg/v1/instances/bgi-1001'
  await onOtherPhone(page, 'PATCH', id, { fixed_margin_usdt: '3000' })
  await save.tap()
  await expect(form.getByRole('alert')).toContainText('已在别处被修改')
  // The form joins both sides: the other phone's 3,000 USDT and the user's own 3x, which has not
  // reached the service yet.
  await expect(form).toContainText('每单 3,000 USDT，最多 3 单 · 3x')
  expect((await onOtherPhone(page, 'GET', id)).leverage).not.toBe(3)
  await save.tap()
  await expect(form).toBeHidden()
  // The second save comes after both values were on show, and keeps the other phone's amount
  // beside the new leverage.
  expect(await onOtherPhone(page, 'GET', id)).toMatchObject({ leverage: 3, fixed_margin_usdt: '3000' })
})
