/*
 * Talks to customer service as a user would: with the AI, with a person, without a login and while
 * messages fail to arrive. The small helpers look only at the page that isn't inert, and the tests
 * read the outcome from there. Reloads in the middle of a talk show what outlasts the page. Waits
 * are long here, so both the single expectation and the whole test get more time.
 */
import type { Page } from '@playwright/test'
import { expect as expectSoon, test } from './fixtures'

/** An answer takes its time. */
const expect = expectSoon.configure({ timeout: 20_000 })
// Triples the time limit of the tests here, as several waits of up to 20 seconds may follow one
// another in one test.
test.slow()

const shown = (page: Page) => page.locator('.page:not([inert])')
const told = (page: Page, text: string) => shown(page).locator('.told').filter({ hasText: text })
/**
 * Names must match as a whole: '人工客服' is also the end of '转人工客服', and a partial match could find
 * both buttons.
 */
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })

async function write(page: Page, text: string) {
  await shown(page).getByRole('textbox').fill(text)
  await shown(page).getByRole('textbox').press('Enter')
}

test('support passes from the AI to a person, who knows what was said', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/mine/customer-service')
  await button(page, '策略为什么没有开仓？').tap()
  await expect(told(page, '策略只在信号出现时开仓')).toBeVisible()
  await button(page, '转人工客服').tap()
  await expect(shown(page).getByRole('status').filter({ hasText: '正在为你转接' })).toBeVisible()
  await expect(shown(page).getByText('你好，我是人工客服小林')).toBeVisible()
  // The signs < and > would suffer if the text were treated as markup. After the reload, the same
  // text must be there unchanged, and once only, so the history may not add a second copy.
  await write(page, 'BTC < 60000, > 70000')
  await expect(shown(page).getByText('收到，我帮你查一下')).toBeVisible()

  await page.reload()
  await expect(shown(page).getByText('小林 正在为你服务')).toBeVisible()
  await expect(shown(page).getByText('策略为什么没有开仓？').first()).toBeVisible()
  await expect(shown(page).getByText('BTC < 60000, > 70000')).toHaveCount(1)
})

test('a person who joins is announced on any page, and returns after a closed talk', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/mine/customer-service')
  await button(page, '策略为什么没有开仓？').tap()
  await expect(told(page, '策略只在信号出现时开仓')).toBeVisible()
  await button(page, '转人工客服').tap()
  await expect(shown(page).getByText('客服接入后会通知你')).toBeVisible()
  // Leaves the chat before the person has been seen to join, so the announcement has to reach a
  // page that has nothing to do with support.
  await page.goto('/pages/mine/settings')
  await page.getByRole('button', { name: /小林/ }).tap()
  await expect(page).toHaveURL('/pages/mine/customer-service')
  await expect(shown(page).getByText('你好，我是人工客服小林')).toBeVisible()

  await write(page, '谢谢，再见')
  await expect(shown(page).getByText('会话已关闭')).toBeVisible()
  await write(page, '奖励什么时候到账？')
  await expect(told(page, '3 个工作日内')).toBeVisible()
  await expect(button(page, '转人工客服')).toBeVisible()
  // The button for a transfer must still be offered after loading anew; otherwise the closed talk
  // would have come back as an open one.
  await page.reload()
  await expect(button(page, '转人工客服')).toBeVisible()
})

test('who cannot sign in reads the help for it; only a question of his own needs a login', async ({
  page,
}) => {
  await page.goto('/pages/mine/customer-service')
  // Each card begins its answer.
  await shown(page)
    .getByRole('button', { name: /收不到验证码怎么办？\s*请检查手机信号/ })
    .tap()
  await expect(told(page, '60 秒后可以重新获取')).toBeVisible()
  await button(page, '人工客服').tap()
  const contact = page.getByRole('dialog', { name: '人工客服' })
  await expect(contact.getByRole('button', { name: '去登录' })).toBeVisible()
  await contact.getByRole('button', { name: '关闭' }).tap()
  // Reading needed no login, but sending does. The text typed before must survive the way to the
  // login page and back, together with the answer already shown.
  await write(page, '还是收不到')
  await expect(page).toHaveURL('/pages/login/index')
  await page.goBack()
  await expect(shown(page).getByRole('textbox')).toHaveValue('还是收不到')
  await expect(told(page, '60 秒后可以重新获取')).toBeVisible()
})

test.describe('on a bad connection', () => {
  test.use({ expectedErrors: [/503/] })

  test('what did not arrive is marked, outlasts a reload and is sent again', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    await page.goto('/pages/mine/customer-service')
    // Only the AI's address fails, and only once the page is open, so the login and the page
    // itself are not affected.
    await scenario({ service: 'failing', paths: '/api/v1/ai/customer-service' })
    await write(page, '奖励什么时候到账？')
    await expect(shown(page).getByRole('alert')).toContainText('发送失败')
    // The service works again before the reload. The alert seen afterwards therefore comes from
    // the message that was kept, not from a second failed attempt.
    await scenario({ service: 'up' })
    await page.reload()
    await expect(shown(page).getByRole('alert')).toContainText('发送失败')
    await button(page, '重试').tap()
    await expect(told(page, '3 个工作日内')).toBeVisible()
    await expect(shown(page).getByRole('alert')).toBeHidden()
  })
})
