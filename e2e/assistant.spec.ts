/*
 * Talks to the assistant as a user does: asking, following up, quoting, deleting, listening, and
 * starting a strategy from an answer. The tabs stay in the document next to one another, so the
 * helpers search the pane that is not away. Most tests send a question with ask and then wait with
 * answered, because text shows up before an answer is complete. The last group breaks answers,
 * requests or the login, and checks that a question ends up either answered or back in the field,
 * and that it is not doubled.
 */
import type { Page } from '@playwright/test'
import { expect as expectSoon, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { acceptButton, startButton, success } from './start'

/** An answer takes its time. */
const expect = expectSoon.configure({ timeout: 20_000 })
// Outside a test this applies to the whole file and triples the time limit, which has to hold
// several answers of up to 20 seconds.
test.slow()

const tab = (page: Page) => page.locator('.pane:not(.away)')
const box = (page: Page) => tab(page).getByRole('textbox')
const button = (page: Page, name: string) => tab(page).getByRole('button', { name, exact: true })
const answers = (page: Page) => tab(page).locator('.answer')

async function ask(page: Page, question: string) {
  await box(page).fill(question)
  await box(page).press('Enter')
}
/**
 * The send button is busy while an answer is being written. Waiting for its text is not enough
 * before a reload or a measurement, as the first words come long before the end.
 */
const answered = (page: Page) => expect(button(page, '发送消息')).toHaveAttribute('aria-busy', 'false')

/**
 * A click with the right button raises the contextmenu event, which opens the menu of a message.
 * The text may occur more than once, so the first match is taken.
 */
async function openMenuOf(page: Page, text: string) {
  await tab(page).getByText(text).first().click({ button: 'right' })
}

test('a question is answered, followed up, and found again on another day', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/index/assistant')
  // The first visit of a day starts a new conversation. What was typed survives a visit to another tab.
  await expect(tab(page).getByText('有什么可以帮你？')).toBeVisible()
  await box(page).fill('BTC 怎么看')
  await page.reload()
  await expect(box(page)).toHaveValue('BTC 怎么看')
  await box(page).press('Enter')
  await expect(answers(page).getByRole('heading', { name: 'BTC' })).toBeVisible()
  await answered(page)
  // A complete answer offers further questions as buttons. Tapping one sends it, and its answer
  // becomes the second in the list.
  await button(page, '适合用多大杠杆？').tap()
  await expect(answers(page).nth(1)).toContainText('5 倍以内')
  await answered(page)

  // On the same day a reload continues the conversation instead of starting a new one, so both
  // answers have to return.
  await page.reload()
  await expect(answers(page)).toHaveCount(2)
  await expect(answers(page).nth(1).getByText('新话题')).toBeVisible()

  await button(page, '历史对话').tap()
  const history = page.getByRole('dialog', { name: '历史对话' })
  // The exact name is needed because the delete button of the same entry contains the title too.
  await history.getByRole('button', { name: '止损设多少合适？', exact: true }).tap()
  await expect(history).toBeHidden()
  await expect(answers(page)).toHaveCount(1)
  await expect(answers(page)).toContainText('历史最大回撤')

  // It is deleted while it is on screen.
  await button(page, '历史对话').tap()
  await history.getByRole('button', { name: '删除: 止损设多少合适？' }).focus()
  await page.keyboard.press('Enter')
  await page.getByRole('alertdialog').getByRole('button', { name: '删除', exact: true }).tap()
  await expect(history.getByText('止损设多少合适？')).toBeHidden()
  await history.getByRole('button', { name: '关闭' }).tap()
  // Deleting the conversation on screen must clear the screen as well, not just the entry in the
  // history.
  await expect(answers(page)).toHaveCount(0)
})

test('an answer leads to a strategy that runs', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/index/assistant')
  await ask(page, '推荐一个策略')
  await button(page, '推荐策略').tap()
  const picks = tab(page).locator('.strategy-picks li')
  await expect(picks).toHaveCount(3)
  // The first button of an entry opens the details. 立即使用, tapped further down, leads straight to
  // the start instead.
  await picks.first().getByRole('button').first().tap()
  await expect(page).toHaveURL(/\/pages\/strategy\/detail\?id=/)
  await page.goBack()
  // Coming back from the details must not cost the user the conversation or its three suggestions.
  await expect(picks).toHaveCount(3)

  await picks.first().getByRole('button', { name: '立即使用' }).tap()
  await acceptButton(page).tap()
  await startButton(page).tap()
  await expect(success(page)).toBeVisible()
})

test('a strategy of the AI that runs is not offered again, until it is gone', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/index/assistant')
  const question = '帮我生成一个策略'
  await ask(page, question)
  // Here the locator stands for the whole list of one answer, not for its entries, so a count of 2
  // further down means two answers with suggestions.
  const picks = tab(page).locator('.strategy-picks')
  await picks.getByRole('button', { name: '立即使用' }).first().tap()
  await acceptButton(page).tap()
  await startButton(page).tap()
  // The assistant is reached again through the navigation, without a reload, so the mark 运行中 has
  // to come from a fresh look at the user's strategies.
  await success(page).getByRole('button', { name: '返回策略广场' }).tap()
  await page.getByRole('navigation').getByText('AI助手').tap()
  await expect(picks.getByRole('button', { name: '运行中' })).toHaveCount(1)

  // Recommended again, and in an older conversation two days later.
  await ask(page, question)
  await expect(picks).toHaveCount(2)
  // The new answer suggests the running strategy again, and there too it has to be marked instead
  // of offered.
  await expect(picks.last().getByRole('button', { name: '运行中' })).toHaveCount(1)
  await answered(page)
  // 25 hours, or 90,000,000 ms, are more than a day at any time of day, so the reload meets a new
  // date and with it an empty conversation. Date stands still from here on, while timers go on
  // running.
  await page.clock.setFixedTime(Date.now() + 25 * 3600_000)
  await page.reload()
  await expect(picks).toHaveCount(0)
  // The older conversation is listed under its first question, so the text asked above finds it.
  await button(page, '历史对话').tap()
  await page
    .getByRole('dialog', { name: '历史对话' })
    .getByRole('button', { name: question, exact: true })
    .tap()
  await expect(picks.first().getByRole('button', { name: '运行中' })).toHaveCount(1)

  // It is deleted on another phone.
  const { items } = await onOtherPhone(page, 'GET', 'v1/strategies/?status=active')
  // The strategy started above is recognised by the beginning of its name. If none were running,
  // find would return undefined and the test would stop here.
  const { id } = items.find(({ name }: { name: string }) => name.startsWith('AI '))
  await onOtherPhone(page, 'DELETE', `v1/strategies/${id}`)
  // Leaving the tab and returning is what makes the page notice the change made elsewhere.
  await page.getByRole('navigation').getByText('首页').tap()
  await page.getByRole('navigation').getByText('AI助手').tap()
  await expect(picks.getByRole('button', { name: '运行中' })).toHaveCount(0)
  // All three suggestions of the first list can be used again, including the one that was marked
  // before.
  await expect(picks.first().getByRole('button', { name: '立即使用' })).toHaveCount(3)
})

test('what was said is quoted and deleted', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/index/assistant')
  await ask(page, '杠杆')
  await answered(page)
  // This text is in the field before the quote is made, and must be neither sent along with it nor
  // lost.
  await box(page).fill('later')
  await openMenuOf(page, '杠杆没有标准答案')
  await page.getByRole('button', { name: '追问' }).tap()
  // The button sends the quote with a ready-made request, so nothing needs to be typed.
  await button(page, '解释一下 →').tap()
  await expect(tab(page).getByText('请解释一下以下内容')).toBeVisible()
  // The text next to the quote is still there.
  await expect(box(page)).toHaveValue('later')
  await answered(page)

  await openMenuOf(page, '请解释一下以下内容')
  // This entry of the menu does not delete yet. It brings up checkboxes, then 删除所选 acts on the
  // selection, and a last dialog confirms.
  await page.getByRole('button', { name: '删除' }).tap()
  await tab(page).getByRole('checkbox').last().tap()
  await button(page, '删除所选').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除', exact: true }).tap()
  await expect(answers(page)).toHaveCount(1)
  // The reload proves that the message was deleted for good and not just taken off the screen.
  await page.reload()
  await expect(answers(page)).toHaveCount(1)
})

test('the end of an answer stays in sight, unless one scrolls up', async ({ page, signIn }) => {
  // On a screen this small the answers outgrow the view, without which there would be nothing to
  // scroll.
  await page.setViewportSize({ width: 320, height: 568 })
  await signIn()
  await page.goto('/pages/index/assistant')
  await ask(page, '杠杆')
  await answered(page)
  // The last button marks the end of the answer. The locator is resolved anew at each use, so
  // after the next question it means the end of the new answer.
  const last = answers(page).last().getByRole('button').last()
  await expect(last).toBeInViewport()

  await ask(page, 'BTC')
  // The answer has to be under way but unfinished: scrolling up must stop the view from following
  // the lines still to come.
  await expect(answers(page).last()).toContainText('上方压力')
  // The wheel acts on what lies under the mouse, so it is first moved over the conversation.
  await answers(page).first().hover()
  await page.mouse.wheel(0, -60)
  await answered(page)
  await expect(last).not.toBeInViewport()
  await button(page, '回到最新消息').tap()
  await expect(last).toBeInViewport()
  // Back at the end, the button has nothing to lead to and disappears.
  await expect(button(page, '回到最新消息')).toBeHidden()
})

test('a tap near the end hits what one sees', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 320, height: 568 })
  await signIn()
  await page.goto('/pages/index/assistant')
  // Two answers make the conversation long enough to scroll by 300 px on this small screen.
  for (const question of ['BTC', '杠杆']) {
    await ask(page, question)
    await answered(page)
  }
  const first = answers(page).last().getByRole('button', { name: '适合用多大杠杆？' })
  // However wide the letters are, it then stands far enough above the end.
  await answers(page)
    .last()
    .evaluate((answer) => (answer.style.paddingBottom = '64px'))
  // As a flick does: it runs on after the finger has lifted, and ends before the last line.
  await answers(page).last().hover()
  // Up 300 px and down 250 leaves the view 50 px short of the end. The padding of 64 px is larger,
  // so the button above it is fully in sight again.
  await page.mouse.wheel(0, -300)
  await expect(first).not.toBeInViewport()
  await page.mouse.wheel(0, 250)
  // With the whole button in view, the tap needs no scrolling of its own, which would hide a wrong
  // hit.
  await expect(first).toBeInViewport({ ratio: 1 })
  await first.tap()
  await expect(tab(page).locator('.own').last()).toHaveText('适合用多大杠杆？')
})

test('an answer is read aloud until it is stopped, or left', async ({ page, signIn }) => {
  // The browser that runs the tests has no voice.
  await page.addInitScript(() => (SpeechSynthesis.prototype.speak = () => {}))
  await signIn()
  await page.goto('/pages/index/assistant')
  await ask(page, '杠杆')
  await answered(page)
  const reading = tab(page).getByRole('button', { name: '正在朗读' })
  // Leaving the tab has to be the second way, because the menu opened at the start of each round
  // is in the assistant's pane.
  for (const stop of [() => reading.tap(), () => page.getByRole('navigation').getByText('首页').tap()]) {
    await openMenuOf(page, '杠杆没有标准答案')
    await page.getByRole('button', { name: '朗读', exact: true }).tap()
    await expect(reading).toBeVisible()
    await stop()
    await expect(reading).toHaveCount(0)
  }
  // After leaving, the search above looked in another pane and could not have found the mark. Back
  // here, with the answer in sight, its absence counts.
  await page.getByRole('navigation').getByText('AI助手').tap()
  await expect(answers(page)).toBeVisible()
  await expect(reading).toHaveCount(0)
})

test('the briefing of the day is still there after a look at another tab', async ({ page, signIn }) => {
  await signIn()
  await page.addInitScript(() => {
    // The script runs again on each load. The flag in sessionStorage keeps it from putting the
    // briefing back, so a later sight of it would not be due to the test.
    if (sessionStorage.getItem('briefed')) return
    sessionStorage.setItem('briefed', 'yes')
    const briefing = { type: 'briefing', title: '今日市场', content: '比特币站稳关口' }
    localStorage.setItem('torvane:assistant_pending_launch_prompt', JSON.stringify(briefing))
  })
  await page.goto('/pages/index/assistant')
  const briefing = page.getByText('比特币站稳关口')
  await expect(briefing).toBeVisible()
  const tabs = page.getByRole('navigation')
  await tabs.getByRole('button', { name: '个人中心' }).tap()
  await expect(briefing).toBeHidden()
  await tabs.getByRole('button', { name: 'AI助手' }).tap()
  // The briefing was handed over once, through localStorage, so it now has to come from what the
  // assistant kept.
  await expect(briefing).toBeVisible()
  // A new conversation would take a moment to replace it.
  await page.waitForLoadState('networkidle')
  await expect(briefing).toBeVisible()
})

test('a coin’s page hands its question over', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/market/detail?pair=ETH/USDT')
  await page.getByRole('button', { name: 'ETH/USDT 关键点位' }).tap()
  await expect(page).toHaveURL('/pages/index/assistant')
  // The question shows up as the user's own message, as if he had typed it.
  await expect(tab(page).locator('.own').last()).toContainText('ETH')
  await expect(answers(page).last()).toContainText(/ETH.*下方支撑/)
})

test.describe('on a bad connection', () => {
  // Covers the connections broken on purpose in this group and the 401 of the login that has
  // ended.
  test.use({ expectedErrors: [/ERR_|401/] })

  test('half an answer stays, says that it broke off, and can be asked for again', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    // The answer has to be set to break before the question is asked.
    await scenario({ answer: 'broken' })
    await page.goto('/pages/index/assistant')
    await ask(page, '杠杆')
    await expect(answers(page)).toContainText('杠杆没有标准答案')
    await expect(answers(page).getByRole('alert')).toContainText('网络请求失败')
    await scenario({ answer: 'whole' })
    await button(page, '重新提问').tap()
    await expect(answers(page)).toContainText('5 倍以内')
    // Asking again reuses the question that is there: one message of the user, not two.
    await expect(tab(page).locator('.own')).toHaveCount(1)
  })

  test('a question outlasts a reload in the middle of its answer, and a login that has run out', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    // The service never finishes it.
    await scenario({ answer: 'broken' })
    await page.goto('/pages/index/assistant')
    await ask(page, '杠杆')
    // The reload has to come after the first words, or it would not interrupt an answer.
    await expect(answers(page)).toContainText('杠杆')
    await page.reload()
    await scenario({ answer: 'whole' })
    await button(page, '重新提问').tap()
    await expect(answers(page)).toContainText('5 倍以内')
    await answered(page)
    // The complete answer takes the place of the half one instead of standing below it.
    await expect(answers(page)).toHaveCount(1)

    await scenario({ login: 'ended' })
    await ask(page, 'ETH')
    await expect(page).toHaveURL('/pages/login/index')
    // Whoever goes back without signing in sees nothing of it. Its user does, once he is back.
    await page.goBack()
    // The history still holds the page, so going back could bring up the conversation. Without a
    // login neither answers nor the unsent question may show.
    await expect(answers(page)).toHaveCount(0)
    await expect(box(page)).toHaveValue('')
    await scenario({ login: 'valid' })
    await page.goto('/pages/login/index')
    await page.getByRole('textbox', { name: '邮箱/手机号' }).fill('13800138000')
    await page.getByLabel('密码', { exact: true }).fill('torvane123')
    await page.locator('button[type=submit]').tap()
    await page.getByRole('navigation').getByRole('button', { name: 'AI助手', exact: true }).tap()
    // The question that met the ended login waits in the field, ready to be sent by its user.
    await expect(box(page)).toHaveValue('ETH')
  })

  test('a question that did not arrive returns to the field, once it is out of sight', async ({
    page,
    signIn,
  }) => {
    await signIn()
    await page.goto('/pages/index/assistant')
    await expect(tab(page).getByText('有什么可以帮你？')).toBeVisible()
    // The request is dropped in the browser and does not reach the service, so after the reload
    // the question exists nowhere but on this device.
    await page.route('**/ai/chat', (route) => route.abort())
    await ask(page, '杠杆')
    await expect(button(page, '重新提问')).toBeVisible()
    await page.reload()
    await expect(box(page)).toHaveValue('杠杆')

    // This one arrives, but nothing comes back.
    await page.route('**/ai/chat', async (route) => {
      // The handler registered last goes first, so this one replaces the plain abort above. It
      // passes the request on to the service without waiting for the reply, and half a second
      // later cuts off the page, which cannot know that the question arrived.
      void route.fetch().catch(() => {})
      await page.waitForTimeout(500)
      await route.abort()
    })
    await box(page).press('Enter')
    await expect(button(page, '重新提问')).toBeVisible()
    // A new text is typed while the question without an answer is still on screen.
    await box(page).fill('ETH')
    await button(page, '历史对话').tap()
    const history = page.getByRole('dialog', { name: '历史对话' })
    // The wait begins before the tap, as the response could otherwise arrive unnoticed.
    const seen = page.waitForResponse(/conversations\/\d+$/)
    await history.getByRole('button', { name: '止损设多少合适？', exact: true }).tap()
    await seen
    await expect(answers(page)).toContainText('历史最大回撤')
    // 杠杆 did arrive this time, so it must not return to the field and replace what was typed
    // since.
    await expect(box(page)).toHaveValue('ETH')
  })

  test('nobody is told that he has no conversation when it could not be loaded', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    await page.goto('/pages/index/assistant')
    // One question, even one outside the assistant's subjects, creates the conversation that the
    // failure below hides.
    await ask(page, '今天天气')
    await expect(answers(page)).toContainText('超出')
    await scenario({ service: 'cut', paths: '/api/v1/ai/conversations' })
    await page.reload()
    // Showing a retry instead of the greeting tells a failed load from an empty history.
    await expect(button(page, '重试')).toBeVisible()
    await scenario({ service: 'up' })
    await button(page, '重试').tap()
    await expect(answers(page)).toHaveCount(1)
  })
})
