import { expect, test } from './fixtures'

test('who signs out leaves nothing of himself, on screen or in storage', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/index/index')
  const assets = page.getByText('总资产 (USDT)')
  await expect(assets).toBeVisible()
  await page.getByRole('navigation').getByRole('button', { name: '个人中心' }).tap()
  await expect(page.getByRole('heading', { name: 'Torvane Demo' })).toBeVisible()

  await page.getByRole('button', { name: '退出登录' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByRole('heading', { name: '登录/注册' })).toBeVisible()
  const kept = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))
  expect(kept).not.toMatch(/"torvane:(refresh_)?token"|13800138000|Torvane Demo/)

  await page.getByRole('navigation').getByRole('button', { name: '首页' }).tap()
  await expect(assets).toBeHidden()
})

test('the profile is read anew when the tab shows', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/index/index')
  await page.evaluate(() => localStorage.setItem('torvane:userInfor', '{"id":"10001","nickname":"Old name"}'))
  await page.goto('/pages/mine/index')
  await expect(page.getByRole('heading', { name: 'Torvane Demo' })).toBeVisible()
})

test('theme and language change at once, and last', async ({ page }) => {
  await page.goto('/pages/mine/index')
  await page.getByRole('button', { name: '主题模式' }).tap()
  await expect(page.locator('html')).toHaveAttribute('data-theme', 'light')
  await page.getByRole('button', { name: '语言' }).tap()
  await page.getByRole('dialog').getByText('English').tap()
  await expect(page.getByRole('button', { name: 'Theme Light' })).toBeVisible()
  await page.reload()
  await expect(page.getByRole('button', { name: 'Theme Light' })).toBeVisible()
})

test('a name without a gap stays within the screen', async ({ page, signIn, context }) => {
  await signIn()
  const { origins } = await context.storageState()
  const token = JSON.parse(origins[0]!.localStorage.find(({ name }) => name === 'torvane:token')!.value)
  const nickname = 'W'.repeat(30)
  await context.request.put('/api/v1/auth/me', {
    headers: { Authorization: `Bearer ${token}` },
    data: { nickname },
  })
  await page.goto('/pages/mine/index')
  const { x, width } = (await page.getByRole('heading', { name: nickname }).boundingBox())!
  expect(x + width).toBeLessThanOrEqual(390)
})
