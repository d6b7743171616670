/*
 * Checks the page that turns a pasted Pine script into a strategy: the compatibility check comes
 * first, then the settings, then the creation. Beyond the normal path the tests cover a reload
 * with unsaved input, a double tap and failing calls, where the user's input must survive and no
 * second strategy may appear.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const SCRIPT = `//@version=5
strategy("Cross", overlay=true)
fast = ta.sma(close, 9)
if ta.crossover(close, fast)
    strategy.entry("Long", strategy.long)`
const WRONG = SCRIPT.replace('\nif', '\nday = request.security(syminfo.tickerid, "D", close)\nif')

const shown = (page: Page) => page.locator('.page:not([inert])')
const button = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name })
const source = (page: Page) => shown(page).getByRole('textbox', { name: 'Pine 源码' })
const named = (page: Page) => shown(page).getByLabel('策略名称')
const amount = (page: Page) => shown(page).getByPlaceholder('请输入 USDT 数量')

test('an error of a script leads to its place, and what was typed outlasts a reload', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/strategy/personal-strategy')
  await page.getByRole('button', { name: '创建策略' }).tap()
  await page.getByRole('tab', { name: 'Pine' }).tap()
  await expect(page).toHaveURL(/import-pine/)

  await button(page, '创建策略').tap()
  await expect(page.getByText('请先通过兼容性校验', { exact: true })).toBeVisible()
  await source(page).fill(WRONG)
  await button(page, '兼容性校验').tap()
  await button(page, /^L4:7 — 不支持 request/).tap()
  // The rest of the line is selected, so typing replaces it.
  await expect(source(page)).toBeFocused()
  await page.keyboard.type('ta.sma(close, 21)')
  // The line break right after the bracket shows that nothing of the old call is left behind the
  // typed text.
  await expect(source(page)).toHaveValue(/\nday = ta.sma\(close, 21\)\nif /)
  await named(page).fill('均线交叉')

  await page.reload()
  await expect(source(page)).toHaveValue(/day = ta.sma/)
  await expect(named(page)).toHaveValue('均线交叉')
  await expect(page.getByText('已恢复上次未保存的内容')).toBeVisible()
  // The report of the last check is restored too, although the line has been corrected since; a
  // new check clears it.
  await expect(shown(page).getByText('错误（1）')).toBeVisible()
  await button(page, '兼容性校验').tap()
  await expect(shown(page).getByText('错误（1）')).toBeHidden()
  await expect(shown(page).getByText('请先粘贴源码并通过兼容性校验')).toBeHidden()
})

test('a checked script becomes a strategy once, with the settings that were chosen', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/strategy/import-pine')
  await source(page).fill(`${SCRIPT}\nif ta.crossunder(close, fast)\n    strategy.close("Long")`)
  await named(page).fill('均线交叉')
  await button(page, '兼容性校验').tap()
  await expect(shown(page).getByText('兼容性报告')).toBeVisible()
  await expect(shown(page).getByRole('radio', { name: /^信号平仓/ })).toBeChecked()
  await button(page, /^币种/).tap()
  const coins = page.getByRole('dialog', { name: '币种' })
  await coins.getByRole('textbox').fill('eth-usdt')
  await coins.getByRole('button', { name: 'ETH/USDT' }).tap()
  // The amount is still empty, so this tap moves the focus to that field.
  await button(page, '创建策略').tap()
  await expect(amount(page)).toBeFocused()
  await amount(page).fill('50')
  await shown(page).getByText('volume（成交量类）').tap()

  const sent: unknown[] = []
  // Records writes whose address ends in /strategies/ or in something like
  // /strategies/12/filter-restrictions; other calls, such as reads, stay out of the list.
  page.on('request', (request) => {
    if (request.method() !== 'GET' && /\/strategies\/(\d+\/filter-restrictions)?$/.test(request.url()))
      sent.push(request.postDataJSON())
  })
  // Two quick taps must give one strategy. The comparison below is exact in number and order, so a
  // repeated request would make it fail.
  await button(page, '创建策略').dblclick()
  await expect(page).toHaveURL(/personal-strategy/)
  await expect(shown(page).getByText('均线交叉')).toBeVisible()
  expect(sent).toEqual([
    expect.objectContaining({
      symbol: 'ETH/USDT',
      initial_margin: 50,
      run_days: '[1,2,3,4,5,6,7]',
      engine: 'pine',
      exit_execution_mode: 'signal_close',
      stop_loss_pct: 0,
    }),
    { restricted_categories: ['volume'] },
  ])

  // Once the strategy exists the draft is gone, and the page opens empty.
  await page.goto('/pages/strategy/import-pine')
  await expect(source(page)).toHaveValue('')
})

test.describe('while the service fails', () => {
  test.use({ expectedErrors: [/503/] })

  test('nothing that was typed is lost, and missing restrictions are told', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    await page.goto('/pages/strategy/import-pine')
    await source(page).fill(SCRIPT)
    await scenario({ service: 'failing', paths: '/api/v1/strategies/' })
    await button(page, '兼容性校验').tap()
    await expect(page.getByText('服务暂时不可用')).toBeVisible()
    await expect(shown(page).getByText('兼容性报告')).toBeHidden()
    await scenario({ service: 'up' })
    await button(page, '兼容性校验').tap()
    await expect(shown(page).getByText('兼容性报告')).toBeVisible()
    await amount(page).fill('50')
    await shown(page).getByText('risk（风控类）').tap()

    // Fails one request and then steps aside, so that the retry reaches the service.
    await page.route(/filter-restrictions/, (route) => route.fulfill({ status: 503 }), { times: 1 })
    await button(page, '创建策略').tap()
    const question = page.getByRole('alertdialog', { name: '策略已创建' })
    await expect(question).toContainText('筛选器限制未能保存')
    await question.getByRole('button', { name: '重试' }).tap()
    await expect(page).toHaveURL(/personal-strategy/)
    await expect(shown(page).getByText('Pine 策略')).toBeVisible()
  })
})
