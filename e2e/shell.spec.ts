/*
 * Drives the app's shell through a real browser: the stack of pages, the tabs, dialogs, the
 * floating button, outside pages, app updates and the install data. Many of the tests open a
 * development page whose buttons each start one navigation or dialog. The outcome is read from its
 * heading, its "Answer" output, the address and the number of `.page` elements. Locators resolve
 * anew at each use, so the short helpers follow whichever page is on top after a step. Checks that
 * retry come before plain reads, because a plain read doesn't wait for a page change to finish.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { doubleTap, moveFingers, placeOf, touchScreen } from './touch'

/**
 * The query parameter `n` shows up in the heading: `?n=2` gives "Page 2", and without it the page
 * is "Page 1". Open leads from one number to the next.
 */
const HERE = '/pages/dev/shell'

/**
 * Covered pages stay in the document. Without the `inert` filter, "Open" would match once per page
 * on the stack, and Playwright refuses to tap a locator with several matches. Dialogs are looked
 * up from `page` instead.
 */
const shown = (page: Page) => page.locator('.page:not([inert])')
/**
 * `exact` keeps "Back" from also matching "Back or home".
 */
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
const title = (page: Page) => shown(page).getByRole('heading', { level: 1 })
const answer = (page: Page) => shown(page).getByLabel('Answer')
const floating = (page: Page) => page.locator('.fab')
/**
 * Rounding lets the checks compare whole pixels. A hidden or absent button has no box, so callers
 * need it on screen.
 */
const place = async (page: Page) => Math.round((await floating(page).boundingBox())!.x)
/**
 * Reads the position once, without retrying, so wait for the right heading first or the old page
 * is measured.
 */
const scrolled = (page: Page) =>
  shown(page)
    .locator('.scroll-pane')
    .evaluate((pane) => pane.scrollTop)

test.describe('a start without the network', () => {
  test.use({ expectedErrors: [/ERR_FAILED/] })

  test('says so after a while, and can be tried again', async ({ page }) => {
    // No script under `assets` arrives, so the Reload button has to appear without their help.
    await page.route('**/assets/*.js', (route) => route.abort())
    await page.goto('/')
    const retry = page.getByRole('button', { name: 'Reload' })
    // The button comes only after a delay, hence a longer limit than the other checks have.
    await expect(retry).toBeVisible({ timeout: 12_000 })
    // The blocks must go before the tap, or the new attempt would fail like the first.
    await page.unrouteAll()
    await retry.tap()
    await expect(page.getByRole('button', { name: '首页' })).toBeVisible()
    await expect(retry).toBeHidden()
  })
})

test.describe('pages', () => {
  test('one page lies on the stack twice, each as it was left', async ({ page }) => {
    await page.goto(`${HERE}?n=1`)
    await shown(page).getByText('Row 40', { exact: true }).scrollIntoViewIfNeeded()
    const depth = await scrolled(page)
    // A depth near 0 would prove nothing later: a page that had lost its position would pass too.
    expect(depth).toBeGreaterThan(500)

    await button(page, 'Open').tap()
    await expect(title(page)).toHaveText('Page 2')
    await expect(page.locator('.page')).toHaveCount(2)
    await expect(page.locator('.page.covered')).toHaveCount(1)
    // Both pages are the same route with another `n`. Starting at 0 while the first stands at
    // `depth` shows that each has a scroll position of its own.
    expect(await scrolled(page)).toBe(0)

    await page.goBack()
    await expect(title(page)).toHaveText('Page 1')
    expect(await scrolled(page)).toBe(depth)
    await expect(button(page, 'Open')).toBeFocused()
    await page.goForward()
    await expect(title(page)).toHaveText('Page 2')
    await expect(page).toHaveURL(`${HERE}?n=2`)
  })

  test('the second tap of a double tap does nothing to what has come in its place', async ({ page }) => {
    await page.goto(HERE)
    // Measured once and used again further down, when a popup covers this same button.
    const opener = await placeOf(button(page, 'Open'))
    await doubleTap(page, opener)
    // If the second tap counted, it would press the Open of page 2, and two pages would be
    // covered.
    await expect(page.locator('.page.covered')).toHaveCount(1)
    await expect(title(page)).toHaveText('Page 2')
    await doubleTap(page, await placeOf(button(page, 'Back')))
    await expect(title(page)).toHaveText('Page 1')

    // A tap on the mask closes the popup. The button is right below.
    await button(page, 'Popup').tap()
    await placeOf(page.getByText('Popup of page 1'))
    // The first tap closes the popup, the second lands where Open is. The heading check below
    // would find page 2 if that tap had got through.
    await doubleTap(page, opener)
    await expect(page.getByRole('dialog')).toHaveCount(0)

    const question = page.getByRole('alertdialog')
    await button(page, 'Two questions').tap()
    await doubleTap(page, await placeOf(question.getByRole('button', { name: '确定' })))
    // The second question has its 确定 ready when the second tap comes. One question must remain,
    // and its name 保存 tells that it is the later one, still unanswered.
    await expect(question).toHaveCount(1)
    await placeOf(question.getByRole('button', { name: '确定' }))
    await expect(question).toHaveAccessibleName('保存')
    await expect(title(page)).toHaveText('Page 1')
    await question.getByRole('button', { name: '取消' }).tap()

    // It doesn't answer a dialog that has opened under it either.
    await doubleTap(page, await placeOf(button(page, 'Choice')))
    await page.getByRole('button', { name: '删除' }).tap()
    await expect(answer(page)).toHaveText('1')
  })

  test('a redirect takes the place of its page, and a relaunch that of all', async ({ page }) => {
    await page.goto(HERE)
    await button(page, 'Open').tap()
    // Redirect adds 100 to the number, so page 2 becomes 102. The stack is then 1, 102 and no
    // longer holds 2, which is why Back ends at page 1.
    await button(page, 'Redirect').tap()
    await expect(title(page)).toHaveText('Page 102')
    await button(page, 'Back').tap()
    await expect(title(page)).toHaveText('Page 1')

    await button(page, 'Open').tap()
    await button(page, 'Relaunch').tap()
    await expect(page.locator('.page')).toHaveCount(1)
    // After a relaunch there is nothing to go back to, so this button takes its other way and goes
    // home.
    await button(page, 'Back or home').tap()
    await expect(page).toHaveURL('/pages/index/index')
  })

  test('a reload keeps the page, and below it the browser finds the last one again', async ({ page }) => {
    await page.goto(HERE)
    await button(page, 'Open').tap()
    await expect(page).toHaveURL(`${HERE}?n=2`)
    // A reload drops the pages held in memory. Page 1 must then be built again from its history
    // entry when the browser goes back.
    await page.reload()
    await expect(title(page)).toHaveText('Page 2')
    await page.goBack()
    await expect(title(page)).toHaveText('Page 1')
    await page.goForward()
    await expect(title(page)).toHaveText('Page 2')
    await page.reload()
    // Going back by the app's own button has to work after a reload as well, when the page below
    // exists only in the browser's history.
    await button(page, '返回').tap()
    await expect(title(page)).toHaveText('Page 1')
  })

  test('an address opens its page, and one that the app does not have the home tab', async ({ page }) => {
    // Three things are put right at once: the capital letter, the slash at the end and the
    // repeated parameter, of which the first value, 7, wins.
    await page.goto('/Pages/dev/shell/?n=7&n=8')
    await expect(title(page)).toHaveText('Page 7')
    await expect(page).toHaveURL(`${HERE}?n=7`)
    await page.goto('/pages/nowhere?from=mail')
    await expect(button(page, '首页')).toHaveAttribute('aria-current', 'page')
    // The unknown path is replaced but its query stays, so `from=mail` is still there on the home
    // tab.
    await expect(page).toHaveURL('/pages/index/index?from=mail')
  })

  test.describe('whose code stays away', () => {
    // Aborted requests report the first of these errors, requests made offline the second.
    test.use({ expectedErrors: [/ERR_(FAILED|INTERNET_DISCONNECTED)/] })

    test('come with the network, and what was typed is still there', async ({ page, context }) => {
      await page.goto('/pages/login/index')
      const password = page.getByLabel('密码', { exact: true })
      await password.fill('secret-1')
      await context.setOffline(true)
      // The code of this page is fetched on the way to it, so being offline stops it while the
      // login page keeps working.
      await button(page, '忘记密码').tap()
      await expect(shown(page).getByRole('alert')).toContainText('加载失败')
      await context.setOffline(false)
      // Nothing is tapped here: the return of the network alone must bring the page.
      await expect(shown(page).getByRole('textbox').first()).toBeVisible()
      await page.goBack()
      await expect(password).toHaveValue('secret-1')
    })

    test('say so, and load when asked again', async ({ page }) => {
      // Blocks just the requests with this name in their address. The shell around the page still
      // loads and can show the failure.
      await page.route(/ShellPage/, (route) => route.abort())
      await page.goto(HERE)
      await expect(shown(page).getByRole('alert')).toContainText('加载失败')

      await page.unroute(/ShellPage/)
      await button(page, '重试').tap()
      await expect(title(page)).toHaveText('Page 1')
    })
  })
})

test.describe('tabs', () => {
  test('a switch changes the address and leaves the history alone', async ({ page }) => {
    await page.goto('/pages/strategy/index')
    const steps = await page.evaluate(() => history.length)
    await expect(button(page, '策略')).toHaveAttribute('aria-current', 'page')
    await button(page, 'AI助手').tap()
    await expect(page).toHaveURL('/pages/index/assistant')
    // An equal length means that the switch replaced the current history entry. A pushed one would
    // make back walk through the tabs.
    expect(await page.evaluate(() => history.length)).toBe(steps)
  })

  test('a way to a tab closes the pages above it', async ({ page }) => {
    await page.goto('/')
    await expect(button(page, '首页')).toBeVisible()
    await page.goto(HERE)
    await button(page, 'Open').tap()
    await button(page, 'Profile tab').tap()
    await expect(button(page, '个人中心')).toHaveAttribute('aria-current', 'page')
    await expect(page).toHaveURL('/pages/mine/index')
    await expect(page.locator('.page')).toHaveCount(1)
  })
})

test.describe('dialogs', () => {
  test('back closes the popup, then the page', async ({ page }) => {
    await page.goto(HERE)
    await button(page, 'Open').tap()
    await button(page, 'Popup').tap()
    await expect(page.getByRole('dialog')).toContainText('Popup of page 2')
    // With the popup open, a step back is used up by closing it, and page 2 stays. The next step
    // takes page 2 away.
    await page.goBack()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(title(page)).toHaveText('Page 2')
    await page.goBack()
    await expect(title(page)).toHaveText('Page 1')
  })

  test.describe('with another site before', () => {
    // Browsers look for an icon themselves.
    test.use({ expectedErrors: [/favicon/] })

    test('on the first page too, back closes what is open before it leaves the app', async ({ page }) => {
      // A plain file of the same server plays the other site: it doesn't run the app, and its
      // address is easy to recognise on the way out.
      await page.goto('/manifest.webmanifest')
      await page.goto(HERE)
      // The second round shows that back still works for a popup after it has closed one before.
      for (const _ of ['once', 'again']) {
        await button(page, 'Popup').tap()
        await expect(page.getByRole('dialog')).toBeVisible()
        await page.goBack()
        await expect(page.getByRole('dialog')).toHaveCount(0)
        await expect(title(page)).toHaveText('Page 1')
      }
      await button(page, 'Open').tap()
      await page.goBack()
      await expect(title(page)).toHaveText('Page 1')
      // One step must be enough to leave. A history entry left over from the popups or from page 2
      // would swallow it.
      await page.goBack()
      await expect(page).toHaveURL('/manifest.webmanifest')
    })
  })

  test('a question takes no for leaving it, a notice waits to be read', async ({ page }) => {
    const question = page.getByRole('alertdialog')
    await page.goto(HERE)
    await button(page, 'Question').tap()
    await expect(question).toHaveAccessibleName('删除')
    // The focus starts on the refusal, and Escape gives the same answer, `false`.
    await expect(question.getByRole('button', { name: '取消' })).toBeFocused()
    await page.keyboard.press('Escape')
    await expect(answer(page)).toHaveText('false')

    await button(page, 'Question').tap()
    await question.getByRole('button', { name: '确定' }).tap()
    await expect(answer(page)).toHaveText('true')

    await button(page, 'Notice').tap()
    // Pressed several times because Chromium lets a page hold a native dialog open against Escape
    // only so often without other input. One press would prove less.
    for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')
    await question.getByRole('button', { name: '确定' }).tap()
    await expect(question).toHaveCount(0)
    await expect(button(page, 'Notice')).toBeFocused()
  })

  test('a choice gives its place in the list, a tap beside it none', async ({ page }) => {
    await page.goto(HERE)
    await button(page, 'Choice').tap()
    await page.getByRole('button', { name: '删除' }).tap()
    await expect(answer(page)).toHaveText('1')
    await button(page, 'Choice').tap()
    await placeOf(page.getByRole('button', { name: '删除' }))
    await page.touchscreen.tap(100, 100)
    // `null` sets leaving apart from a choice, which answers with a number such as the 1 above.
    await expect(answer(page)).toHaveText('null')
  })
})

test.describe('the floating button', () => {
  test('tucks into the side where it is dropped, and comes out at a tap', async ({ page, signIn }) => {
    await signIn()
    await page.goto('/')
    const box = (await floating(page).boundingBox())!
    // One finger, given as a path: it starts inside the button and is lifted at x 60, near the
    // left side. The button must then go on to 0 by itself.
    await moveFingers(page, [
      [
        [box.x + 10, box.y + 30],
        [60, 400],
      ],
    ])
    // Polled, since the button may still be moving when the finger is up.
    await expect.poll(() => place(page)).toBe(0)

    await page.reload()
    await expect.poll(() => place(page)).toBe(0)
    await floating(page).tap()
    // The first tap only brings the button out, to 16 pixels from the side. It takes a second one
    // to open the assistant, where the button is absent.
    await expect.poll(() => place(page)).toBe(16)
    await floating(page).tap()
    await expect(page).toHaveURL('/pages/index/assistant')
    await expect(floating(page)).toHaveCount(0)
  })

  test('belongs to who is signed in, and gives way to popups', async ({ page, signIn }) => {
    await page.goto(HERE)
    await expect(title(page)).toBeVisible()
    await expect(floating(page)).toHaveCount(0)

    // An open app would restart by itself.
    await page.goto('/sandbox')
    await signIn()
    await page.goto(HERE)
    await expect(floating(page)).toBeVisible()
    await button(page, 'Popup').tap()
    await expect(floating(page)).toHaveCount(0)
  })
})

test.describe('a page from outside', () => {
  const news = 'https://news.test/today?id=1'
  const open = async (page: Page) => {
    await page.goto(`${HERE}?url=${encodeURIComponent(news)}`)
    await button(page, 'Web page').tap()
  }

  test('is named, and opens in the browser', async ({ page, context }) => {
    // Set on the context and not on `page`, because the site opens in a tab of its own, which a
    // route of `page` would not cover.
    await context.route('https://news.test/**', (route) => route.fulfill({ body: 'News' }))
    await open(page)
    await expect(shown(page).getByText(news)).toBeVisible()
    // The wait for the new tab starts together with the tap. Started afterwards, it could miss the
    // event.
    const [site] = await Promise.all([context.waitForEvent('page'), button(page, '在浏览器中打开').tap()])
    await expect(site).toHaveURL(news)
  })

  test('stands in a web view of the phone, and gives way to the page before', async ({ page }) => {
    await page.addInitScript(() => {
      const torvaneShell = {
        openWebView: (url: string) =>
          new Promise((close) => Object.assign(window, { webView: { url, close } })),
      }
      Object.assign(window, { torvaneShell })
    })
    await open(page)
    const view = await page.waitForFunction(() => Reflect.get(window, 'webView'))
    expect(await view.evaluate(({ url }) => url)).toBe(news)
    // `close` is a function and can't be handed over to the test process, so it is called inside
    // the page through the handle.
    await view.evaluate(({ close }) => close())
    // Page 1 is back without a tap: the end of the web view also closes the page that opened it.
    await expect(title(page)).toHaveText('Page 1')
  })
})

test.describe('in the app on a phone', () => {
  test.use({ userAgent: 'Mozilla/5.0 (Linux; Android 14) Chrome/140.0 Mobile' })

  test('a forced update stays in sight until it is taken', async ({ page, context, scenario }) => {
    // Init scripts run at every load, so the version is there again after the reload below. It is
    // lower than the 1.3.0 on offer.
    await page.addInitScript(() => Object.assign(window, { torvaneShell: { version: '1.2.11' } }))
    const prompt = page.getByRole('dialog', { name: '发现新版本' })

    await scenario({ update: 'forced' })
    await page.goto('/')
    await expect(prompt).toContainText('v1.3.0')
    await page.keyboard.press('Escape')
    await page.touchscreen.tap(5, 5)
    // Being forced shows in the buttons: there is no 稍后再说 to put it off. Escape and the tap in the
    // corner have not closed the prompt either.
    await expect(prompt.getByRole('button')).toHaveText(['立即更新'])
    const [store] = await Promise.all([context.waitForEvent('page'), prompt.getByRole('button').tap()])
    await store.close()
    // Coming back from the store without the update changes nothing, so the prompt must still
    // stand.
    await expect(prompt).toBeVisible()

    await scenario({ update: 'offered' })
    await page.reload()
    await touchScreen(page)
    await prompt.getByRole('button', { name: '稍后再说' }).tap()
    await expect(prompt).toHaveCount(0)
  })

  test('a forced update that can not be installed lets the user go on', async ({ page, context }) => {
    await page.addInitScript(() => Object.assign(window, { torvaneShell: { version: '1.2.11' } }))
    const update = { has_update: true, force_update: true, version: '1.3.0', download_url: '/app.apk' }
    await page.route('**/app/check-update?*', (route) => route.fulfill({ json: { code: 0, data: update } }))
    await page.goto('/')
    const prompt = page.getByRole('dialog', { name: '发现新版本' })
    await prompt.getByRole('button', { name: '立即更新' }).tap()
    await expect(page.getByText('当前环境不支持应用更新')).toBeVisible()
    // No tab was opened for the download. After this failure the prompt offers 稍后再说 although the
    // update is forced, so the user isn't locked out.
    expect(context.pages()).toHaveLength(1)
    await prompt.getByRole('button', { name: '稍后再说' }).tap()
    await expect(prompt).toHaveCount(0)
  })
})

test('a phone can add the app to its home screen', async ({ page, baseURL }) => {
  await page.goto('/')
  // Asks Chromium for the manifest as it has parsed it, over its debugging protocol. That is where
  // errors show, `display` has Chromium's own spelling and the start address is absolute.
  const browser = await page.context().newCDPSession(page)
  const { errors, manifest } = await browser.send('Page.getAppManifest')
  expect(errors).toEqual([])
  expect(manifest).toMatchObject({ name: 'Torvane', display: 'kStandalone', startUrl: baseURL })

  // Decodes the picture in the page and measures it, so an icon whose real size differs from the
  // declared one is found. A picture 192 pixels wide and high gives "192x192".
  const sizeOf = (icon: string) =>
    page.evaluate(async (address) => {
      const { width, height } = await createImageBitmap(await (await fetch(address)).blob())
      return `${width}x${height}`
    }, icon)
  const icons = manifest.icons ?? []
  expect(icons.map(({ sizes }) => sizes)).toContain('192x192')
  for (const { url, sizes } of icons) expect(await sizeOf(url)).toBe(sizes)
  const icon = await page.locator('link[rel=apple-touch-icon]').getAttribute('href')
  expect(await sizeOf(icon!)).toBe('180x180')
})
