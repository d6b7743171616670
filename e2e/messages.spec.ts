/*
 * Checks messages, favourites and the help pages, for users who are signed in and for visitors.
 * The tests on messages cut the socket right after signing in, so that the counts on the tabs
 * depend on nothing but the taps. Failures of the service are switched on for one group of paths
 * at a time, and the tests expect an error with a retry in place of an empty list. Going back must
 * lead to the state that was left.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { doubleTap, placeOf } from './touch'

const shown = (page: Page) => page.locator('.page:not([inert])')
/**
 * The name may stand anywhere in the label of the row, which also holds other text. It is read as
 * a pattern, so special characters would need escaping.
 */
const row = (page: Page, name: string) => shown(page).getByRole('button', { name: new RegExp(name) })
const tab = (page: Page, name: string) => shown(page).getByRole('tab', { name: new RegExp(name) })
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })

test.describe('messages', () => {
  // New messages would change the counts.
  test.use({ expectedErrors: [/WebSocket|503/] })
  test.beforeEach(async ({ signIn, scenario }) => {
    await signIn()
    await scenario({ socket: 'cut' })
  })

  test.describe('that try to run something', () => {
    // The browser refuses it too, and says so.
    test.use({ expectedErrors: [/WebSocket|503|inline event handler/] })

    test('show what their editors wrote, and nothing of what they tried to run', async ({ page }) => {
      await page.goto('/pages/mine/message-center')
      // The signs have to appear as written: text that looks like a tag must be neither dropped
      // nor taken for one.
      await expect(row(page, '返佣档位调整')).toContainText('2 < 3 > 1')
      await row(page, '广场上线策略分享').tap()
      await expect(shown(page).getByText('把订阅码发给朋友 & 群友')).toBeVisible()
      // The check fails if there is more than one link, so a second one in this message would be
      // noticed as well.
      await expect(shown(page).getByRole('link')).toHaveAttribute('href', 'https://example.com/sharing')
      // The expression is evaluated in the page itself. The variable would exist if a script or
      // handler in the message had run.
      expect(await page.evaluate('window.hacked')).toBeUndefined()
      await button(page, '图片').tap()
      await expect(page.getByRole('dialog', { name: '图片' })).toBeVisible()
      await page.goBack()
      await button(page, '查看相关内容').tap()
      await expect(page).toHaveURL('/pages/strategy/index')
    })
  })

  test('lead to pages of the app', async ({ page }) => {
    await page.goto('/pages/mine/message-center')
    await row(page, '策略已止盈平仓').tap()
    await shown(page).getByRole('link', { name: '我的策略' }).tap()
    await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  })

  test('are read one by one, then all at once', async ({ page }) => {
    await page.goto('/pages/mine/message-center')
    await expect(tab(page, '未读 5')).toHaveAttribute('aria-selected', 'true')
    await shown(page).getByRole('group').getByRole('button', { name: '资产 1' }).tap()
    // This message belongs to another category, so its absence shows that the filter works before
    // the next one is opened.
    await expect(row(page, '策略已止盈平仓')).toBeHidden()
    await row(page, '返佣档位调整').tap()
    await button(page, '查看相关内容').tap()
    await expect(shown(page).getByText('https://example.com/levels')).toBeVisible()
    // Two steps back are needed: from the address shown to the message, and from there to the
    // list.
    await page.goBack()
    await expect(button(page, '查看相关内容')).toBeVisible()
    await page.goBack()
    // It was the last one in its category: the list is empty, but the tab stays.
    await expect(shown(page).getByText('暂无未读消息')).toBeVisible()
    // One of the five has been read. The count covers all categories, although the list is still
    // filtered.
    await expect(tab(page, '未读 4')).toHaveAttribute('aria-selected', 'true')

    await button(page, '全部已读').tap()
    // Marking them also changes to the other tab, and the message read before is found there.
    await expect(tab(page, '已读 32')).toHaveAttribute('aria-selected', 'true')
    await expect(row(page, '返佣档位调整')).toBeVisible()
  })

  test('say that they could not be loaded, and come with a retry', async ({ page, scenario }) => {
    await scenario({ service: 'failing', paths: '/api/v1/messages' })
    await page.goto('/pages/mine/message-center')
    await expect(shown(page).getByText('消息加载失败')).toBeVisible()
    // A failure must not look like an empty box, which would tell the user that nothing has come.
    await expect(shown(page).getByText('暂无未读消息')).toBeHidden()
    await scenario({ service: 'up' })
    await button(page, '重试').tap()
    await expect(row(page, '策略已止盈平仓')).toBeVisible()

    await tab(page, '已读').tap()
    await expect(row(page, '奖励已到账')).toBeVisible()
    // The first rows are already there when the service fails, so the error concerns the next
    // ones.
    await scenario({ service: 'failing', paths: '/api/v1/messages' })
    await shown(page)
      .locator('.pane:not([inert]) .scroll-pane')
      .evaluate((pane) => pane.scrollTo(0, 9999))
    await expect(button(page, '加载失败，点击重试')).toBeVisible()
    // The rows loaded earlier must stay beside the error.
    await expect(row(page, '奖励已到账')).toBeAttached()
  })
})

test('a favourite is removed by one request, however often its heart is tapped', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/mine/favorites')
  const cards = shown(page).getByRole('article')
  await expect(cards).toHaveCount(3)
  // The place is taken before the first tap. If the next card moves up under the finger, the
  // second tap must not remove that one too, so two of three have to remain.
  await doubleTap(page, await placeOf(cards.first().getByRole('button', { name: '取消收藏' })))
  await expect(cards).toHaveCount(2)
  // After a reload the list comes from the service, which must have removed just one as well.
  await page.reload()
  await expect(cards).toHaveCount(2)

  const name = await cards.first().getByRole('heading').innerText()
  await cards.first().getByRole('button', { name }).tap()
  await expect(page).toHaveURL(/strategy\/detail\?id=\d+/)
  await page.goBack()
  // The list goes from two to one to none. Waiting for the count each time keeps the next tap from
  // hitting a card that is about to go.
  for (const left of [1, 0]) {
    await cards.first().getByRole('button', { name: '取消收藏' }).tap()
    await expect(cards).toHaveCount(left)
  }
  await expect(shown(page).getByText('暂无收藏的策略')).toBeVisible()
})

test.describe('help', () => {
  test.use({ expectedErrors: [/503/] })

  test('is there for a visitor too, also after a bad connection', async ({ page, scenario }) => {
    await scenario({ service: 'failing', paths: '/api/v1/help-articles' })
    await page.goto('/pages/mine/help-center')
    await expect(shown(page).getByText('加载失败')).toBeVisible()
    await scenario({ service: 'up' })
    await button(page, '重试').tap()

    // The text is part of an answer further down, so having it in view shows that its question was
    // opened.
    const answer = shown(page).getByText('1. 已连接的交易所账户')
    await expect(shown(page).getByText('用交易所 App 扫描二维码')).toBeInViewport()
    await button(page, '启动策略前需要准备什么？').tap()
    await expect(answer).toBeInViewport()
    await button(page, '联系客服').tap()
    await expect(page).toHaveURL('/pages/mine/customer-service')
    await page.goBack()
    // Coming back from the other page, the opened answer has to be in view again, without another
    // tap.
    await expect(answer).toBeInViewport()
  })
})

test('messages and favourites send a visitor to the login', async ({ page }) => {
  // Each path is opened directly by its address, without a login before, so the page itself has to
  // send the visitor away.
  for (const path of ['message-center', 'message-detail?id=9001', 'favorites']) {
    await page.goto(`/pages/mine/${path}`)
    await expect(page).toHaveURL(/login/)
  }
})
