/*
 * Takes a user through the address book: an empty form is refused, a draft survives a reload, the
 * default moves, and the limit of two holds until one is deleted. A second part fails the address
 * service twice, on loading and on saving, to prove that neither loses data. The helpers look
 * inside the page that is not inert, so they follow along as the test moves between list and form.
 * The first test relies on the account starting with one address, 林一帆, which is the default.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const shown = (page: Page) => page.locator('.page:not([inert])')
const field = (page: Page, name: string) => shown(page).getByLabel(name, { exact: true })
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
const card = (page: Page, name: string) => shown(page).getByRole('article', { name })

test('addresses are added up to the limit, and deleted', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/mine/address-list')
  await expect(card(page, '林一帆')).toContainText('默认')
  await button(page, '新增收货地址').tap()
  // Saving the untouched form raises four alerts, one for each of the four fields filled in below.
  await button(page, '保存').tap()
  await expect(shown(page).getByRole('alert')).toHaveCount(4)

  await field(page, '收货人').fill('林二')
  // Spaces, hyphens and the +86 are dropped on saving: the card further down shows 13800138000.
  await field(page, '手机号').fill('+86 138-0013-8000')
  await field(page, '所在地区').tap()
  const picker = page.getByRole('dialog', { name: '所在地区' })
  const [provinces, cities] = [picker.getByRole('listbox').nth(0), picker.getByRole('listbox').nth(1)]
  // PageDown moves the provinces by several steps, and the cities have to follow. Waiting for
  // 呼和浩特市 keeps 完成 from being tapped while the cities of the former province are still listed. The
  // district is not touched and follows too, as 新城区 on the saved card shows.
  await provinces.press('PageDown')
  await expect(cities.getByRole('option', { selected: true })).toHaveText('呼和浩特市')
  await picker.getByRole('button', { name: '完成' }).tap()
  await field(page, '详细地址').fill('中山路 1 号')
  // Nothing has been saved yet, so what is in the form after this reload can come from the draft
  // alone.
  await page.reload()
  await expect(shown(page)).toContainText('已恢复上次未保存的内容')
  await button(page, '保存').tap()

  await expect(card(page, '林二')).toContainText('内蒙古自治区 呼和浩特市 新城区')
  await expect(card(page, '林二')).toContainText('13800138000')
  await card(page, '林二').getByRole('button', { name: '设为默认' }).tap()
  await expect(card(page, '林二')).toContainText('默认')
  // There is one default at a time: the former one gets its 设为默认 button back.
  await expect(card(page, '林一帆').getByRole('button', { name: '设为默认' })).toBeVisible()
  // With 林一帆 and 林二 the limit of two is reached, so this tap brings a message.
  await button(page, '新增收货地址').tap()
  await expect(page.getByText('最多可保存 2 个地址，请先删除一个。')).toBeVisible()

  await card(page, '林一帆').getByRole('button', { name: '删除' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).tap()
  await expect(shown(page).getByRole('article')).toHaveCount(1)
})

test.describe('over a bad connection', () => {
  test.use({ expectedErrors: [/503/] })

  test('an address is neither replaced by an empty one nor typed twice', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    await page.goto('/pages/mine/address-list')
    await expect(card(page, '林一帆')).toBeVisible()
    // The list is loaded already, so the failure hits the loading of the form.
    await scenario({ service: 'failing', paths: '/api/v1/addresses' })
    await card(page, '林一帆').getByRole('button', { name: '编辑' }).tap()
    await expect(button(page, '重试')).toBeVisible()
    // A form that could not be filled must not be saved, or empty fields would replace the stored
    // address.
    await expect(button(page, '保存')).toBeHidden()
    await scenario({ service: 'up' })
    await button(page, '重试').tap()
    // The stored values have to be in place before the text is changed below.
    await expect(field(page, '收货人')).toHaveValue('林一帆')
    await expect(field(page, '所在地区')).toHaveValue('上海市 上海市 浦东新区')

    await scenario({ service: 'failing', paths: '/api/v1/addresses' })
    await field(page, '详细地址').fill('中山路 2 号')
    await button(page, '保存').tap()
    await expect(page.getByRole('alert')).toContainText(/服务|稍后/)
    await scenario({ service: 'up' })
    // The text is not filled in again, so 中山路 2 号 on the card proves that the failed attempt left
    // the form as it was.
    await button(page, '保存').tap()
    await expect(card(page, '林一帆')).toContainText('中山路 2 号')
  })
})
