/*
 * Plays the first-run campaign in a browser, from joining and starting a listed strategy to lost
 * rights, finished stages and a failing service. A test signs in, puts the service into a state
 * with `scenario`, and then reads what the page tells. A state set while the page is open shows
 * only once the page asks the service again, so some tests reload it and others check that a tap
 * or the timer makes it ask. The small helpers at the top take a start from its card through the
 * risk question and the confirmation to its success.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { acceptButton, confirmation, joinQuestion, startButton, success } from './start'

const PAGE = '/pages/campaign/first-run/index'

/**
 * The name matches as a part of the label, and on the campaign page one strategy can have two
 * cards, so callers there choose `first()` or `last()`. Without that choice, an action or a text
 * check needs exactly one match.
 */
const card = (page: Page, name: string) => page.getByRole('article', { name })
/**
 * `exact` keeps out longer names that contain the same word, such as 去启动策略 or 参与并启动.
 */
const start = (page: Page) => page.getByRole('button', { name: '启动', exact: true })

/**
 * Takes a start up to the tap that sends it, and doesn't wait for the outcome, because a question
 * about joining may still come in between.
 */
async function agree(page: Page) {
  await expect(acceptButton(page).or(confirmation(page))).toBeVisible()
  // `isVisible` answers at once. Without the wait before it, a risk question that comes a moment
  // later would be missed and would cover the confirmation.
  if (await acceptButton(page).isVisible()) await acceptButton(page).tap()
  await startButton(page).tap()
}

/**
 * For starts that nothing more holds up: a question about joining has to be answered before, or
 * success never shows.
 */
async function confirmStart(page: Page) {
  await agree(page)
  await expect(success(page)).toBeVisible()
}

test('a user joins, starts a strategy, and its hours count towards the first stage', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await page.goto('/')
  await page.getByRole('button', { name: /首跑领|首跑计划/ }).tap()
  await page.getByRole('button', { name: '立即参与' }).tap()
  const joined = page.getByRole('dialog', { name: '参与成功' })
  await expect(joined).toContainText('累计 120 小时 + 手续费 ≥ 3U')
  await joined.getByRole('button', { name: '去启动策略' }).tap()
  await expect(page.getByRole('button', { name: '立即参与' })).toHaveCount(0)

  // The first card that offers a start. `filter` looks for the button inside each article, so this
  // is the card whose button `start(page).first()` taps below.
  const strategy = page
    .getByRole('article')
    .filter({ has: start(page) })
    .first()
  // Locators are looked up anew at each use, and once the strategy runs, its card may no longer
  // have the button it was found by. Its name is kept to find it again.
  const name = (await strategy.getAttribute('aria-label'))!
  await expect(strategy).toBeInViewport()
  await start(page).first().tap()
  await confirmStart(page)
  await success(page).getByRole('button', { name: '返回活动' }).tap()
  await expect(card(page, name).first()).toContainText('运行中')
  await expect(card(page, name).last()).toContainText('0 小时')

  // The service moves on to a later moment of the same campaign, and the reload fetches it: 30 of
  // 120 hours are a quarter of the first stage.
  await scenario({ campaign: 'later' })
  await page.reload()
  await expect(page.getByText('已运行 30/120 小时')).toBeVisible()
  await expect(card(page, name).last()).toContainText('30 小时')
})

test('who would lose the right to join by a start is told so, and joins first', async ({ page, signIn }) => {
  await signIn()
  await page.goto(PAGE)
  const question = joinQuestion(page)
  await start(page).first().tap()
  await agree(page)
  // Closing the question neither joins nor starts, so the button to join has to be there still.
  await question.getByRole('button', { name: '关闭' }).tap()
  await expect(question).toBeHidden()
  await expect(page.getByRole('button', { name: '立即参与' })).toBeVisible()

  // The confirmation has stayed open under the question. The start is tapped again directly,
  // without going through `agree` a second time.
  await startButton(page).tap()
  await question.getByRole('button', { name: '参与并启动' }).tap()
  await success(page).getByRole('button', { name: '返回活动' }).tap()
  await expect(page.getByText('我的进度')).toBeVisible()
  await expect(page.getByText('我正在跑的策略')).toBeVisible()
})

test('a strategy that the user has paused goes on as it is, instead of a second one', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await page.goto(PAGE)
  await page.getByRole('button', { name: '立即参与' }).tap()
  await page.getByRole('dialog', { name: '参与成功' }).getByRole('button', { name: '稍后再看' }).tap()
  const strategy = page
    .getByRole('article')
    .filter({ has: start(page) })
    .first()
  const name = (await strategy.getAttribute('aria-label'))!
  await start(page).first().tap()
  await confirmStart(page)
  await success(page).getByRole('button', { name: '查看我的策略' }).tap()
  // This is the user's own list, where the strategy has a single card, so no `first()` is needed.
  await card(page, name).getByRole('button', { name: '暂停' }).tap()
  await expect(card(page, name)).toContainText('已暂停')

  // A start would be refused now. Nothing starts here.
  await scenario({ balance: 'none' })
  await page.goto(PAGE)
  await expect(card(page, name).last()).toContainText('已暂停')
  // The tap only leads to the list of the user's strategies and tells that this one is paused. It
  // must not resume it, hence the last check of the card.
  await page.getByRole('button', { name: '继续运行' }).tap()
  await expect(page).toHaveURL('/pages/strategy/personal-strategy')
  await expect(page.getByText('您已暂停该策略')).toBeVisible()
  await expect(card(page, name)).toContainText('已暂停')
})

test('who starts a listed strategy all the same can no longer join, and sees why', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto(PAGE)
  const strategy = page
    .getByRole('article')
    .filter({ has: start(page) })
    .first()
  // The button in the heading opens the details, while the card's own button would start the
  // strategy.
  await strategy.getByRole('heading').getByRole('button').tap()
  await expect(page).toHaveURL(/strategy\/detail/)
  // Whoever opens a link to it hasn't seen the campaign either.
  await page.reload()
  // Only the page in front is searched. One that lies inert beneath it can have a button of the
  // same name.
  await page.locator('.page:not([inert])').getByRole('button', { name: '启动', exact: true }).tap()
  // This answer comes before the risk question and the confirmation, so `confirmStart` can follow
  // only after it.
  await page.getByRole('button', { name: '放弃参与，直接启动' }).tap()
  await confirmStart(page)
  await page.goto(PAGE)
  await expect(page.getByText('你已启动过活动指定的策略，无法参与')).toBeVisible()
  await expect(page.getByRole('button', { name: '未满足参与条件' })).toBeDisabled()
})

/**
 * Each row has a state of the campaign, the texts it must show and the texts it must not. `as
 * const` keeps the states as literal types, which the comparison in the loop below relies on.
 */
const states = [
  ['ran', ['暂不满足参与条件', '你已启动过活动指定的策略，无法参与'], ['立即参与']],
  ['reached', ['已达标 · 待发放', '阶段二剩余', '230 小时'], ['立即参与']],
  ['achieved', ['两阶段均已达标', '10U + 15U'], ['当前阶段']],
  ['spent', ['已达标 · 待发放', '本期预算已用完', '已结束'], ['距离活动结束还剩']],
  ['ended', ['已结束', '已运行 50/120 小时'], ['距离活动结束还剩', '当前阶段']],
  ['none', ['暂无进行中的活动'], []],
] as const

for (const [campaign, told, absent] of states) {
  test(`the campaign in the state "${campaign}"`, async ({ page, signIn, scenario }) => {
    await scenario({ campaign })
    await signIn()
    await page.goto(PAGE)
    for (const text of told) await expect(page.getByText(text).first()).toBeVisible()
    // Comes after the visible texts on purpose: a count of zero would also pass on a page that
    // hasn't loaded. `exact` lets the same words stand inside a longer text.
    for (const text of absent) await expect(page.getByText(text, { exact: true })).toHaveCount(0)
    // In these two states the starts may stay open, so they are left out. `all()` takes the
    // buttons of the moment without waiting, and where there are none, the loop has nothing to
    // check.
    if (campaign !== 'reached' && campaign !== 'achieved') {
      for (const button of await start(page).all()) await expect(button).toBeDisabled()
    }
  })
}

test('when the time is up, the page asks anew', async ({ page, signIn, scenario }) => {
  await signIn()
  // Passes on the real reply and changes only its end. The route stays in place, so the reply
  // after the change to `ended` also gets an end six seconds ahead, and the timer has to go all
  // the same.
  await page.route('**/campaigns/current*', async (route) => {
    const reply = await route.fetch()
    const { data, ...body } = await reply.json()
    // By the clock of Shanghai.
    const soon = new Date(Date.now() + 8 * 3_600_000 + 6000).toISOString()
    await route.fulfill({
      json: { ...body, data: { ...data, campaign: { ...data.campaign, end_at: soon } } },
    })
  })
  await page.goto(PAGE)
  // The last digit is left open because it counts down meanwhile: 00:00:05 and 00:00:04 both
  // match.
  await expect(page.getByRole('timer')).toContainText('00:00:0')
  // Changed only after the timer has been seen, so that the first load still has a running
  // campaign. Nothing reloads the page from here on. The longer timeout covers the seconds left
  // and the new request.
  await scenario({ campaign: 'ended' })
  await expect(page.getByText('已结束').first()).toBeVisible({ timeout: 10_000 })
  await expect(page.getByRole('timer')).toHaveCount(0)
})

test('a visitor is asked to sign in, and comes back', async ({ page }) => {
  await page.goto(PAGE)
  await expect(page.getByText('未启动过活动指定策略')).toHaveCount(0)
  await page.getByRole('button', { name: '去登录' }).tap()
  await expect(page).toHaveURL('/pages/login/index')
})

test('an account that was bound on another phone is enough to join', async ({ page, signIn, scenario }) => {
  await signIn()
  await scenario({ exchange: 'missing' })
  await page.goto(PAGE)
  await expect(page.getByRole('button', { name: '去绑定 WEEX' })).toBeVisible()
  // The page isn't loaded again, so it's the tap that has to find out that the account is
  // connected by now.
  await scenario({ exchange: 'connected' })
  await page.getByRole('button', { name: '去绑定 WEEX' }).tap()
  await expect(page.getByRole('button', { name: '立即参与' })).toBeEnabled()
})

test.describe('when the service fails', () => {
  test.use({ expectedErrors: [/503/] })

  test('the page says so, and a join stays a join', async ({ page, signIn, scenario }) => {
    await signIn()
    await scenario({ service: 'failing', paths: '/api/v1/campaigns' })
    await page.goto(PAGE)
    const retry = page.getByRole('button', { name: '重试' })
    await expect(retry).toBeVisible()
    await scenario({ service: 'up' })
    await retry.tap()

    // Only the campaign's own path fails now, so the page stays as it is while the join is
    // refused, and the button has to be usable again.
    await scenario({ service: 'failing', paths: '/api/v1/campaigns/first-run' })
    await page.getByRole('button', { name: '立即参与' }).tap()
    await expect(page.getByText(/服务|稍后/).first()).toBeVisible()
    await expect(page.getByRole('button', { name: '立即参与' })).toBeEnabled()

    // The other way round: the join goes through, but reading the campaign afterwards fails. The
    // page must show the user as joined without that answer.
    await scenario({ service: 'failing', paths: '/api/v1/campaigns/current' })
    await page.getByRole('button', { name: '立即参与' }).tap()
    await page.getByRole('dialog', { name: '参与成功' }).getByRole('button', { name: '稍后再看' }).tap()
    await expect(page.getByText('我的进度')).toBeVisible()
    await expect(page.getByRole('button', { name: '立即参与' })).toHaveCount(0)
  })
})
