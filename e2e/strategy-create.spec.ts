/*
 * Follows the ways to make a strategy that start from one sheet: rebuilding one from the library,
 * asking the AI, and the range grid. openSheet returns a locator and not a fixed element, so tests
 * go on using it after the sheet has closed and opened again. Much of the work is leaving and
 * coming back, by Escape, a tap outside, the back button or a reload, to see that what was entered
 * is still there.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

/** Starts to make a strategy from the tab where it will run. */
async function openSheet(page: Page) {
  await page.goto('/pages/strategy/personal-strategy')
  await page.getByRole('button', { name: '创建策略' }).tap()
  return page.getByRole('dialog', { name: '创建策略' })
}

/**
 * Turns the query into a plain object, so that toEqual also notices parameters that shouldn't be
 * there.
 */
const queryOf = (page: Page) => Object.fromEntries(new URL(page.url()).searchParams)

test('a strategy of the library is found, opened by its code and rebuilt under a new name', async ({
  page,
  signIn,
}) => {
  await signIn()
  const sheet = await openSheet(page)
  const name = sheet.getByLabel('策略名称')
  const template = sheet.getByRole('button', { name: '北极星内测' })
  const next = sheet.getByRole('button', { name: '下一步' })
  await sheet.getByPlaceholder('输入策略模板关键词').fill('北极星')
  // Finding a template by its keyword doesn't choose it, so the next step has to be refused until
  // it is tapped.
  await expect(template).toHaveAttribute('aria-pressed', 'false')
  await next.tap()
  await expect(page.getByText('请先选择模板')).toBeVisible()
  await name.fill('我的北极星')
  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()
  await page.getByRole('button', { name: '创建策略' }).tap()
  // The name outlives the closed sheet. The keyword is entered again in any case, so the test
  // doesn't depend on whether that is kept.
  await expect(name).toHaveValue('我的北极星')
  await sheet.getByPlaceholder('输入策略模板关键词').fill('北极星')
  await template.tap()
  const question = page.getByRole('dialog', { name: '输入订阅码' })
  await question.getByRole('textbox').fill('Wrong123')
  await question.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByText('访问码无效或已过期')).toBeVisible()
  await question.getByRole('textbox').fill('Harbour7')
  await question.getByRole('button', { name: '确定' }).tap()

  // The right code leads on by itself: the sheet's own button for the next step isn't tapped after
  // it.
  await expect(page).toHaveURL(/create-strategy/)
  // Only the id and the name may be in the address, so the code must not travel along.
  expect(queryOf(page)).toEqual({ id: expect.stringMatching(/^\d+$/), name: '我的北极星' })
  await expect(sheet).toBeHidden()
  await page.getByRole('button', { name: '下一步' }).tap()
  // Name and leverage are both changed here because they are treated differently later: the
  // leverage returns, the name gives way to a newer one.
  await page.getByRole('textbox', { name: '策略名称' }).fill('南极星')
  await page.getByRole('textbox', { name: '杠杆' }).fill('3')
  await page.getByRole('button', { name: '返回' }).tap()
  await expect(sheet).toBeHidden()

  // Starting again with another name: that name counts, together with the settings from before.
  await page.getByRole('button', { name: '创建策略' }).tap()
  await sheet.getByPlaceholder('输入策略模板关键词').fill('北极星')
  await template.tap()
  await name.fill('启明星')
  // No code is entered this time, so the template has to stay open to the user after the first
  // success.
  await next.tap()
  await expect(page.getByText('第 2 步，共 4 步')).toBeVisible()
  // The exact name may fit more than one field, hence last().
  await expect(page.getByRole('textbox', { name: '策略名称', exact: true }).last()).toHaveValue('启明星')
  await expect(page.getByRole('textbox', { name: '杠杆' })).toHaveValue('3')
})

test('the AI proposes a strategy for three taps and a wish', async ({ page, signIn, scenario }) => {
  await signIn()
  const sheet = await openSheet(page)
  await sheet.getByRole('tab', { name: 'AI创建' }).tap()
  for (const choice of ['ETH/USDT', '仅做空', '15m']) await sheet.getByRole('button', { name: choice }).tap()
  await sheet.getByLabel('补充偏好（选填）').fill('稳一点')

  // The slow reply keeps the sheet waiting long enough for its progress to be seen.
  await scenario({ reply: 'slow', paths: '/api/v1/ai/recommend-config' })
  // Starts waiting before the tap, as a request that leaves earlier would be missed. The pair is
  // shown with a slash but sent without it.
  const asked = page.waitForRequest(/recommend-config/)
  await sheet.getByRole('button', { name: 'AI生成' }).tap()
  expect((await asked).postDataJSON()).toMatchObject({ symbol: 'ETHUSDT', extra_question: '稳一点' })
  await expect(sheet.getByText('查看 ETH/USDT 的行情与波动')).toBeVisible()
  await expect(sheet.getByText('ETH/USDT · 仅做空 · 15m')).toBeVisible()
  await expect(sheet.getByText('合约交易可能损失全部本金')).toBeVisible()

  // Looking at the other way to make one loses nothing, nor does a tap beside the sheet, or a reload.
  await sheet.getByRole('tab', { name: '策略重构' }).tap()
  await sheet.getByRole('tab', { name: 'AI创建' }).tap()
  await sheet.getByLabel('策略名称').fill('稳稳的以太')
  // A point near the upper edge of the screen, outside the sheet, so the tap closes it.
  await page.touchscreen.tap(200, 10)
  await expect(sheet).toBeHidden()
  await page.reload()
  await page.getByRole('button', { name: '创建策略' }).tap()
  await expect(sheet.getByLabel('策略名称')).toHaveValue('稳稳的以太')
  await sheet.getByRole('button', { name: '下一步' }).tap()
  await expect(page).toHaveURL(/create-strategy/)
  // The proposal has to survive a reload on this page as well, before the pair, direction and
  // period are compared with the three taps.
  await page.reload()
  await page.getByRole('button', { name: '下一步' }).tap()
  await expect(page.getByLabel('策略名称')).toHaveValue('稳稳的以太')
  await expect(page.getByRole('button', { name: '币种 ETH/USDT' })).toBeVisible()
  for (const choice of ['仅做空', '15m'])
    await expect(page.getByRole('button', { name: choice, pressed: true })).toBeVisible()
})

test.describe('when the library does not answer', () => {
  test.use({ expectedErrors: [/503/] })

  test('it says so and tries again, and the other ways stay open', async ({ page, signIn, scenario }) => {
    await signIn()
    // Set before the sheet opens, since opening it already asks for the library.
    await scenario({ service: 'failing', paths: '/api/v1/strategies/library' })
    const sheet = await openSheet(page)
    await expect(sheet.getByText('加载失败')).toBeVisible()
    // A failure must not look like a search without results.
    await expect(sheet.getByText('没有匹配的模板')).toBeHidden()
    await scenario({ service: 'up' })
    await sheet.getByRole('button', { name: '重试' }).tap()
    // A button that isn't pressed stands for a template that can be chosen, so its presence shows
    // that the list has arrived.
    await expect(sheet.getByRole('button', { pressed: false }).first()).toBeVisible()

    await sheet.getByRole('tab', { name: '区间网格' }).tap()
    await expect(page).toHaveURL(/range-grid-edit\?mode=create/)
  })
})
