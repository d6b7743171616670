/*
 * Covers a user's own Bitget strategies on their tab and detail page: closing positions, pausing,
 * resuming, editing, deleting and filtering. Many tests change the service behind the app's back
 * through onOtherPhone, or let a request through and drop its answer, and then check what the
 * screen says and, in places, what the service holds. The fixed IDs stand for strategies in known
 * states: bgi-1001 runs with an open position, bgi-1003 is paused, bgi-1004 is created but not
 * started.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'

const TAB = '/pages/strategy/personal-strategy'
const detail = (id: string) => `/pages/strategy/my-strategy-detail-bg?instance_id=${id}`

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const part = (page: Page, name: string) => page.getByRole('region', { name })
const answer = (page: Page, name: string) => page.getByRole('alertdialog').getByRole('button', { name }).tap()

/**
 * Reads or changes the service without the page hearing of it, and returns the reply's data, from
 * which the tests take status and credential_id.
 */
const elsewhere = (page: Page, method: 'GET' | 'PATCH' | 'POST', path: string, data?: object) =>
  onOtherPhone(page, method, `bg/v1/instances/${path}`, data)

/** Gives the user's paused strategy another leverage, without saving it. */
async function editPaused(page: Page) {
  await page.goto(TAB)
  // The paused strategy is recognised by its 恢复 button, and the locator is evaluated at each use.
  // Once the strategy runs again or is deleted it matches nothing, which is what callers check
  // with toHaveCount(0).
  const card = page.getByRole('article').filter({ has: button(page, '恢复') })
  await card.getByRole('button', { name: '编辑' }).tap()
  const form = page.getByRole('dialog', { name: '编辑策略参数' })
  await form.getByRole('textbox', { name: '杠杆' }).fill('7')
  return { card, form }
}

test('what a strategy holds is closed, and everything is paused', async ({ page, signIn }) => {
  await signIn('bitget')
  await page.goto(TAB)
  const cards = page.getByRole('article')
  // Until the app knows where the user trades, the other exchange's strategies may show there.
  await expect(cards.first()).toContainText('已启用')
  const name = await cards.first().getByRole('heading').innerText()
  await cards.first().getByRole('button', { name: '详情' }).tap()

  const held = part(page, '当前持仓')
  await expect(held.getByRole('article')).toHaveCount(1)
  const lot = part(page, '开平仓记录').getByRole('article').first()
  await expect(lot).toContainText('持仓中')

  await held.getByRole('button', { name: '一键平仓' }).tap()
  await answer(page, '一键平仓')
  await expect(held).toContainText('等待执行')
  // Users who want to get rid of it for good don't wait for the exchange.
  await button(page, '暂停').tap()
  await expect(button(page, '恢复')).toBeVisible()
  // The pause must not cancel the queued close: it still has to come through within 20 seconds.
  await expect(held).toContainText('暂无持仓', { timeout: 20_000 })
  await expect(held.getByRole('button', { name: '一键平仓' })).toBeHidden()
  await expect(lot).toContainText('已平仓')

  await page.goBack()
  await expect(page.getByRole('article', { name, exact: true }).first()).toContainText('已暂停')
  // Pauses one strategy per round until none is left. Waiting for the count to fall, say from 3 to
  // 2, keeps the next round from counting a card whose pause is still under way.
  for (;;) {
    const running = cards.filter({ has: button(page, '暂停') })
    const left = await running.count()
    if (left === 0) break
    await running.first().getByRole('button', { name: '暂停' }).tap()
    await expect(running).toHaveCount(left - 1)
  }
  await expect(page.locator('.mine-header .now span').first()).toHaveText(/0$/)
})

test('a strategy that the service has paused does not stay enabled on its page', async ({ page, signIn }) => {
  // The clock has to be in place before the page loads, so that the page's timers are created on
  // it.
  await page.clock.install()
  await signIn('bitget')
  await page.goto(detail('bgi-1001'))
  await expect(button(page, '暂停')).toBeVisible()
  await elsewhere(page, 'POST', 'bgi-1001/pause')
  // Plays 31 seconds of the page's timers without the wait, enough for its next look at the
  // service.
  await page.clock.runFor(31_000)
  await expect(button(page, '恢复')).toBeVisible()
})

test('nothing starts with settings that another phone has changed before they were seen', async ({
  page,
  signIn,
}) => {
  await signIn('bitget')
  await page.goto(TAB)
  const cardWith = (action: string) => page.getByRole('article').filter({ has: button(page, action) })
  const sheet = (title: string) => page.getByRole('dialog', { name: title })
  // Asks the service itself, so a screen that merely claims a start cannot pass.
  const statusOf = async (id: string) => (await elsewhere(page, 'GET', id)).status

  await expect(page.getByRole('article').first()).toContainText('已启用')
  await cardWith('启动').getByRole('button', { name: '启动' }).tap()
  await expect(sheet('确认启动')).toContainText('投入资金每单 300 USDT，最多 3 单 · 10x')
  await elsewhere(page, 'PATCH', 'bgi-1004', { leverage: 50, fixed_margin_usdt: '3000' })
  // The user agreed to 300 USDT at 10x, but the service now holds 3,000 at 50x. This tap must not
  // start anything; it brings up the changed values, and the next tap counts as consent to those.
  await sheet('确认启动').getByRole('button', { name: '启动' }).tap()
  await expect(sheet('确认启动')).toContainText('杠杆、仓位规模已在别处被修改')
  await expect(sheet('确认启动')).toContainText('投入资金每单 3,000 USDT，最多 3 单 · 50x')
  expect(await statusOf('bgi-1004')).toBe('created')
  await sheet('确认启动').getByRole('button', { name: '启动' }).tap()
  await expect(cardWith('启动')).toHaveCount(0)
  expect(await statusOf('bgi-1004')).toBe('enabled')

  // What a card says is all that its user has seen before this tap.
  const paused = cardWith('恢复')
  await expect(paused).toContainText('主账户')
  await elsewhere(page, 'PATCH', 'bgi-1003', { credential_id: 62 })
  // In the next test 恢复 resumes straight away. Here the account changed from 主账户 to ID 62 after
  // the card was shown, so a confirmation comes first and the strategy stays paused.
  await button(page, '恢复').tap()
  await expect(sheet('确认恢复')).toContainText('账户ID 62')
  expect(await statusOf('bgi-1003')).toBe('paused')
  await sheet('确认恢复').getByRole('button', { name: '恢复' }).tap()
  await expect(paused).toHaveCount(0)
  expect(await elsewhere(page, 'GET', 'bgi-1003')).toMatchObject({ status: 'enabled', credential_id: 62 })
})

test('what the user has just changed himself is no news at the next start', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn('bitget')
  const { card, form } = await editPaused(page)
  // The list stays slow after the save, so the card may still rest on older data when 恢复 is
  // tapped. The user's own 7x must not be taken for a change from elsewhere and raise the
  // confirmation.
  await scenario({ reply: 'slow', paths: '/api/bg/v1/strategies/mine' })
  await form.getByRole('button', { name: '保存' }).tap()
  await expect(card).toContainText('7x')
  await card.getByRole('button', { name: '恢复' }).tap()
  await expect(card).toHaveCount(0)
  expect((await elsewhere(page, 'GET', 'bgi-1003')).status).toBe('enabled')
})

test('a strategy that another phone deletes while it is edited is told as that', async ({ page, signIn }) => {
  await signIn('bitget')
  const { card, form } = await editPaused(page)
  await onOtherPhone(page, 'DELETE', 'bg/v1/instances/bgi-1003')
  await form.getByRole('button', { name: '保存' }).tap()
  await expect(page.getByRole('status').filter({ hasText: '该策略已不存在' })).toBeVisible()
  await expect(form).toBeHidden()
  await expect(card).toHaveCount(0)
})

test.describe('of several accounts', () => {
  test.use({ expectedErrors: [/503/] })

  test('one that cannot be read hides no position, and one that is unbound leaves word of them', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn('bitget')
    await scenario({ service: 'failing', paths: '/api/bg/v1/portfolio/62' })
    await page.goto(detail('bgi-1001'))
    const held = part(page, '当前持仓')
    await expect(held.getByRole('article')).toHaveCount(1)
    // By the service's books, nothing else is open. Without them, nobody can say.
    await expect(held).not.toContainText('暂时读取不到')
    // With the records of lots failing too, nothing is left to vouch for account 62, and the page
    // has to name it.
    await page.route('**/instances/bgi-1001/lots*', (route) => route.fulfill({ status: 503 }))
    await page.reload()
    await expect(held).toContainText('暂时读取不到ID 62')
    await expect(held.getByRole('article')).toHaveCount(1)

    await page.unroute('**/instances/bgi-1001/lots*')
    await scenario({ service: 'up' })
    await onOtherPhone(page, 'DELETE', 'bg/v1/accounts/61?force=true')
    const left = /可能还在已解绑或失效的账户上，需要到 Bitget 平仓：\s*BTC\/USDT/
    await page.reload()
    await expect(held).toContainText(left)
    // Even if it has gone on with another account. What has just opened may not have been copied yet.
    await elsewhere(page, 'PATCH', 'bgi-1001', { credential_id: 62 })
    await page.route('**/instances/bgi-1001/lots*', async (route) => {
      const reply = await (await route.fetch()).json()
      // Moves the opening back by 3,600,000 ms, one hour, so that the lot no longer counts as just
      // opened.
      for (const lot of reply.data.items) lot.opened_at_ms -= 3600_000
      return route.fulfill({ json: reply })
    })
    await page.reload()
    await expect(held).toContainText(left)
    await page.goto(detail('bgi-1003'))
    await expect(held).toContainText('暂无持仓')
  })
})

test('a strategy that has stopped starts anew from the plaza once it is deleted', async ({
  page,
  signIn,
}) => {
  await signIn('bitget')
  await page.goto(detail('bgi-1005'))
  await expect(page.getByText('删除后，可以从策略广场重新启动')).toBeVisible()
  await button(page, '删除').tap()
  await answer(page, '删除')
  await expect(page).toHaveURL(TAB)
  await page.goto('/pages/strategy/detail-bg?bg_strategy_id=official_momentum04_ETHUSDT_1h')
  await expect(button(page, '启动策略')).toBeVisible()
})

test.describe('without an answer', () => {
  test.use({ expectedErrors: [/ERR_FAILED/] })

  test('a pause that has got through all the same is told as done', async ({ page, signIn }) => {
    await signIn('bitget')
    await page.goto(detail('bgi-1001'))
    await page.route('**/pause', async (route) => {
      await route.fetch()
      await route.abort()
    })
    await button(page, '暂停').tap()
    await expect(page.getByRole('status').filter({ hasText: '已暂停' })).toBeVisible()
    await expect(button(page, '恢复')).toBeVisible()
  })

  test('an edit of which nobody knows is not called unsaved at the next try either', async ({
    page,
    signIn,
  }) => {
    await page.clock.install()
    await signIn('bitget')
    const { card, form } = await editPaused(page)
    // Turns true with the first PATCH and stays so. Reads before it pass, the PATCH itself reaches
    // the service but loses its answer, and later reads are aborted too, so the app cannot learn
    // the outcome from this address.
    let isDead = false
    await page.route('**/instances/bgi-1003', async (route) => {
      const isSave = route.request().method() === 'PATCH'
      if (isSave) await route.fetch()
      isDead ||= isSave
      await (isDead ? route.abort() : route.continue())
    })
    const save = form.getByRole('button', { name: '保存' })
    await save.tap()
    // Each round moves the page's clock on by two seconds and looks for half a second, until the
    // app has given up trying.
    await expect(async () => {
      await page.clock.runFor(2000)
      await expect(form).toContainText('无法确定是否已完成', { timeout: 500 })
    }).toPass()
    await save.tap()
    // The message from the first try may still stand there, so the second save has to finish
    // before the text means anything.
    await expect(save).not.toHaveAttribute('aria-busy')
    await expect(form).toContainText('无法确定是否已完成')

    await form.getByRole('button', { name: '取消' }).tap()
    await expect(form).toBeHidden()
    await page.unroute('**/instances/bgi-1003')
    await page.clock.runFor(2000)
    await expect(card).toContainText('7x')
  })
})

test('strategies are found by status and name, and one that is paused under a filter stays at hand', async ({
  page,
  signIn,
}) => {
  await signIn('bitget')
  await page.goto(TAB)
  const cards = page.getByRole('article')
  await expect(cards.first()).toContainText('已启用')
  await button(page, '全部').tap()
  await page.getByRole('dialog').getByRole('button', { name: '已启用' }).tap()
  await expect(cards).toHaveCount(3)
  await cards.first().getByRole('button', { name: '暂停' }).tap()
  await expect(cards.first()).toContainText('已暂停')
  // The count stays at 3 though one of them no longer fits the filter, so a pause tapped by
  // mistake can be undone on the spot.
  await expect(cards).toHaveCount(3)

  // The question about open positions may take the focus from the field.
  await expect(async () => {
    await page.getByRole('textbox', { name: '搜索策略名称' }).fill('没有')
    await expect(page.getByText('没有匹配“没有”的策略')).toBeVisible({ timeout: 2000 })
  }).toPass()
  // One tap clears both the search and the status filter, hence all six.
  await button(page, '显示全部策略').tap()
  await expect(cards).toHaveCount(6)
})
