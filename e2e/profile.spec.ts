/*
 * Checks the tab of the user's own profile: what it shows when signed in, as a visitor and at
 * another venue, and what is left after signing out. Several tests first prepare a state, through
 * storage, the service or the theme button, and then load the page again, so that the result shows
 * where the page takes its data from. Layout is checked by geometry, with boxes and points in
 * place of texts.
 */
import { expect, test } from './fixtures'

test('who signs out leaves nothing of himself, on screen or in storage', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/index/index')
  const assets = page.getByText('总资产 (USDT)')
  await expect(assets).toBeVisible()
  await page.getByRole('navigation').getByRole('button', { name: '个人中心' }).tap()
  await expect(page.getByRole('heading', { name: 'Torvane Demo' })).toBeVisible()

  await page.getByRole('button', { name: '设置' }).tap()
  await page.getByRole('button', { name: '退出登录' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '退出登录' }).tap()
  await expect(page.getByRole('heading', { name: '登录/注册' })).toBeVisible()
  const kept = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))
  // The quotes tie the first part to whole keys, so `"torvane:token"` and
  // `"torvane:refresh_token"` match. The other parts are looked for anywhere, also inside stored
  // values.
  expect(kept).not.toMatch(/"torvane:(refresh_)?token"|13800138000|Torvane Demo/)

  // The home tab was filled before signing out, and its assets must not come back from a page that
  // was kept.
  await page.getByRole('navigation').getByRole('button', { name: '首页' }).tap()
  await expect(assets).toBeHidden()
})

test('the profile is read anew when the tab shows', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/index/index')
  // Storage belongs to an origin, so a page of the app has to be open before the old name can be
  // planted.
  await page.evaluate(() => localStorage.setItem('torvane:userInfor', '{"id":"10001","nickname":"Old name"}'))
  await page.goto('/pages/mine/index')
  await expect(page.getByRole('heading', { name: 'Torvane Demo' })).toBeVisible()
})

test('the theme changes at once, and lasts', async ({ page }) => {
  await page.goto('/pages/mine/index')
  await page.getByRole('button', { name: '切换到浅色模式' }).tap()
  await expect(page.locator('html')).toHaveAttribute('data-theme', 'light')
  await page.reload()
  // The button names the mode it leads to, so its offer of the dark one shows that light was kept.
  await expect(page.getByRole('button', { name: '切换到深色模式' })).toBeVisible()
})

test('a visitor is asked in where something is his own, and finds the rest open', async ({ page }) => {
  await page.goto('/pages/mine/index')
  await expect(page.getByText('#--')).toBeVisible()
  for (const name of ['登录/注册', '去登录', '消息中心', '设置', '我的收藏', '收货地址', '意见反馈']) {
    await page.getByRole('button', { name, exact: true }).tap()
    await expect(page).toHaveURL('/pages/login/index')
    await page.goBack()
    await expect(page).toHaveURL('/pages/mine/index')
  }
  await page.getByRole('button', { name: '帮助中心' }).tap()
  await expect(page).toHaveURL('/pages/mine/help-center')
})

test('at Bitget the tab is whole, and asks nothing of WEEX', async ({ page, signIn }) => {
  await signIn('bitget')
  await page.goto('/pages/mine/index')
  await expect(page.locator('html')).toHaveAttribute('data-venue', 'bitget')
  const asked: string[] = []
  page.on('request', (request) => /exchange\//.test(request.url()) && asked.push(request.url()))
  await page.reload()
  await expect(page.getByRole('heading', { name: 'Torvane Demo' })).toBeVisible()
  await page.getByRole('button', { name: '消息中心' }).tap()
  await expect(page).toHaveURL('/pages/mine/message-center')
  expect(asked).toEqual([])
})

test('a name without a gap stays within the screen', async ({ page, signIn, context }) => {
  await signIn()
  const { origins } = await context.storageState()
  // The stored value is JSON, so it has to be parsed to lose its quotes before it goes into the
  // header.
  const token = JSON.parse(origins[0]!.localStorage.find(({ name }) => name === 'torvane:token')!.value)
  const nickname = 'W'.repeat(30)
  await context.request.put('/api/v1/auth/me', {
    headers: { Authorization: `Bearer ${token}` },
    data: { nickname },
  })
  for (const url of ['/pages/mine/index', '/pages/mine/personal-center']) {
    await page.goto(url)
    const { x, width } = (await page.getByRole('heading', { name: nickname }).boundingBox())!
    expect(x + width).toBeLessThanOrEqual(390)
  }
})

test.describe('in English on a small phone', () => {
  test.use({ locale: 'en-US', viewport: { width: 320, height: 640 } })

  test('each control gets the tap on its middle, however little room there is', async ({ page, signIn }) => {
    await signIn()
    await page.goto('/pages/mine/index')
    await expect(page.getByRole('button', { name: 'PnL analysis' })).toBeVisible()
    await expect(page.getByRole('button', { name: /^UID/ })).toBeVisible()
    const missed = await page.locator('.profile-head button, .account button').evaluateAll((buttons) =>
      buttons
        .filter((button) => {
          const { left, top, width, height } = button.getBoundingClientRect()
          // The topmost element at the middle may be an icon inside the button, which counts as a
          // hit. Outside the viewport it is null, and the button counts as missed.
          return !button.contains(document.elementFromPoint(left + width / 2, top + height / 2))
        })
        .map((button) => button.textContent),
    )
    expect(missed).toEqual([])

    const badge = (await page.getByText('Balanced').boundingBox())!
    // Two pixels above the lower edge: near its border, too, the badge has to lead on. A tap by
    // coordinates hits whatever lies on top there.
    await page.touchscreen.tap(badge.x + badge.width / 2, badge.y + badge.height - 2)
    await expect(page).toHaveURL(/assessment/)
  })
})
