import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { acceptButton, setUpButton, success } from './start'

/** One of the user's own grids, and one from the library. */
const OWN = 7008

const EDITOR = '/pages/strategy/range-grid-edit'
const top = (page: Page) => page.locator('.page').last()
const press = (page: Page, name: string | RegExp) =>
  top(page).getByRole('button', { name, exact: true }).tap()
const field = (page: Page, name: string) => top(page).getByRole('textbox', { name, exact: true })
const margin = (page: Page) => field(page, '共享保证金上限（USDT）')
const toast = (page: Page) => page.locator('.toast-place')
const open = (page: Page, group: string) => top(page).locator('summary', { hasText: group }).tap()

/** Collects what is sent to make, save and start a range grid. */
function noteDeeds(page: Page) {
  const deeds: { call: string; body: { profile: { symbols: Record<string, object> } } }[] = []
  page.on('request', (request) => {
    const call = /\/strategies\/(?:\d+\/)?(range-grid.*)/.exec(request.url())?.[1]
    if (call && request.method() !== 'GET')
      deeds.push({ call: `${request.method()} ${call}`, body: request.postDataJSON() })
  })
  return deeds
}

test('a range grid is made for another coin, and changed in its editor', async ({ page, signIn }) => {
  const deeds = noteDeeds(page)
  await signIn()
  await page.goto(`${EDITOR}?mode=create`)
  await expect(field(page, '策略名称')).toHaveValue('BTC 区间网格 · 双向挂单')
  await press(page, '标的 BTC/USDT')
  await page.getByRole('button', { name: 'ETH/USDT' }).tap()
  await expect(field(page, '策略名称')).toHaveValue('ETH 区间网格 · 双向挂单')

  // The mistake is in a group that is folded.
  await open(page, '分批加仓')
  await field(page, '补仓名义金额（USDT）').fill('6,,9')
  await open(page, '分批加仓')
  await press(page, '创建策略')
  await expect(field(page, '补仓名义金额（USDT）')).toBeFocused()
  await expect(page.getByRole('alert')).toHaveText('批次参数必须填写十进制数值')
  await field(page, '补仓名义金额（USDT）').fill('60, 90，120')
  await margin(page).fill('450')

  await page.reload()
  await expect(margin(page)).toHaveValue('450')
  await top(page).getByRole('button', { name: '创建策略' }).dblclick()
  await expect(page).toHaveURL(/range-grid-edit\?strategyId=\d+$/)
  await expect(toast(page)).toContainText('创建成功')
  await expect(margin(page)).toHaveValue('450')
  expect(deeds).toMatchObject([
    {
      call: 'POST range-grid',
      body: {
        name: 'ETH 区间网格 · 双向挂单',
        profile: {
          account: { margin_limit: '450', gross_limit: '3000' },
          symbols: { ETHUSDT: { leverage: 5, add_notionals: ['60', '90', '120'] } },
        },
      },
    },
  ])
  // It belonged to the other coin.
  expect(deeds[0]?.body.profile.symbols.ETHUSDT).not.toHaveProperty('instrument')

  // From here on, the editor only saves.
  await margin(page).fill('400')
  await expect(top(page).getByRole('button', { name: '启动' })).toHaveCount(0)
  await press(page, '保存配置')
  await expect(toast(page)).toContainText('已保存')
  expect(deeds.slice(1)).toMatchObject([
    { call: 'PUT range-grid', body: { profile: { account: { margin_limit: '400' } } } },
  ])
})

test('one of the library starts from its card, with what the user has set', async ({ page, signIn }) => {
  test.slow()
  const deeds = noteDeeds(page)
  await signIn()
  await page.goto('/pages/strategy/index')
  await top(page).getByRole('tab', { name: '广场', exact: true }).tap()
  await top(page).getByRole('textbox', { name: '搜索策略' }).fill('双向区间')
  const card = top(page).getByRole('article', { name: '双向区间网格 · 平衡版' })
  await card.getByRole('button', { name: '立即使用' }).tap()
  await acceptButton(page).or(setUpButton(page)).tap()
  await setUpButton(page).tap()
  await expect(page).toHaveURL(/range-grid-edit\?strategyId=2054&mode=start/)
  await margin(page).fill('')
  await press(page, '启动策略')
  await expect(page.getByRole('alert')).toHaveText('金额和比例必须填写十进制数值')
  await margin(page).fill('250')
  await page.reload()
  await expect(margin(page)).toHaveValue('250')
  await top(page).getByRole('button', { name: '启动策略' }).dblclick()
  await success(page).getByRole('button', { name: '返回策略广场' }).tap()
  await expect(page).toHaveURL('/pages/strategy/index')
  expect(deeds).toMatchObject([
    { call: 'PUT range-grid', body: { profile: { account: { margin_limit: '250' } } } },
    { call: 'POST range-grid/start' },
  ])
})

test('one of the library also starts with its settings as they are', async ({ page, signIn }) => {
  const deeds = noteDeeds(page)
  await signIn()
  await page.goto(`${EDITOR}?strategyId=2054&mode=start`)
  await press(page, '启动策略')
  await acceptButton(page).tap()
  await expect(success(page)).toBeVisible()
  expect(deeds).toMatchObject([{ call: 'PUT range-grid' }, { call: 'POST range-grid/start' }])
})

test('one that runs is changed, and a change from elsewhere is told and kept', async ({ page, signIn }) => {
  test.slow()
  const deeds = noteDeeds(page)
  await signIn()
  await page.goto(`/pages/strategy/my-strategy-detail?id=${OWN}`)
  await press(page, '启动')
  await expect(top(page).getByRole('button', { name: '暂停' })).toBeVisible()
  await top(page).getByRole('tab', { name: '策略配置' }).tap()
  await press(page, '编辑 BTC / ETH 参数')
  await margin(page).fill('700')
  await expect(page.locator('.sum-line strong')).toHaveText(/^700 USDT · \d+x/)
  await open(page, '百分比仓位')
  await field(page, '首仓占比').fill('12.5')

  const grid = `v1/strategies/${OWN}/range-grid`
  const { profile } = await onOtherPhone(page, 'GET', grid)
  Object.assign(profile.account, { margin_limit: '650', net_limit: '999' })
  await onOtherPhone(page, 'PUT', grid, { profile })

  await press(page, '保存配置')
  await expect(page.getByRole('alert')).toContainText('净敞口上限（USDT）已在别处被修改')
  await expect(field(page, '净敞口上限（USDT）')).toHaveValue('999')
  await expect(margin(page)).toHaveValue('700')
  await expect(page.getByText('2 项修改未保存')).toBeVisible()
  await press(page, '保存配置')
  await expect(toast(page)).toContainText('已保存，新周期生效')
  await expect(page.getByText('项修改未保存')).toHaveCount(0)
  expect(deeds.at(-1)).toMatchObject({
    call: 'PUT range-grid',
    body: {
      profile: {
        account: { margin_limit: '700', net_limit: '999' },
        symbols: { BTCUSDT: { sizing: { entry_pct: '0.125' } } },
      },
    },
  })
  await page.goBack()
  const account = top(page).locator('.h-card', { hasText: '共享账户预算' })
  await expect(account).toContainText(/共享保证金上限（USDT）\s*700/)
})

test('a backtest tells its result at a glance, and keeps what was pasted', async ({ page, signIn }) => {
  await signIn()
  await page.goto(`/pages/strategy/my-strategy-detail?id=${OWN}`)
  await press(page, '更多操作')
  await page.getByRole('button', { name: /^运行回测/ }).tap()
  await expect(page).toHaveURL(/range-grid-backtest\?strategyId=7008/)
  const evidence = field(page, '历史数据')
  await press(page, '开始回测')
  await expect(page.getByRole('alert')).toHaveText('这不是有效的 JSON')

  await evidence.fill('{"bars": []}')
  await press(page, '开始回测')
  await expect(page.getByRole('alert')).toContainText('至少需要 20 根K线')
  const prices = Array.from({ length: 60 }, (_, at) => 105 + 4 * Math.sin(at))
  const bars = prices.map((close) => ({ high: close + 1, low: close - 1, close }))
  await evidence.fill(JSON.stringify({ bars }))
  await page.reload()
  await press(page, '开始回测')
  const result = top(page).getByRole('status')
  await expect(result).toContainText(/已实现净收益\s*\+\d+\.\d+ USDT/)
  await expect(result).toContainText('仅K线')
})
