/*
 * Goes through the tutorials: search, chapters with pictures, the beginner's path and the videos.
 * Most steps end with a check of the address, because the way back matters as much as the way in.
 * Locators are limited to the page that isn't inert, and taps on moving screens get their
 * coordinates from the touch helpers. Pictures and videos are judged by what the browser really
 * loaded, played and laid out.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { doubleTap, placeOf } from './touch'

const TUTORIAL = '/pages/mine/tutorial'

const top = (page: Page) => page.locator('.page:not([inert])')
const button = (page: Page, name: string | RegExp) => top(page).getByRole('button', { name })
const pictures = (page: Page) => top(page).getByRole('button', { name: /^图片/ })

test('an answer is searched, read with its pictures, and asked about', async ({ page, signIn }) => {
  await signIn()
  await page.goto(TUTORIAL)
  await top(page).getByRole('searchbox').or(top(page).getByRole('textbox')).fill('最大 回撤')
  await expect(top(page).getByText(/^找到 \d+ 篇相关教程$/)).toBeVisible()
  await button(page, /^查找、评估并启动策略/).tap()

  await expect(pictures(page)).toHaveCount(9)
  const image = pictures(page).last().locator('img')
  // Measured before the picture is scrolled to. Its natural width is 0 until it has loaded and 750
  // afterwards; the equal height below shows that its space was reserved and the text beneath
  // doesn't jump.
  const place = await image.boundingBox()
  await image.scrollIntoViewIfNeeded()
  await expect.poll(() => image.evaluate((it: HTMLImageElement) => it.naturalWidth)).toBe(750)
  expect((await image.boundingBox())!.height).toBe(place!.height)
  await pictures(page).last().tap()
  await expect(page.getByRole('dialog')).toContainText('9 / 9')
  // Back closes only the viewer; the chapter must still be there for the next tap.
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()

  await button(page, '问 AI 助手').tap()
  await expect(page).toHaveURL('/pages/index/assistant')
  await expect(top(page).getByText('教程摘要：先找到合适的策略')).toBeVisible()
  await expect(top(page).locator('.answer').last()).toContainText(/\S/)
})

test("a chapter's arrow leads to the tutorials, from where it was opened or by its address", async ({
  page,
}) => {
  // Opened by its address, the chapter has no list behind it in the history, yet the arrow must
  // lead there. Further down the same arrow is tried with the list really behind it.
  await page.goto(`${TUTORIAL}?id=ch13`)
  await button(page, '返回').tap()
  await expect(page).toHaveURL(TUTORIAL)
  await button(page, '如何绑定 WEEX 并确认已连接？').tap()
  await expect(page).toHaveURL(`${TUTORIAL}?id=ch02`)
  await button(page, '返回').tap()
  await expect(page).toHaveURL(TUTORIAL)
  await button(page, '返回').tap()
  await expect(page).toHaveURL('/pages/mine/index')
})

test("the beginner's path leads to the strategies, and back the way one came", async ({ page }) => {
  await page.goto(TUTORIAL)
  await button(page, '查看完整新手指引').tap()
  for (const lesson of ['注册账号', '风险测评', '绑定 WEEX', '找到策略', '启动策略']) {
    await expect(top(page).getByRole('heading', { name: lesson, level: 1 })).toBeVisible()
    await expect(top(page).locator('main img')).toBeVisible()
    // The second tap must not skip what the first one leads to.
    await doubleTap(page, await placeOf(button(page, '下一步')))
    // Each lesson has an introduction and then its pictures. Had the second tap counted as well,
    // the path would have moved beyond them.
    await expect(pictures(page).first()).toBeVisible()
    // One lesson is enough to show that going back from the pictures returns to the introduction
    // and not out of the path.
    if (lesson === '注册账号') {
      await page.goBack()
      await expect(top(page).getByText('本步骤将帮助你:')).toBeVisible()
      await button(page, '下一步').tap()
    }
    // The last lesson names its button differently, so both labels are accepted.
    await button(page, /^(下一步|完成，开始使用)$/).tap()
  }
  await expect(page).toHaveURL('/pages/strategy/index')
})

test.describe('where an operator lacks a picture', () => {
  test.use({ expectedErrors: [/404/] })

  test('its part of the chapter goes with it', async ({ page }) => {
    await page.route('**/ch13-01.webp', (route) => route.fulfill({ status: 404 }))
    await page.goto(`${TUTORIAL}?id=ch13`)
    const steps = top(page).getByRole('heading', { name: '概览' })
    // Waits for the chapter itself, since the counts of zero below would also hold on a page that
    // is still empty.
    await expect(steps).toBeVisible()
    await top(page).getByText('还没解决？').scrollIntoViewIfNeeded()
    await expect(top(page).getByRole('heading', { name: '系统设置与提醒设置' })).toHaveCount(0)
    await expect(top(page).locator('main img')).toHaveCount(0)
  })
})

test('one video follows the other, in a player as large as the phone allows', async ({ page }) => {
  await page.setViewportSize({ width: 375, height: 700 })
  await page.goto(TUTORIAL)
  const video = top(page).locator('video')
  const size = async () => {
    const { width, height } = (await video.boundingBox())!
    return [Math.round(width), Math.round(height)]
  }
  // Gives false until playback has moved on, then the video's label, so it passes only when the
  // right video is running.
  const plays = (title: string) =>
    expect
      .poll(() => video.evaluate((it: HTMLVideoElement) => it.currentTime > 0 && it.ariaLabel))
      .toBe(title)

  await button(page, /启动第一个策略/).tap()
  await plays('启动第一个策略')
  // An upright video is limited by its height: 380 × 9 / 16 is 213.75, rounded to 214. The wide
  // one below is limited by its width: 343 × 9 / 16 is 192.9, rounded to 193.
  expect(await size()).toEqual([214, 380])
  // Jumps to 0.3 seconds before the end, so the change to the next video comes by itself and soon.
  await video.evaluate((it: HTMLVideoElement) => (it.currentTime = it.duration - 0.3))
  await plays('看懂策略的数据')
  await page.goBack()

  await button(page, /创建自己的策略/).tap()
  await plays('创建自己的策略')
  expect(await size()).toEqual([343, 193])
})
