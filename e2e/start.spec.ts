/*
 * Checks how the app comes up: from an address, from a reload, from the browser's cache, with late
 * texts and in another language. Tests that watch or hold back requests set up their listeners and
 * routes before the load that these have to catch. Held requests are released by the test itself,
 * which fixes the order in which page, scripts and texts arrive.
 */
import { expect, test } from './fixtures'

test('an address opens its page, and back leads home', async ({ page }) => {
  await page.goto('/pages/mine/order-detail')
  await expect(page.getByRole('heading', { name: '成交明细' })).toBeVisible()

  await page.reload()
  await expect(page.getByRole('heading', { name: '成交明细' })).toBeVisible()

  // Opened by its address, the page has no other page of the app behind it, so back needs a place
  // of its own to go to.
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page).toHaveURL('/pages/index/index')
})

test('tabs switch in place, and a reload keeps the tab', async ({ page }) => {
  const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name, exact: true })
  await page.goto('/')
  await expect(tab('首页')).toHaveAttribute('aria-current', 'page')

  await tab('个人中心').tap()
  await expect(page).toHaveURL('/pages/mine/index')
  await page.reload()
  await expect(tab('个人中心')).toHaveAttribute('aria-current', 'page')

  await tab('首页').tap()
  await expect(page).toHaveURL('/pages/index/index')
})

test('what the home tab needs first leaves with the page, and only once', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  const figures = page.getByRole('button', { name: /^运行中策略/ })
  await page.goto('/')
  // Shows that the signed-in tab works before its requests are counted. The listener is added only
  // afterwards, so this first load isn't included.
  await expect(figures).toContainText('4 个')

  const asked: string[] = []
  const first = ['/exchange/weex/assets', '/strategies/my/overview', '/exchange/accounts', '/auth/me']
  // Gives one count per path in the order of first: if only the last one were asked twice, the
  // result would be [1, 1, 1, 2]. Queries don't matter, as only the pathname is compared.
  const timesAsked = () => first.map((name) => asked.filter((path) => path === `/api/v1${name}`).length)
  page.on('request', (request) => asked.push(new URL(request.url()).pathname))
  // The script arrives only after the calls have left.
  await page.route('**/assets/index-*.js', async (route) => {
    // The script is held until each call has been seen once, so the calls can't come from the
    // script itself.
    await expect.poll(timesAsked).toEqual([1, 1, 1, 1])
    await route.continue()
  })
  await page.reload()
  await expect(figures).toContainText('4 个')
  // Waits until the network has been quiet for a moment, so that a late repetition by the script
  // would still be counted.
  await page.waitForLoadState('networkidle')
  expect(timesAsked()).toEqual([1, 1, 1, 1])

  await page.unrouteAll()
  // Calls that leave this early carry an expired login, and the figures have to appear
  // nevertheless.
  await scenario({ login: 'expired' })
  await page.reload()
  await expect(figures).toContainText('4 个')
})

test.describe('a page that the browser has kept', () => {
  test.use({ expectedErrors: [/ERR_BLOCKED_BY_CLIENT/] })

  test('starts the app, is renewed for the next start, and given up without its scripts', async ({
    page,
  }) => {
    // Holds one entry per request for the root: true when the browser navigates, false when a
    // script fetches it. [true, false] therefore means a load followed by a renewal in the
    // background.
    const requests: boolean[] = []
    page.on('request', (request) => {
      if (new URL(request.url()).pathname === '/') requests.push(request.isNavigationRequest())
    })
    // A transfer size of 0 tells that the document came from the browser's cache and not over the
    // network.
    const isKept = () =>
      page.evaluate(
        () =>
          (performance.getEntriesByType('navigation')[0] as PerformanceNavigationTiming).transferSize === 0,
      )
    await page.goto('/')
    expect(await isKept()).toBe(false)
    await expect.poll(() => requests).toEqual([true, false])
    await page.goto('/')
    await expect(page.getByRole('navigation')).toBeVisible()
    expect(await isKept()).toBe(true)

    // Blocking by address goes through the DevTools protocol, which Playwright offers for Chromium
    // only.
    const browser = await page.context().newCDPSession(page)
    await browser.send('Network.enable')
    await browser.send('Network.setBlockedURLs', { urls: ['*/assets/*.js'] })
    await page.goto('/')
    // The page must replace itself with one from the network. Reading it during that navigation
    // can throw, so the whole check is repeated until it holds.
    await expect(async () => expect(await isKept()).toBe(false)).toPass()
    await browser.send('Network.setBlockedURLs', { urls: [] })
    await page.reload()
    await expect(page.getByRole('navigation')).toBeVisible()
  })
})

test('the home tab stands before most texts have come, and other tabs open with them', async ({
  page,
  signIn,
}) => {
  await signIn()
  let letThemCome!: () => void
  // The executor runs at once, so letThemCome is assigned before anything can call it.
  const come = new Promise<void>((resolve) => (letThemCome = resolve))
  await page.route('**/assets/texts-*.json', async (route) => {
    await come
    await route.continue()
  })
  await page.goto('/')
  await expect(page.getByRole('button', { name: /^运行中策略/ })).toContainText('4 个')
  await expect(page.getByRole('button', { name: /^BTC \/ USDT .*\d/ })).toBeVisible()
  await expect(page.getByRole('article').first()).toBeVisible()
  // No text shows as its key.
  await expect(page.locator('#app')).not.toContainText(/[a-z]_|[a-z]\.[a-z]/)

  await page.getByRole('navigation').getByRole('button', { name: '个人中心' }).tap()
  const settings = page.getByRole('button', { name: '设置' }).first()
  // While its texts are missing, the tab must hold back the button. The locator is evaluated again
  // after the release, so it then finds the real one.
  await expect(settings).toHaveCount(0)
  letThemCome()
  await expect(settings).toBeVisible()
})

test.describe('on an English phone', () => {
  test.use({ locale: 'en-GB' })

  test('the app speaks English', async ({ page }) => {
    await page.goto('/')
    await expect(page.getByRole('navigation').getByRole('button')).toHaveText([
      'Home',
      'Strategies',
      'My Strategies',
      'AI Assistant',
      'Profile',
    ])
    // The region is dropped: en-GB leads to plain "en".
    await expect(page.locator('html')).toHaveAttribute('lang', 'en')
  })
})
