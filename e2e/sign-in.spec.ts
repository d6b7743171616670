import type { Page } from '@playwright/test'
import { readTexts } from '../scripts/texts'
import { expect, test } from './fixtures'
import { moveFingers } from './touch'

const CODE = '123456'
const LANGUAGES = [
  { locale: 'zh-CN', texts: readTexts('zh-Hans'), refusal: 0 },
  { locale: 'en-US', texts: readTexts('en'), refusal: 1 },
] as const

/** What the service says when it refuses something. */
const REFUSALS = {
  wrongLogin: ['邮箱/手机号或密码错误', 'Wrong username or password'],
  wrongCode: ['验证码错误', 'Wrong verification code'],
  oldCode: ['验证码已失效，请重新获取', 'The verification code has expired. Please get a new one.'],
  noEmail: ['请输入正确的邮箱', 'Please enter a valid e-mail address'],
  taken: ['该账号已注册', 'This account is already registered'],
  unknown: ['账号不存在', 'There is no such account'],
  noInviter: ['邀请码无效', 'Invalid invite code'],
} as const

/** The page on top, with the texts of one language. */
function read(page: Page, texts: Record<string, string>) {
  const say = (key: string) => texts[key] ?? key
  const top = page.locator('.page:not([inert])')
  return {
    top,
    field: (key: string) => top.getByLabel(say(key), { exact: true }),
    tap: (key: string) => top.getByRole('button', { name: say(key), exact: true }).tap(),
    turnTo: (tab: string) => top.getByRole('tab', { name: say(tab) }).tap(),
    told: (key: string) =>
      expect(page.getByRole('status').getByText(say(key), { exact: true })).toBeVisible(),
    warned: (text: string) =>
      expect(top.getByRole('alert').getByText(say(text), { exact: true })).toBeVisible(),

    /** Types like a phone's keyboard: Enter goes to the next field, and after the last one it sends the form. */
    async type(...lines: string[]) {
      for (const line of lines) {
        await page.keyboard.type(line)
        await page.keyboard.press('Enter')
      }
    },

    /** Scrolls to the end of the agreement and confirms every point. */
    async agree() {
      const sheet = top.getByRole('dialog')
      const accept = sheet.getByRole('button').last()
      await accept.tap()
      await expect(page.locator('.toast-place')).toHaveText(
        /请先阅读至协议底部|Please read to the bottom first/,
      )
      const bar = (await sheet.locator('.bar').boundingBox())!
      const x = bar.x + bar.width - 6
      await moveFingers(page, [
        [
          [x, bar.y + 10],
          [x, bar.y + bar.height],
        ],
      ])
      await accept.tap()
      await expect(page.locator('.toast-place')).toHaveText(/请勾选全部确认项|Please check all confirmations/)
      for (const point of await sheet.locator('label').all()) await point.tap({ position: { x: 9, y: 20 } })
      await accept.tap()
      await expect(sheet).toBeHidden()
    },
  }
}

const PHONE = 'login_index_pages_text13'
const EMAIL = 'forgot_password_index_pages_text5'
const SEND = 'forgot_password_index_pages_text11'
const LOG_IN = 'login_index_pages_text11'
const SIGN_UP = 'login_index_pages_text27'

for (const { locale, texts, refusal } of LANGUAGES) {
  test.describe(locale, () => {
    test.use({ locale })

    test('a newcomer registers by phone, and one tap signs him in', async ({ page }) => {
      const { field, tap, told, type, agree } = read(page, texts)
      await page.goto('/pages/login/index')
      await tap(SIGN_UP)
      await field(PHONE).tap()
      // Written as in a phone's address book.
      await page.keyboard.insertText('+86 139-0013-9000')
      await tap(SEND)
      await told('register_index_pages_text28')
      await expect(field('forgot_password_index_pages_text8')).toBeFocused()
      await type(CODE, 'secret-1', 'secret-1', '')
      await agree()

      await expect(page).toHaveURL('/pages/login/index')
      await expect(field('login_index_pages_text3')).toHaveValue('13900139000')
      await tap(LOG_IN)
      await expect(page).toHaveURL('/pages/assessment/question?stage=basic&origin=login')
      const stored = await page.evaluate(() => JSON.stringify({ ...localStorage }))
      expect(stored).not.toContain('secret-1')
    })

    test('who was invited registers by e-mail', async ({ page }) => {
      const { field, tap, turnTo, warned, told, type, agree } = read(page, texts)
      await page.goto('/pages/register/index')
      await turnTo(EMAIL)
      await field(EMAIL).tap()
      await type('ann')
      await tap(SEND)
      await warned(REFUSALS.noEmail[refusal])
      await field(EMAIL).fill('ann@torvane.app')
      await tap(SEND)
      await told('register_index_pages_text28')
      await type(CODE, 'secret-1', 'secret-2', 'NOBODY')
      await warned('register_index_pages_text33')
      await type('secret-1', '')
      await agree()
      await warned(REFUSALS.noInviter[refusal])

      await field('register_index_pages_text11').fill('TORVANE8')
      await tap(SIGN_UP)
      await agree()
      await expect(page).toHaveURL('/pages/login/index')
      await expect(field('login_index_pages_text3')).toHaveValue('ann@torvane.app')
    })

    test('a code signs a new number in, sets its password and leads to the assessment', async ({ page }) => {
      const { field, tap, turnTo, told, warned, type, agree } = read(page, texts)
      await page.goto('/pages/login/index')
      await turnTo('login_index_pages_text32')
      await tap('login_index_pages_text18')
      await warned('utils_phone_utils_text1')
      await type('13900139000', CODE)
      await warned(REFUSALS.oldCode[refusal])
      await tap('login_index_pages_text18')
      await told('register_index_pages_text28')
      await field('forgot_password_index_pages_text8').fill('000000')
      await tap(LOG_IN)
      await warned(REFUSALS.wrongCode[refusal])
      await field('forgot_password_index_pages_text8').fill(CODE)
      await tap(LOG_IN)

      await expect(page).toHaveURL('/pages/set-password/index')
      await field('login_index_pages_text6').tap()
      await type('short', 'short', '')
      await warned('mine_change_password_pages_text7')
      await field('login_index_pages_text6').fill('secret-1')
      await field('register_index_pages_text8').fill('secret-1')
      await tap('set_password_index_pages_text7')
      await agree()
      await expect(page).toHaveURL('/pages/first-login/index')
      await tap('first_login_index_pages_text7')
      await expect(page).toHaveURL('/pages/assessment/question?stage=basic&origin=login')
    })

    test('who has forgotten his password sets another one and is home', async ({ page }) => {
      const { field, tap, turnTo, told, warned, type } = read(page, texts)
      await page.goto('/pages/login/index')
      await field('login_index_pages_text3').tap()
      await type('13800138000', 'forgotten')
      await warned(REFUSALS.wrongLogin[refusal])

      await tap('forgot_password_index_pages_text1')
      await expect(field(PHONE)).toHaveValue('13800138000')
      await field(PHONE).fill('13900139000')
      await tap(SEND)
      await warned(REFUSALS.unknown[refusal])
      await turnTo(EMAIL)
      await field(EMAIL).fill('demo@torvane.app')
      await tap(SEND)
      await told('register_index_pages_text28')
      await type(CODE, 'secret-1', 'secret-1')

      await expect(page).toHaveURL('/pages/login/index')
      await expect(field('login_index_pages_text3')).toHaveValue('demo@torvane.app')
      await tap(LOG_IN)
      await expect(page).toHaveURL('/pages/index/index')
    })

    test('a number that has an account gets no code; a corrected one need not wait for its own', async ({
      page,
    }) => {
      const { top, field, tap, warned } = read(page, texts)
      await page.goto('/pages/register/index')
      await field(PHONE).fill('13800138000')
      await tap(SEND)
      await warned(REFUSALS.taken[refusal])
      await tap(LOG_IN)
      await expect(field('login_index_pages_text3')).toHaveValue('13800138000')
      await tap(SIGN_UP)
      await tap(SEND)
      await warned(REFUSALS.taken[refusal])
      await field(PHONE).fill('13900139000')
      await expect(top.getByRole('alert')).toHaveCount(0)
      await tap(SEND)
      await expect(top.getByRole('button', { name: /^\d+s$/ })).toBeDisabled()
      await field(PHONE).fill('13900139001')
      await expect(top.getByRole('button', { name: texts[SEND] })).toBeEnabled()
    })
  })
}

/** A new number that has signed in with a code. */
async function enterWithoutPassword(page: Page) {
  const { field, tap, turnTo } = read(page, LANGUAGES[0].texts)
  await page.goto('/pages/login/index')
  await turnTo('login_index_pages_text32')
  await field(PHONE).fill('13900139000')
  await tap('login_index_pages_text18')
  await field('forgot_password_index_pages_text8').fill(CODE)
  await tap(LOG_IN)
  await expect(page).toHaveURL('/pages/set-password/index')
}

test('who has no password is asked for one, whatever way he takes round it', async ({ page }) => {
  await page.goto('/')
  await enterWithoutPassword(page)
  await page.goBack()
  await expect(page).toHaveURL('/pages/set-password/index')
  await page.goto('/')
  await expect(page).toHaveURL('/pages/set-password/index')
})

test('a first password whose answer got lost counts, and who then types another one learns that', async ({
  page,
  scenario,
}) => {
  const { field, tap, warned, agree } = read(page, LANGUAGES[0].texts)
  const choose = async (password: string) => {
    await field('login_index_pages_text6').fill(password)
    await field('register_index_pages_text8').fill(password)
    await tap('set_password_index_pages_text7')
    await agree()
  }
  await enterWithoutPassword(page)

  await page.route('**/auth/set-password', async (route) => {
    await route.fetch()
    await scenario({ service: 'proxy', paths: '/api/v1/auth/me' })
    await route.fulfill({ body: 'no answer' })
  })
  await choose('secret-1')
  await warned('utils_errorcode_utils_text10')
  await scenario({ service: 'up' })
  await choose('secret-2')
  const notice = page.getByRole('alertdialog', { name: '已有登录密码' })
  await notice.getByRole('button', { name: '修改密码' }).tap()
  await expect(page).toHaveURL('/pages/mine/change-password')
  await page.goBack()
  await expect(page).toHaveURL('/pages/first-login/index')
})

test('a password that exists is not set anew without the old one or a code', async ({
  page,
  signIn,
  scenario,
}) => {
  const { field, type, agree } = read(page, LANGUAGES[0].texts)
  await signIn()
  await page.goto('/pages/set-password/index')
  await expect(page).toHaveURL('/pages/index/index')

  // The page can't ask whether there is one, and the user is quicker than the next try.
  await scenario({ service: 'proxy', paths: '/api/v1/auth/me' })
  await page.goto('/pages/set-password/index')
  await field('login_index_pages_text6').tap()
  await type('secret-1', 'secret-1', '')
  await scenario({ service: 'up' })
  await agree()
  await page
    .getByRole('alertdialog', { name: '已有登录密码' })
    .getByRole('button', { name: '保留原密码' })
    .tap()
  await expect(page).toHaveURL('/pages/index/index')
  const login = { username_or_email: '13800138000', password: 'torvane123' }
  expect(await (await page.request.post('/api/v1/auth/login', { data: login })).json()).toMatchObject({
    code: 0,
  })
})

test('what is typed outlasts another form, another language and another page', async ({ page }) => {
  const chinese = read(page, LANGUAGES[0].texts)
  const english = read(page, LANGUAGES[1].texts)
  await page.goto('/pages/login/index')
  await chinese.field('login_index_pages_text3').fill('ann@torvane.app')
  await chinese.turnTo('login_index_pages_text32')
  await chinese.field(PHONE).fill('13900139000')
  await chinese.turnTo('login_index_pages_text31')
  await chinese.top.getByRole('button', { name: '语言' }).tap()
  await chinese.tap('English')
  await english.tap(SIGN_UP)
  await expect(page).toHaveURL('/pages/register/index')
  await english.tap('common.back')
  await expect(english.field('login_index_pages_text3')).toHaveValue('ann@torvane.app')
  await english.turnTo('login_index_pages_text32')
  await expect(english.field(PHONE)).toHaveValue('13900139000')
})

test('above the keyboard, the field and the button stay in sight', async ({ page }) => {
  const { field, top } = read(page, LANGUAGES[0].texts)
  await page.goto('/pages/register/index')
  await page.setViewportSize({ width: 375, height: 340 })
  for (const key of [PHONE, 'register_index_pages_text8', 'register_index_pages_text11']) {
    await field(key).focus()
    await expect(field(key)).toBeInViewport({ ratio: 1 })
    await expect(async () => {
      const [input, button] = await Promise.all([
        field(key).boundingBox(),
        top.locator('button[type=submit]').boundingBox(),
      ])
      expect(input!.y + input!.height).toBeLessThan(button!.y)
      expect(button!.y + button!.height).toBeLessThanOrEqual(340)
    }).toPass()
  }
})

test('the narrowest phone shows every field whole', async ({ page, signIn }) => {
  await signIn()
  await page.setViewportSize({ width: 320, height: 568 })
  for (const path of [
    '/pages/register/index',
    '/pages/forgot-password/index',
    '/pages/mine/change-password',
  ]) {
    await page.goto(path)
    const field = read(page, LANGUAGES[0].texts).field('register_index_pages_text8')
    const { x, width } = (await field.locator('..').boundingBox())!
    expect(x + width).toBeLessThanOrEqual(320 - 16)
  }
})

test('a page that needs a login leads there, and opens afterwards, even after a reload', async ({ page }) => {
  const { tap, top } = read(page, LANGUAGES[0].texts)
  await page.goto('/pages/mine/change-password')
  await expect(page).toHaveURL('/pages/login/index')
  await page.reload()
  await top.locator('input').first().fill('13800138000')
  await top.locator('input[type=password]').fill('torvane123')
  await tap('login_index_pages_text11')
  await expect(page).toHaveURL('/pages/mine/change-password')
  await expect(top.getByText(/\+86\*+8000/)).toBeVisible()
})

test('where nothing can be stored, a user is told so, and signed in until he closes the app', async ({
  page,
}) => {
  const { tap, top } = read(page, LANGUAGES[0].texts)
  await page.addInitScript(() => {
    Object.defineProperty(window, 'localStorage', {
      get() {
        throw new DOMException('no', 'SecurityError')
      },
    })
  })
  await page.goto('/pages/mine/profile')
  await top.locator('input').first().fill('13800138000')
  await top.locator('input[type=password]').fill('torvane123')
  await tap('login_index_pages_text11')
  const notice = page.getByRole('alertdialog', { name: '登录状态无法保存' })
  await notice.getByRole('button').tap()
  await expect(top.getByText('+86****8000')).toBeVisible()
})

test('leaving the login page leads to something that works signed out', async ({ page }) => {
  const { tap } = read(page, LANGUAGES[0].texts)
  const ask = async () => {
    await page.goto('/pages/mine/change-password')
    await expect(page).toHaveURL('/pages/login/index')
  }
  await ask()
  await tap('common.back')
  await expect(page).toHaveURL('/pages/index/index')
  await ask()
  await page.reload()
  await tap('common.back')
  await expect(page).toHaveURL('/pages/index/index')
  await ask()
  await page.goBack()
  await expect(page).toHaveURL('/pages/index/index')
})

test('a signed-in user changes his password and stays signed in', async ({ page, signIn }) => {
  const { field, tap, told, type, top } = read(page, LANGUAGES[0].texts)
  await signIn()
  await page.goto('/pages/mine/change-password')
  await expect(top.getByText('+86****8000')).toBeVisible()
  await tap(SEND)
  await told('register_index_pages_text28')
  await type(CODE, 'secret-1', 'secret-1')
  await told('mine_change_password_pages_text9')
  await expect(field('mine_change_password_pages_text14')).toHaveValue('')
  await expect(top.getByRole('button', { name: '发送验证码' })).toBeEnabled()

  const login = { username_or_email: '13800138000', password: 'secret-1' }
  const reply = await page.request.post('/api/v1/auth/login', { data: login })
  expect(await reply.json()).toMatchObject({ code: 0 })
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('torvane:token')!) as string)
  const me = await page.request.get('/api/v1/auth/me', { headers: { authorization: `Bearer ${token}` } })
  expect(await me.json()).toMatchObject({ code: 0 })
})

for (const service of ['proxy', 'cut']) {
  test(`nothing is said to have worked when the answer was ${service}`, async ({
    page,
    signIn,
    scenario,
  }) => {
    const { tap, told, type, warned } = read(page, LANGUAGES[0].texts)
    await signIn()
    await page.goto('/pages/mine/change-password')
    await tap(SEND)
    await told('register_index_pages_text28')
    await scenario({ service, paths: '/api/v1/auth/reset-password' })
    await type(CODE, 'secret-1', 'secret-1')
    await warned('utils_errorcode_utils_text10')
    await expect(page.getByText(LANGUAGES[0].texts.mine_change_password_pages_text9!)).toHaveCount(0)
  })
}
