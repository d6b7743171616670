/*
 * Follows a user's Bitget accounts through the app: binding a key, renewing an authorisation,
 * switching, unbinding, and the warnings that appear once an account can no longer trade. Many
 * steps go through the sheet for managing accounts, which has to be opened again after a binding.
 * The accounts at the start have IDs up to 63, so keys bound in a test become ID 64 and 65 in
 * turn, and several assertions rest on that. Scenario settings and intercepted requests supply the
 * states that tapping alone cannot produce, such as a revoked permit or a lost answer.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const PROFILE = '/pages/mine/index'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })
/**
 * Unlike button and dialog, which return locators, this and answer carry out the tap and have to
 * be awaited.
 */
const tab = (page: Page, name: string) =>
  page.getByRole('navigation').getByRole('button', { name, exact: true }).tap()
const dialog = (page: Page, name: string) => page.getByRole('dialog', { name })
const answer = (page: Page, question: string, name: string) =>
  page.getByRole('alertdialog', { name: question }).getByRole('button', { name }).tap()

/** One of the accounts in the sheet for managing them. */
const managed = (page: Page, name: string) =>
  dialog(page, '管理')
    .getByRole('listitem')
    .filter({ has: page.getByRole('heading', { name }) })

/**
 * Needs the binding sheet to be open at its fields. It returns as soon as the form is submitted,
 * so the caller checks the outcome on the returned locator. fill replaces old content, which
 * allows a second call on a form that still shows an error.
 */
async function fillIn(page: Page, key: string, label = '') {
  const form = dialog(page, '绑定 Bitget 账户')
  await form.getByLabel('备注名').fill(label)
  // The blank and the line break imitate a pasted key. 'good-key' is accepted in spite of them, so
  // the surrounding white space has to be dropped on the way.
  await form.getByLabel('API Key').fill(` ${key}\n`)
  await form.getByLabel('Secret Key').fill('the-secret')
  await form.getByLabel('Passphrase').fill('the-passphrase')
  await form.getByRole('button', { name: '确认' }).tap()
  return form
}

// These are many steps for a busy machine.
test.describe.configure({ timeout: 60_000 })

test('an account is bound, renewed, shown and unbound', async ({ page, signIn }) => {
  await signIn('bitget')
  await page.goto(PROFILE)
  await expect(page.getByText('主账户')).toBeVisible()
  await button(page, '管理').tap()
  await button(page, '绑定其他账户').tap()
  const form = await fillIn(page, 'blocked-key', '备用')
  await expect(form.getByRole('alert')).toBeVisible()
  await fillIn(page, 'good-key', '备用')
  await expect(form).toContainText('策略可以用这个 Key 交易')
  await form.getByRole('button', { name: '确定' }).tap()
  // The credentials may not stay in the browser's storage once the account is bound. The pattern
  // covers the key, the secret and the passphrase.
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage }))).not.toMatch(
    /good-key|the-(secret|pass)/,
  )

  await button(page, '管理').tap()
  await expect(managed(page, 'ID 62')).toContainText(/剩余 \d+分钟/)
  await managed(page, 'ID 62').getByRole('button', { name: '刷新授权' }).tap()
  await answer(page, '刷新授权', '确认续用')
  // The remaining time is cut down to whole hours: right after a renewal for 30 days it reads 30天,
  // a moment later 29天23小时.
  await expect(managed(page, 'ID 62')).toContainText(/剩余 (30天|29天23小时)/)

  await managed(page, '备用').getByRole('button', { name: '切换到此账户' }).tap()
  await dialog(page, '管理').getByRole('button', { name: '关闭' }).tap()
  await expect(page.getByText('1,000.00', { exact: true })).toBeVisible()
  await tab(page, '首页')
  await expect(page.getByText('Bitget · 备用')).toBeVisible()

  await tab(page, '个人中心')
  await button(page, '管理').tap()
  await managed(page, '备用').getByRole('button', { name: '解绑' }).tap()
  await answer(page, '解绑 Bitget 账户', '解绑')
  await expect(managed(page, '备用')).toBeHidden()
  // This one has open positions.
  await managed(page, '主账户').getByRole('button', { name: '解绑' }).tap()
  await answer(page, '解绑 Bitget 账户', '解绑')
  // The second question comes up for an account with positions or orders. Cancelling it leaves the
  // account bound, which the next attempt relies on.
  await answer(page, '该账户仍有持仓或挂单', '取消')
  await managed(page, '主账户').getByRole('button', { name: '解绑' }).tap()
  await answer(page, '解绑 Bitget 账户', '解绑')
  await answer(page, '该账户仍有持仓或挂单', '仍要强制解绑')
  for (const name of ['ID 62', '旧账户']) {
    await managed(page, name).getByRole('button', { name: '解绑' }).tap()
    await answer(page, '解绑 Bitget 账户', '解绑')
  }
  await expect(page.getByRole('heading', { name: '暂无 Bitget 账户' })).toBeVisible()
  await tab(page, '首页')
  await button(page, '去连接交易所账户').tap()
  await expect(button(page, '绑定账户')).toBeVisible()
  await expect(page.getByRole('region', { name: '交易所' })).toContainText('有策略的账户已解绑')
})

test('who binds an account for a strategy is led back to it, and nothing has started', async ({
  page,
  signIn,
}) => {
  await signIn('bitget')
  // Hides the accounts with IDs up to 63, so the user seems to have none until the new one, ID 64,
  // is bound. The pattern ends at the list, and the POST that binds passes through unchanged.
  await page.route(/\/bg\/v1\/accounts$/, async (route) => {
    if (route.request().method() !== 'GET') return route.continue()
    const reply = await (await route.fetch()).json()
    // Only the one that is bound here.
    reply.data.items = reply.data.items.filter((row: { credential_id: number }) => row.credential_id > 63)
    return route.fulfill({ json: reply })
  })
  await page.goto('/pages/strategy/index')
  await page.getByRole('article').first().getByRole('heading').tap()
  await expect(page).toHaveURL(/detail-bg\?/)
  const detail = page.url()
  const start = page.locator('.page:not([inert])').getByRole('button', { name: '启动策略' })
  await start.tap()
  await dialog(page, '启动策略').getByRole('button', { name: '去绑定' }).tap()
  await button(page, '绑定账户').tap()
  const form = await fillIn(page, 'good-key')
  await form.getByRole('button', { name: '确定' }).tap()
  await expect(page).toHaveURL(detail)
  // Coming back must not reopen the launch sheet by itself; it takes the next tap to get there.
  await expect(page.getByRole('dialog')).toBeHidden()
  await start.tap()
  await expect(dialog(page, '启动策略')).toContainText('ID 64')
})

test('where an authorisation was revoked, every screen says so, until it is renewed', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn('bitget')
  await scenario({ permit: 'revoked' })
  await page.goto(PROFILE)
  await expect(page.getByText('已撤销')).toBeVisible()
  await expect(page.getByText(/^剩余/)).toBeHidden()
  const notice = page
    .getByRole('status')
    .filter({ hasText: '主账户 的授权已失效：策略无法在该账户交易或平仓' })
  await tab(page, '首页')
  await expect(notice).toBeVisible()
  await tab(page, '我的策略')
  await expect(notice).toBeVisible()
  const running = page.getByRole('article').first()
  await expect(running).toContainText('无法交易')
  await notice.getByRole('button', { name: '重新授权' }).tap()
  await answer(page, '刷新授权', '确认续用')
  await expect(notice).toBeHidden()
  await expect(running).toContainText('已启用')
})

test('a key that may only read is not welcomed like any other', async ({ page, signIn }) => {
  await signIn('bitget')
  await page.goto(PROFILE)
  await button(page, '管理').tap()
  await button(page, '绑定其他账户').tap()
  const form = await fillIn(page, 'readonly-key')
  await expect(form).toContainText('策略无法用这个 Key 交易')
  await form.getByRole('button', { name: '绑定其他 Key' }).tap()
  await expect(form.getByLabel('API Key')).toBeVisible()
  await form.getByRole('button', { name: '取消' }).tap()
  await button(page, '管理').tap()
  // The cancelled form had already bound the read-only key, which is why ID 64 is listed.
  const readOnly = managed(page, 'ID 64')
  await expect(readOnly).toContainText('的授权已失效：策略无法在该账户交易或平仓')

  // Whoever trades there by mistake binds another key to get on.
  await readOnly.getByRole('button', { name: '切换到此账户' }).tap()
  await button(page, '绑定其他账户').tap()
  await fillIn(page, 'good-key')
  await expect(form).toContainText('策略可以用这个 Key 交易')
  await form.getByRole('button', { name: '确定' }).tap()
  await button(page, '管理').tap()
  // No switch was tapped after the binding: the app has moved on from the account that cannot
  // trade to the new one.
  await expect(managed(page, 'ID 65')).toContainText('当前账户')
})

test('an account whose authorisation has ended stays, and each one says how it stands wherever it is chosen', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn('bitget')
  await scenario({ account: 'asked', permit: 'expired' })
  await page.goto('/pages/strategy/detail-bg?bg_strategy_id=official_mean38_LTCUSDT_30m')
  await button(page, '启动策略').tap()
  const launch = dialog(page, '启动策略')
  await expect(launch).toContainText('使用账户：Bitget 主账户')
  await expect(launch).toContainText('主账户 的授权已失效')
  await expect(launch.getByRole('button', { name: '重新授权' })).toBeVisible()

  await page.goto('/pages/strategy/personal-strategy')
  await button(page, '编辑').first().tap()
  const edit = dialog(page, '编辑策略参数')
  await expect(edit).toContainText('主账户 的授权已失效')
  await edit.getByRole('button', { name: /^账户/ }).tap()
  await page.getByRole('radio', { name: 'ID 62 · 授权即将到期' }).tap()
  await expect(edit).toContainText('ID 62 的授权即将到期')
  await edit.getByRole('button', { name: '取消' }).tap()
  await button(page, '放弃修改').tap()

  await page.getByRole('button', { name: '恢复', exact: true }).first().tap()
  // An array compares the number and the order of the buttons as well: the current account that
  // cannot trade comes after the one about to expire.
  await expect(dialog(page, '选择启动账户').getByRole('button')).toHaveText([
    'ID 62 · 授权即将到期',
    '主账户 · 无法交易（当前）',
    '取消',
  ])
})

test('a switch of the exchange reaches every tab at once, and back', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/')
  await expect(button(page, /^今日盈亏/)).toContainText(/\d/)
  // Can start from any tab that has the navigation and ends on 首页. It expects the exchange in
  // force to be the one given as from, and checks both headings, since the old one staying would
  // mean a half-done switch.
  const switchTo = async (from: string, to: string) => {
    await tab(page, '个人中心')
    await expect(page.getByRole('heading', { name: from, exact: true })).toBeVisible()
    await button(page, '切换交易所').tap()
    await page.getByRole('radio', { name: to }).tap()
    await button(page, '完成').tap()
    await expect(page.getByRole('heading', { name: to, exact: true })).toBeVisible()
    await expect(page.getByRole('heading', { name: from, exact: true })).toBeHidden()
    await expect(page.locator('html')).toHaveAttribute('data-venue', to.toLowerCase())
    await tab(page, '首页')
  }

  await switchTo('WEEX', 'Bitget')
  await expect(page.getByText('Bitget · 主账户')).toBeVisible()
  await expect(page.getByText('热门活动')).toBeHidden()
  await page.reload()
  await expect(page.getByText('Bitget · 主账户')).toBeVisible()

  await switchTo('Bitget', 'WEEX')
  await expect(page.getByText('Bitget · 主账户')).toBeHidden()
  await expect(page.getByText('热门活动')).toBeVisible()

  // Just looking changes nothing.
  await tab(page, '个人中心')
  await button(page, '切换交易所').tap()
  await page.getByRole('radio', { name: 'Bitget' }).tap()
  // Closed without 完成, the choice is dropped, and the sheet opens next time with the exchange in
  // force.
  await dialog(page, '切换交易所').getByRole('button', { name: '关闭' }).tap()
  await button(page, '切换交易所').tap()
  await expect(page.getByRole('radio', { name: 'WEEX' })).toBeChecked()
})

test.describe('on a bad connection', () => {
  // route.abort() without a reason surfaces in the browser as net::ERR_FAILED.
  test.use({ expectedErrors: [/ERR_FAILED/] })

  test('nobody is told that he has no account, and what has been done is seen', async ({ page, signIn }) => {
    await signIn('bitget')
    await page.route(/bg\/v1\/accounts$/, (route) => route.abort())
    await page.goto(PROFILE)
    await expect(page.getByText('加载失败')).toBeVisible()
    // A list that failed to load says nothing about whether there are accounts, so the empty state
    // may not appear.
    await expect(page.getByText('暂无 Bitget 账户')).toBeHidden()
    await page.unroute(/bg\/v1\/accounts$/)
    await button(page, '重试').tap()
    await button(page, '管理').tap()

    // The service does it, but its answer is lost.
    await page.route(/bg\/v1\/accounts/, async (route) => {
      // Reads go through, so the app can find out afterwards whether its change has arrived.
      if (route.request().method() === 'GET') return route.continue()
      // fetch carries the change to the service before abort takes the answer from the page. In
      // the other order nothing would have changed.
      await route.fetch()
      await route.abort()
    })
    await managed(page, '旧账户').getByRole('button', { name: '解绑' }).tap()
    await answer(page, '解绑 Bitget 账户', '解绑')
    await expect(page.getByText('已解绑')).toBeVisible()
    await expect(managed(page, '旧账户')).toBeHidden()
    await button(page, '绑定其他账户').tap()
    await fillIn(page, 'good-key', '备用')
    await expect(page.getByText('账户已绑定')).toBeVisible()
    await button(page, '管理').tap()
    // Exactly one: a repeated POST after the lost answer could have bound the account twice.
    await expect(managed(page, '备用')).toHaveCount(1)
  })
})
