/*
 * Makes sure that the amount sent with a strategy belongs to its coin and is the one the user has
 * seen. One scenario runs over four forms that differ only in how they open and send, and listens
 * to the requests that leave the page. The last two tests change the strategy's reply so that its
 * author has locked a share of the balance, and follow the contracts worked out from it to the
 * start.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { acceptButton, noteStarts } from './start'

const top = (page: Page) => page.locator('.page:not([inert])')
const button = (page: Page, name: string | RegExp) => top(page).getByRole('button', { name })
/**
 * Searches the whole document and not just the page in front, and takes the full name only.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()
/**
 * The label changes with the unit, so both of its beginnings are accepted.
 */
const amount = (page: Page) => top(page).getByRole('textbox', { name: /^下单(数量|张数)/ })

async function chooseCoin(page: Page, coin: string) {
  await button(page, /^币种/).tap()
  const coins = page.getByRole('dialog', { name: '币种' })
  await coins.getByRole('button', { name: `${coin}/USDT` }).tap()
  // The next step may tap what the dialog covers, so it has to be gone first.
  await expect(coins).toBeHidden()
}

/** The four forms in which the coin can change: how to open and how to send each. */
const FORMS = {
  'a start': {
    path: '/pages/strategy/start-strategy?id=2002',
    begin: async () => {},
    end: async (page: Page) => {
      await press(page, '下一步')
      await press(page, '下一步')
      await press(page, '启动策略')
      await acceptButton(page).tap()
    },
  },
  'an edit': {
    path: '/pages/strategy/edit-strategy?id=7004',
    begin: async () => {},
    end: async (page: Page) => {
      await press(page, '下一步')
      await press(page, '下一步')
      await press(page, '确认修改')
    },
  },
  'a backtest': {
    path: '/pages/strategy/backtest?strategyId=7004',
    begin: (page: Page) => button(page, /^基础设置/).tap(),
    end: (page: Page) => press(page, '开始回测'),
  },
  'an import': {
    path: '/pages/strategy/import-pine',
    // The form with the coin comes only after the source has passed the check, so a tiny script is
    // checked first.
    begin: async (page: Page) => {
      await top(page).getByRole('textbox', { name: 'Pine 源码' }).fill('//@version=5\nstrategy("A")')
      await press(page, '兼容性校验')
      await expect(top(page).getByText('兼容性报告')).toBeVisible()
    },
    end: (page: Page) => press(page, '创建策略'),
  },
}

for (const [name, { path, begin, end }] of Object.entries(FORMS)) {
  test(`${name} never sends an amount of one coin with another`, async ({ page, signIn }) => {
    const sent: Record<string, unknown>[] = []
    page.on('request', (request) => {
      // Matches writes to `strategies/`, `strategies/7004` and `strategies/7004/backtest`, which
      // covers all four forms. Anything after that, even a query, is no match.
      if (request.method() !== 'GET' && /strategies\/(\d+)?(\/backtest)?$/.test(request.url()))
        sent.push(request.postDataJSON())
    })
    await signIn()
    await page.goto(path)
    await begin(page)
    await chooseCoin(page, 'ETH')
    await button(page, /^开仓方式/).tap()
    await press(page, '按ETH')
    await amount(page).fill('0.5')
    await chooseCoin(page, 'XRP')
    // 0.5 ETH must not turn into 0.5 XRP, so another coin empties the field.
    await expect(amount(page)).toHaveValue('')
    // Choosing the same coin again changes nothing.
    await amount(page).fill('90')
    await chooseCoin(page, 'XRP')
    await expect(amount(page)).toHaveValue('90')
    await end(page)
    // Sending may take a moment, hence the poll. Exactly one request has to have gone out.
    await expect.poll(() => sent).toHaveLength(1)
    expect(sent[0]).toMatchObject({
      symbol: 'XRP/USDT',
      order_quantity_unit: 'base',
      order_quantity_value: 90,
    })
  })
}

/** The author of strategy 2002 has locked this share of the balance, shown in contracts. */
async function lockShare(page: Page, order_quantity_percent: number) {
  const order = {
    order_input_mode: 'quantity',
    order_quantity_unit: 'contracts',
    order_quantity_value: 40,
    order_quantity_percent,
  }
  // The pattern ends at the number, so deeper paths aren't touched, and writes go on to the
  // service unchanged. Only the reading of the strategy gets the locked order.
  await page.route(/strategies\/2002$/, async (route) => {
    if (route.request().method() !== 'GET') return route.continue()
    const reply = await (await route.fetch()).json()
    Object.assign(reply.data, order, { locked_fields: ['order_quantity_value'] })
    await route.fulfill({ json: reply })
  })
}

test('a locked share of the balance puts in as much with any leverage', async ({ page, signIn }) => {
  const starts = noteStarts(page)
  await lockShare(page, 20)
  await signIn()
  await page.goto('/pages/strategy/start-strategy?id=2002')
  const worth = top(page).getByText(/保证金约 [\d,.]+ USDT/)
  // Reads the margin from the page: "约 1,234.5 USDT" gives 1234.5.
  const margin = async () =>
    Number(/约 ([\d,.]+) USDT/.exec(await worth.innerText())![1]!.replaceAll(',', ''))
  const before = await margin()
  // The margin has to stay while the number of contracts follows the leverage. Contracts are
  // whole, so 2% is allowed for rounding. 2 comes last because the summary and the start are
  // checked with it.
  for (const leverage of ['50', '2']) {
    await top(page).getByRole('textbox', { name: '杠杆' }).fill(leverage)
    await expect.poll(async () => Math.abs((await margin()) / before - 1)).toBeLessThan(0.02)
  }
  await press(page, '下一步')
  await press(page, '下一步')
  const sum = page.locator('.sum-line strong')
  await expect(sum).toHaveText(/^[\d,]+ 张 ≈ [\d,.]+ USDT · 2x$/)
  await press(page, '启动策略')
  await acceptButton(page).tap()
  await expect.poll(() => starts).toHaveLength(1)
  // "1,234 张 ≈ …" gives 1234. The start must send the very number that the summary shows, not the
  // 40 of the strategy.
  const contracts = Number((await sum.innerText()).split(' ')[0]!.replaceAll(',', ''))
  expect(starts[0]).toMatchObject({ leverage: 2, order_quantity_value: contracts })
})

test('an amount in contracts that the author has locked keeps its coin, and less than one starts nothing', async ({
  page,
  signIn,
}) => {
  const starts = noteStarts(page)
  // A ten-thousandth of a percent of the balance is too little for a single contract.
  await lockShare(page, 0.0001)
  await signIn()
  await page.goto('/pages/strategy/start-strategy?id=2002')
  await expect(top(page).getByText('SOL/USDT', { exact: true })).toBeVisible()
  // A number of contracts means something only for its own coin, so the form offers no other.
  await expect(button(page, /^币种/)).toHaveCount(0)
  await press(page, '下一步')
  await expect(top(page).getByRole('alert')).toContainText('还不够开 1 张合约')
  expect(starts).toEqual([])
})
