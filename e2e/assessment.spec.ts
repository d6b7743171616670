/*
 * Answers the assessment question by question through answer, which checks the number of each
 * heading before it chooses. The questions come in three parts, and each part counts from 1 again.
 * One test per language covers double taps, a reload, a failed submission and an invalid amount.
 * The others enter from a place that needs the assessment, or lose the login midway, and check
 * that the user gets back to where he was. Each sets the survey to open before it signs in.
 */
import type { Locator, Page } from '@playwright/test'
import { answer, heading } from './answers'
import { expect, test } from './fixtures'
import { doubleTap, placeOf } from './touch'

const QUESTIONS = '/pages/assessment/question'
/**
 * Confines a failure to the submission, so that questions still load while it lasts.
 */
const SUBMIT = { paths: '/api/v1/survey/submit' }

/**
 * The keys are the locales themselves. Even the numbering differs, as in 1、 and 1. with a space,
 * so the headings need a pattern for each language.
 */
const words = {
  'zh-CN': {
    first: /^1、/,
    second: /^2、/,
    submit: '提交',
    failed: '提交失败',
    previous: '上一题',
    next: '下一题',
    goOn: '继续答题',
    amount: '请输入有效的数字',
    type: '平衡型',
    use: '去使用策略',
  },
  'en-US': {
    first: /^1\. /,
    second: /^2\. /,
    submit: 'Submit',
    failed: 'Submit failed',
    previous: 'Previous',
    next: 'Next',
    goOn: 'Go on with the questions',
    amount: 'Enter a valid number',
    type: 'Balanced',
    use: 'Use strategy',
  },
} as const

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()

for (const [locale, text] of Object.entries(words)) {
  test.describe(locale, () => {
    // The pattern wants the path after the 503, so the same error from another address is not
    // covered.
    test.use({ locale, expectedErrors: [/503.*survey\/submit/] })

    test('a user takes the assessment to its result, and loses nothing when the service fails', async ({
      page,
      signIn,
      scenario,
    }) => {
      // Triples the time limit, as three parts are answered one tap after another.
      test.slow()
      await scenario({ survey: 'open' })
      await signIn()
      await page.goto(QUESTIONS)

      // A double tap goes only one step, wherever it lands.
      const tapTwice = async (target: Locator) => {
        // The place is taken before the taps, so both land on the same spot, even when the first
        // has already brought up another question with a control there.
        await doubleTap(page, await placeOf(target))
        await placeOf(heading(page))
      }
      const button = (name: string) => page.getByRole('button', { name, exact: true })
      // Choosing a radio moves on by itself. If the second tap counted too, it would answer
      // question 2 and the heading would show 3.
      await tapTwice(page.getByRole('radio').first())
      await expect(heading(page)).toHaveText(text.second)
      await page.getByRole('radio').first().tap()
      await expect(heading(page)).toHaveText(/^3/)
      // From question 3 a double tap must lead to 2, not to 1.
      await tapTwice(button(text.previous))
      await expect(heading(page)).toHaveText(text.second)
      await press(page, text.previous)
      await expect(heading(page)).toHaveText(text.first)
      await expect(page.getByRole('radio').first()).toBeChecked()
      // Question 1 has its answer already, so 下一题 is free to move on, again by one step.
      await tapTwice(button(text.next))
      await expect(heading(page)).toHaveText(text.second)

      // Both the position and the answers given so far have to outlast a reload.
      await page.reload()
      await expect(heading(page)).toHaveText(text.second)
      await expect(page.getByRole('radio').first()).toBeChecked()

      await scenario({ service: 'failing', ...SUBMIT })
      await answer(page, 2, 4, text.next)
      // Nobody pressed the submit button here: the choice in question 4, the last of the part,
      // submits by itself. After the failure the choice made by answer, the second radio, is still
      // checked, and the button sends it again.
      await expect(page.getByRole('alert')).toHaveText(text.failed)
      await expect(page.getByRole('radio').nth(1)).toBeChecked()
      await scenario({ service: 'up' })
      await press(page, text.submit)
      await tapTwice(button(text.goOn))

      await answer(page, 1, 4, text.next)
      // Question 5 of this part has checkboxes. These do not move on by themselves, as several may
      // be chosen, so the part is submitted by its button.
      await page.getByRole('checkbox').first().tap()
      await press(page, text.submit)
      await press(page, text.goOn)

      await answer(page, 1, 5, text.next)
      // An amount below zero is refused on the spot, and the question stays open for a valid one.
      await page.getByRole('textbox').fill('-3')
      await press(page, text.submit)
      await expect(page.getByText(text.amount)).toBeVisible()
      await page.getByRole('textbox').fill('2000')
      await press(page, text.submit)

      await expect(page).toHaveURL('/pages/assessment/result')
      await expect(page.getByText(text.type, { exact: true })).toBeVisible()
      await press(page, text.use)
      await expect(page).toHaveURL('/pages/strategy/index')
    })
  })
}

test('a start that had to wait for the assessment is taken up again', async ({ page, signIn, scenario }) => {
  test.slow()
  const { next, submit } = words['zh-CN']
  await scenario({ survey: 'open' })
  await signIn()
  // The address carries what the user wanted to start. After the result, 去使用策略 leads to strategy
  // 2014 instead of the list of strategies.
  await page.goto(`${QUESTIONS}?origin=start_strategy&strategyId=2014`)

  await answer(page, 1, 4, next)
  // The second part follows without 继续答题 in between. Its numbers are the same as before, so answer
  // waits until the heading has gone from 4 back to 1.
  await answer(page, 1, 4, next)
  await page.getByRole('checkbox').first().tap()
  await press(page, submit)
  await press(page, '去使用策略')
  await expect(page).toHaveURL(/strategy\/detail\?id=2014/)
  await expect(page.getByRole('heading', { name: '逆势反转 · 平衡版' })).toBeVisible()
})

/** Without a stop between its parts, and back to what needed it. */
async function takeWhole(page: Page) {
  const { next, submit } = words['zh-CN']
  // Callers have just tapped 去测评, so the questions may not be there yet.
  await expect(page).toHaveURL(/assessment\/question/)
  await answer(page, 1, 4, next)
  await answer(page, 1, 4, next)
  await page.getByRole('checkbox').first().tap()
  await press(page, submit)
  await answer(page, 1, 5, next)
  // The page that sent the user here can have text fields of its own, such as the one for
  // preferences, so the search is confined to the question page.
  await page.locator('.question-page').getByRole('textbox').fill('2000')
  await press(page, submit)
  await press(page, '继续')
}

test('who needs it for the AI is led back to his wish', async ({ page, signIn, scenario }) => {
  test.slow()
  await scenario({ survey: 'open' })
  await signIn()
  await page.goto('/pages/strategy/personal-strategy')
  await press(page, '创建策略')
  const sheet = page.getByRole('dialog', { name: '创建策略' })
  await sheet.getByRole('tab', { name: 'AI创建' }).tap()
  await sheet.getByLabel('补充偏好（选填）').fill('稳一点')
  await press(page, 'AI生成')
  await press(page, '去测评')
  await takeWhole(page)
  // The wish was typed before the assessment, and the sheet has to be open again with it.
  await expect(sheet.getByLabel('补充偏好（选填）')).toHaveValue('稳一点')
})

test('who needs it to bind an account is led back there', async ({ page, signIn, scenario }) => {
  test.slow()
  await scenario({ survey: 'open', exchange: 'missing' })
  await signIn()
  await page.goto('/pages/mine/index')
  await press(page, '登录 WEEX')
  await press(page, '去测评')
  await takeWhole(page)
  await expect(page).toHaveURL('/pages/mine/index')
  // The same button that asked for the assessment before now opens the dialog for binding.
  await press(page, '登录 WEEX')
  await expect(page.getByRole('dialog', { name: '登录 WEEX' }).getByRole('img')).toBeVisible()
})

test.describe('a login that runs out', () => {
  test.use({ expectedErrors: [/401/] })

  test('leads back to the same question, with its answers', async ({ page, signIn, scenario }) => {
    test.slow()
    const { next, submit, goOn } = words['zh-CN']
    await scenario({ survey: 'open' })
    await signIn()
    await page.goto(QUESTIONS)
    await answer(page, 1, 3, next)
    await expect(heading(page)).toHaveText(/^4/)
    // The login ends while question 4 is in sight, so the next answer is the one that runs into
    // it.
    await scenario({ login: 'ended' })
    // The third radio is one that answer does not choose, so finding it checked later proves that
    // this very tap was kept.
    await page.getByRole('radio').nth(2).tap()
    await expect(page).toHaveURL('/pages/login/index')

    await scenario({ login: 'valid' })
    await page.getByRole('textbox', { name: '邮箱/手机号' }).fill('13800138000')
    await page.getByLabel('密码', { exact: true }).fill('torvane123')
    await page.locator('button[type=submit]').tap()
    // Waits for the login form to disappear before the question is looked for.
    await expect(page.locator('button[type=submit]')).toHaveCount(0)
    await expect(heading(page)).toHaveText(/^4/)
    await expect(page.getByRole('radio').nth(2)).toBeChecked()
    await expect(page.getByRole('alert')).toHaveCount(0)
    // The answer was restored but not submitted, and question 4 ends the first part, so the button
    // is needed here.
    await press(page, submit)
    await expect(page.getByRole('button', { name: goOn })).toBeVisible()
  })
})
