/*
 * Edits the filter groups of a strategy as a user would, and compares the result with what the
 * service holds. `openFilters` leads to the tab, `press` and the locators act on the page, and
 * `savedFilters` asks the service directly, so a change that exists just on the screen does not
 * pass. The journeys cover lost requests, changes made on another page or phone, dragging, the
 * checks of the editor, and templates.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { moveFingers, placeOf } from './touch'

async function openFilters(page: Page, id = 7001) {
  await page.goto(`/pages/strategy/my-strategy-detail?id=${id}`)
  await page.getByRole('tab', { name: '筛选器', exact: true }).tap()
}
/**
 * The name has to match exactly, so `编辑` does not hit a button with a longer label. The place
 * narrows the search where several groups have the same button.
 */
const press = (place: Page | Locator, name: string) => place.getByRole('button', { name, exact: true }).tap()
const group = (page: Page, name: string) => page.getByRole('region', { name })
const rows = (place: Locator) => place.getByRole('listitem').locator('.name')
const question = (page: Page) => page.getByRole('alertdialog')
const dialog = (page: Page, name: string | RegExp) => page.getByRole('dialog', { name })

/** The filters as the service has them. */
const savedFilters = (page: Page) => onOtherPhone(page, 'GET', 'v1/strategies/7001/filter-groups')

test.describe('on a bad connection', () => {
  test.use({ expectedErrors: [/ERR_FAILED/] })

  test('filters are edited without losing one', async ({ page, signIn }) => {
    await signIn()
    const calls = { GET: 0, PUT: 0 }
    // Numbers of the calls that get lost, counted from 1 for each method. The first GET fails, so
    // the page has to offer a retry. The switch loses PUT 1, saving by hand is PUT 2, moving a row
    // is PUT 3, and the change to OR loses PUT 4.
    const failing = { GET: [1], PUT: [1, 4] }
    await page.route('**/filter-groups', (route) => {
      const method = route.request().method() as keyof typeof calls
      // Counts before it compares, so the first call is number 1. A method other than GET or PUT
      // has no list here and would throw.
      return failing[method].includes(++calls[method]) ? route.abort() : route.continue()
    })
    await openFilters(page)
    await press(page, '重试')
    const calm = group(page, '日间稳定过滤')
    await expect(rows(calm)).toHaveText(['量比', 'ATR 波动区间', /交易时段/])

    const unsaved = page.getByRole('alert').filter({ hasText: '修改还没有保存' })
    await page.getByRole('switch', { name: '启用 亏损保护' }).tap()
    await expect(unsaved).toBeVisible()
    // Users who leave now are asked, and this one stays.
    await press(page, '返回')
    await press(question(page), '留在此页')
    await press(page, '保存配置')
    // The notice goes once the retried save has arrived, so the next time it shows, it stems from
    // a new loss.
    await expect(unsaved).toBeHidden()

    await calm.getByRole('button', { name: /^量比/ }).tap()
    await press(calm, '下移')
    await expect(rows(calm)).toHaveText(['ATR 波动区间', '量比', /交易时段/])
    await press(page, 'OR')
    await expect(unsaved).toBeVisible()
    // The edit starts while the change to OR is still unsaved. Saving the group must then take
    // that change along instead of dropping it.
    await press(calm.getByRole('group', { name: '量比' }), '编辑')
    await dialog(page, /^配置指标/)
      .getByRole('textbox', { name: '最小值' })
      .fill('1.5')
    await press(dialog(page, /^配置指标/), '保存指标')
    await press(dialog(page, '编辑筛选器组'), '保存修改')
    await expect(unsaved).toBeHidden()

    const { groups, group_relation } = await savedFilters(page)
    expect(group_relation).toBe('OR')
    // An empty object matches any item, but the number of items has to be right. The second item
    // shows that the row was moved, that its minimum was changed, and that `smoothing`, which
    // nobody touched, is still there.
    expect(groups).toMatchObject([
      { group_name: '日间稳定过滤', items: [{}, { params: { min_ratio: 1.5, smoothing: 'ema' } }, {}] },
      { group_name: '亏损保护', is_active: true },
    ])
    await press(page, '返回')
    await expect(page).not.toHaveURL(/my-strategy-detail/)
  })
})

test('what was changed on a page above stays, and a group with changes asks before it closes', async ({
  page,
  signIn,
}) => {
  await signIn()
  await openFilters(page)
  // Names whichever page is on top when it is used, so the same switch can be looked up on the
  // settings page and again on the first one.
  const top = page.locator('.page:not([inert])')
  const isOn = (name: string) => top.getByRole('switch', { name: `启用 ${name}` })
  await expect(isOn('亏损保护')).not.toBeChecked()
  await press(top, '更多操作')
  await page.getByRole('button', { name: /^回测结果/ }).tap()
  await press(top, '策略回测')
  await top.getByRole('button', { name: '筛选器设置' }).tap()
  await isOn('亏损保护').tap()
  // Saving goes on after the tap, so the service is asked until it has the change. Leaving earlier
  // could hide a save that never arrives.
  await expect.poll(async () => (await savedFilters(page)).groups[1].is_active).toBe(true)
  await press(top, '返回')
  await press(top, '返回')
  // The first page was covered, not reloaded by the test, and must still show the switch as it was
  // set above it.
  await expect(isOn('亏损保护')).toBeChecked()

  await press(group(page, '日间稳定过滤'), '编辑')
  const editor = dialog(page, '编辑筛选器组')
  await editor.getByLabel('组名称').fill('白天')
  await press(editor, '关闭')
  // Declining to close keeps the editor and the new name in it, which the next step saves.
  await press(question(page), '取消')
  await press(editor, '保存修改')
  await expect(page.locator('.toast-place')).toContainText('已保存')
  expect((await savedFilters(page)).groups).toMatchObject([{ group_name: '白天' }, { is_active: true }])
})

test('a finger moves a check to another place, also where the list has to scroll', async ({
  page,
  signIn,
}) => {
  // A low window leaves the end of the list out of sight, so the row cannot reach it unless the
  // pane scrolls.
  await page.setViewportSize({ width: 375, height: 520 })
  await signIn()
  await openFilters(page)
  const calm = group(page, '日间稳定过滤')
  const [x, y] = await placeOf(calm.locator('.grip').first())
  const pane = page.locator('.scroll-pane')
  const before = await pane.evaluate((element) => element.scrollTop)
  // Ten pixels above the lower edge of the 520 high window. The finger then moves by one pixel and
  // back, which keeps it moving at the edge while the list scrolls.
  const edge = [x, 510] as const
  await moveFingers(page, [[[x, y], edge, [x, 511], edge]])
  await expect(rows(calm)).toHaveText(['ATR 波动区间', /交易时段/, '量比'])
  expect(await pane.evaluate((element) => element.scrollTop)).toBeGreaterThan(before)
})

test('a group is put together, checked on the phone, and deleted', async ({ page, signIn }) => {
  await signIn()
  await openFilters(page, 7002)
  await press(page, '自己新建筛选器组')
  const editor = dialog(page, '新建筛选器组')
  await expect(editor).toContainText('该分类已被策略作者禁用，不可选择')
  // Spaces alone count as no name, so both messages are expected: one for the name and one for the
  // missing check.
  await editor.getByLabel('组名称').fill('  ')
  await press(editor, '创建组')
  await expect(editor.getByRole('alert')).toHaveText(['请填写筛选器组名称', '请至少添加一个指标'])
  await editor.getByLabel('组名称').fill(' 夜间 ')
  await press(editor, '添加 ATR 波动区间')
  const sheet = dialog(page, /^配置指标/)
  await sheet.getByRole('textbox', { name: '最小值' }).fill('99')
  await sheet.getByRole('textbox', { name: '最大值' }).fill('')
  await press(sheet, '确认添加')
  // The typed 99 has become 20, and the emptied maximum has become 3: input out of range is
  // corrected rather than refused.
  await expect(editor.getByRole('listitem').first()).toContainText('最小值=20, 最大值=3')
  await editor.getByRole('button', { name: /^ATR 波动区间/ }).tap()
  await press(editor, '编辑')
  await sheet.getByRole('textbox', { name: '最小值' }).fill('0.2')
  // The last button of the field steps up by 0.1, so 0.2 becomes the 0.3 that the group shows
  // after it is created.
  await sheet.getByRole('group', { name: '最小值' }).getByRole('button').last().tap()
  await press(sheet, '保存指标')
  await press(editor, '创建组')
  await expect(group(page, '夜间')).toContainText('最小值=0.3, 最大值=3')

  // With a decimal comma this is 3.5, above the maximum of 3, so the check refuses to open a
  // position.
  await page.getByLabel('ATR%').fill('3,5')
  await press(page, '立即验证')
  await expect(page.getByText('→ 拒绝开仓')).toBeVisible()
  await press(group(page, '夜间'), '删除')
  await press(question(page), '删除')
  await expect(page.getByText('已删除并保存')).toBeVisible()
  await expect(page.getByText('还没有筛选器配置')).toBeVisible()
})

test('a template becomes a group; one that the author has ruled out says so', async ({ page, signIn }) => {
  await signIn()
  await openFilters(page, 7002)
  await press(page, '从模板市场选择')
  const use = page.getByRole('button', { name: '一键使用', exact: true })
  // Taps the last button of the question whatever its label says, so it relies on agreement coming
  // last.
  const agree = () => question(page).getByRole('button').last().tap()
  await use.first().tap()
  await agree()
  await expect(page.locator('.toast-place')).toContainText('策略作者已禁用「量比」')
  await press(page, '趋势')
  await press(page, '查看详情')
  // `use` is looked up again, so `last` counts the buttons that are there once the details are
  // open.
  await use.last().tap()
  await agree()
  await expect(rows(group(page, '顺势而为'))).toHaveText(['EMA 方向', 'ADX 趋势强度'])
})

test('what another phone has deleted is not saved again, and the user is told', async ({ page, signIn }) => {
  await signIn()
  await openFilters(page)
  await expect(group(page, '日间稳定过滤')).toBeVisible()
  const { groups } = await savedFilters(page)
  // Saves the list without its first group, while this page still shows that group. The tap on its
  // switch must not bring it back.
  await onOtherPhone(page, 'PUT', 'v1/strategies/7001/filter-groups', { groups: groups.slice(1) })
  await page.getByRole('switch', { name: '启用 日间稳定过滤' }).tap()
  await expect(page.locator('.toast-place')).toHaveText('该筛选器组刚刚已在别处删除')
  await expect(group(page, '日间稳定过滤')).toBeHidden()
})
