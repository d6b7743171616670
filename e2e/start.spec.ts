import { expect, test } from './fixtures'

test('an address opens its page, and back leads home', async ({ page }) => {
  await page.goto('/pages/mine/order-detail')
  await expect(page.getByRole('heading', { name: '成交明细' })).toBeVisible()

  await page.reload()
  await expect(page.getByRole('heading', { name: '成交明细' })).toBeVisible()

  await page.getByRole('button', { name: '返回' }).click()
  await expect(page).toHaveURL('/pages/index/index')
})
