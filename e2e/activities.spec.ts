/*
 * Plays a user and a visitor on the index page and in the activity centre: joining one activity or
 * all, reading why one was refused, claiming rewards, opening details and recovering from a failed
 * load. Steps within a test build on one another, since a claim or a second 一键报名 depends on what
 * was joined or paid before. The helpers differ in reach: press searches the whole page, dialogs
 * included, while button and card look inside the page that is not inert. State of the service
 * comes from scenario, which is set before the step that should meet it.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

/**
 * The exact name matters because a tap fails when a locator matches two elements, and short labels
 * such as 确定 could be part of longer ones.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()

test('a user joins one activity, then all, reads why one was refused, and claims the rewards', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/index/index')
  const dialog = (name: string) => page.getByRole('dialog', { name })

  await press(page, '立即报名')
  // Joining one activity answers with an alertdialog, joining all with a dialog of the same name.
  // The role alone tells the two results apart.
  const notice = page.getByRole('alertdialog', { name: '报名成功' })
  await notice.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByRole('article').filter({ hasText: '首次启动礼' })).toContainText('已报名')

  await press(page, '一键报名')
  // The refused activity is listed inside the dialog titled 报名成功, and the button in its entry
  // opens the reason on top of that list.
  const refused = dialog('报名成功').getByRole('listitem').filter({ hasText: '老用户回馈' })
  await refused.getByRole('button').tap()
  await expect(page.getByRole('alertdialog', { name: '报名失败' })).toContainText('注册时间不足 180 天')
  // Two layers are closed from the top down: first the reason with 确定, then the list below with
  // 我知道了.
  await press(page, '确定')
  await press(page, '我知道了')

  await press(page, '一键领取')
  // An array asks for exactly two entries in this order, so an extra or missing reward fails as
  // well as a wrong amount.
  await expect(dialog('奖励领取成功').getByRole('listitem')).toHaveText([/抵扣金.*10 USDT/, /赠金.*25 USDT/])
  await press(page, '我知道了')
  // The second claim shows that a reward is paid once: what was collected above is no longer on
  // offer.
  await press(page, '一键领取')
  await expect(page.getByText('暂无可领取奖励')).toBeVisible()
})

/**
 * Pages beneath the current one stay in the document and are marked inert. Without this filter the
 * same text could be found on several of them.
 */
const shown = (page: Page) => page.locator('.page:not([inert])')
/** A pane next to the one in sight is inert. */
const card = (page: Page, name: string) =>
  shown(page).locator('.pane:not([inert])').getByRole('article').filter({ hasText: name })
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })

test.describe('the activity centre', () => {
  test('lets a user join one event and all, tells him why not another, and pays what he has earned', async ({
    page,
    signIn,
  }) => {
    await signIn()
    await page.goto('/pages/activity/index?status=ongoing')
    const dialog = (name: string) => page.getByRole('dialog', { name })

    // After the refused attempt, the button of the card bears the reason as its name. The locator
    // with that name therefore waits for the refusal before it taps, and this second tap opens the
    // notice.
    await card(page, '百万交易量俱乐部').getByRole('button', { name: '立即报名' }).tap()
    const reason = '近 30 天交易量不足 1,000,000 USDT，目前为 182,400 USDT'
    await card(page, '百万交易量俱乐部').getByRole('button', { name: reason }).tap()
    await expect(page.getByRole('alertdialog', { name: '报名失败' })).toContainText(reason)
    await press(page, '确定')

    // This activity is joined singly before 一键报名全部活动 is used, while its card still offers 立即报名.
    await card(page, 'AI 助手提问有礼').getByRole('button', { name: '立即报名' }).tap()
    await expect(page.getByRole('alertdialog', { name: '报名成功' })).toBeVisible()
    await press(page, '确定')
    await expect(card(page, 'AI 助手提问有礼')).toContainText('已报名')

    await button(page, '一键报名全部活动').tap()
    await expect(dialog('报名成功')).toContainText('部分活动暂未报名成功')
    // Joining all can succeed in part: the dialog keeps its title 报名成功, and an activity that was
    // full stands in the list with its own reason.
    await expect(dialog('报名成功').getByRole('listitem').filter({ hasText: '直播间' })).toContainText(
      '名额已满',
    )
    // The user had joined it before.
    await expect(dialog('报名成功').getByRole('listitem').filter({ hasText: '稳健周挑战' })).toHaveCount(0)
    await press(page, '我知道了')
    // A second attempt finds nothing to join, although the 直播间 entry was refused a moment ago. A
    // refusal does not keep the activity open for this button.
    await button(page, '一键报名全部活动').tap()
    await expect(page.getByText('暂无可报名活动')).toBeVisible()

    // Changing the tab changes which pane is not inert, so the same card helper now searches the
    // user's own activities.
    await shown(page).getByRole('tab', { name: '我的' }).tap()
    await expect(card(page, '首次启动礼')).toContainText('已报名')
    await button(page, '一键领取奖励').tap()
    await expect(dialog('奖励领取成功').getByRole('listitem')).toHaveText([
      /抵扣金.*10 USDT/,
      /赠金.*25 USDT/,
    ])
    await press(page, '我知道了')
    await button(page, '一键领取奖励').tap()
    await expect(page.getByText('暂无可领取奖励')).toBeVisible()
  })

  test('tells who has no account at WEEX that his rewards need one', async ({ page, signIn, scenario }) => {
    await signIn()
    // The account has to be missing before the page is opened, so that its first load already
    // shows the hint.
    await scenario({ exchange: 'missing' })
    await page.goto('/pages/activity/index?status=mine')
    await expect(shown(page).getByText('连接 WEEX 账户后即可领取奖励')).toBeVisible()
    await button(page, '一键领取奖励').tap()
    await page
      .getByRole('alertdialog', { name: '连接交易所账户' })
      .getByRole('button', { name: '去连接' })
      .tap()
    await expect(page).toHaveURL('/pages/mine/index')
  })

  test('has pages for its events and banners, and is read to its end', async ({ page }) => {
    await page.goto('/pages/activity/index')
    await expect(shown(page).getByRole('heading', { name: '共 27 个活动' })).toBeVisible()
    // Each round scrolls to the article that is last at that moment, which makes the list load
    // more, and then looks for the end text. The 300 ms let a round fail quickly, so that the next
    // one can scroll to the new last article instead of waiting out the general timeout.
    await expect(async () => {
      await shown(page).getByRole('article').last().scrollIntoViewIfNeeded()
      await expect(shown(page).getByText('没有更多活动了')).toBeVisible({ timeout: 300 })
    }).toPass()
    // The count is confined to .rows and comes to 26, one less than the 27 in the heading.
    await expect(shown(page).locator('.rows').getByRole('article')).toHaveCount(26)

    await card(page, 'AI 助手提问有礼').getByRole('button', { name: 'AI 助手提问有礼' }).tap()
    await expect(shown(page).getByText('每天前三个问题计入活动')).toBeVisible()
    // Just the days are compared, so the rest of the countdown may run on during the test.
    await expect(shown(page).getByRole('timer')).toContainText('11天')
    // Going back comes first because card searches the page in sight, which is still the detail
    // page here.
    await button(page, '返回').tap()
    // It opens a page of its own.
    await card(page, '邀请好友双重礼').getByRole('button', { name: '邀请好友双重礼' }).tap()
    await expect(page).toHaveURL('/pages/growth/index')

    await page.goto('/pages/banner-article/index?id=405')
    await expect(shown(page).getByRole('heading', { name: '新手三步启动策略' })).toBeVisible()
    // An id without an activity gets a message on the detail page instead of an empty one.
    await page.goto('/pages/activity/detail?id=1')
    await expect(shown(page).getByText('活动不存在')).toBeVisible()
  })

  test.describe('after a failure', () => {
    // Kept to this describe block, so that a 503 is not expected in the tests above.
    test.use({ expectedErrors: [/503/] })

    test('says that its events could not be loaded, and offers a visitor to sign in', async ({
      page,
      scenario,
    }) => {
      await scenario({ service: 'failing', paths: '/api/v1/activities' })
      await page.goto('/pages/activity/index')
      await expect(shown(page).getByText('活动列表加载失败')).toBeVisible()
      // The service has to be up before the retry is tapped, or the retry would meet the same
      // failure.
      await scenario({ service: 'up' })
      await button(page, '重试').tap()
      // More than one article may carry this name, and an expectation on a single element fails on
      // several matches, hence first().
      await expect(card(page, '首次启动礼').first()).toBeVisible()

      // There was no signIn in this test, so the tab of one's own activities has to offer the
      // login instead of a list.
      await shown(page).getByRole('tab', { name: '我的' }).tap()
      await expect(shown(page).getByText('登录后查看我的活动和奖励')).toBeVisible()
      await button(page, '去登录').tap()
      // A pattern instead of the plain path leaves room for a query behind it.
      await expect(page).toHaveURL(/\/pages\/login\/index/)
    })
  })
})
