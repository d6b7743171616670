/*
 * Walks through the ways into an account: registering by phone or e-mail, signing in by password
 * or code, and replacing a forgotten password. The first group runs once for each entry of
 * `LANGUAGES`. `read` ties a page to the texts of one language, so the steps can name fields and
 * buttons by text key and stay the same throughout. Later tests cover what is kept between pages,
 * small screens, blocked storage and where a user lands around a login.
 */
import { CODE, EMAIL, LANGUAGES, LOG_IN, PHONE, read, SEND, SIGN_UP } from './entry'
import { expect, test } from './fixtures'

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

// `refusal` is the position of a language's wording in the pairs above: 0 picks the Chinese one, 1
// the English one.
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
      // `type` is given texts but no fields: it begins where the focus is and goes on from field
      // to field. The focus must therefore have reached the code before the next step.
      await expect(field('forgot_password_index_pages_text8')).toBeFocused()
      await type(CODE, 'secret-1', 'secret-1', '')
      await agree()

      await expect(page).toHaveURL('/pages/login/index')
      // The country code, space and dashes are gone: `+86 139-0013-9000` has become 13900139000.
      // The password is filled in too, which is why one tap is enough.
      await expect(field('login_index_pages_text3')).toHaveValue('13900139000')
      await tap(LOG_IN)
      await expect(page).toHaveURL('/pages/assessment/question?stage=basic&origin=login')
      // Takes the whole storage as one text, so the password would be found under whatever key it
      // was kept.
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
      // Goes on from the repeated password, the field at fault. The empty text leaves its field as
      // it is, so NOBODY is still there and gets refused next.
      await type('secret-1', '')
      await agree()
      await warned(REFUSALS.noInviter[refusal])

      await field('register_index_pages_text11').fill('TORVANE8')
      await tap(SIGN_UP)
      // Agreeing is asked for again at the new attempt; the refused one doesn't count for it.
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
      // The digits are right, but this test has had no code sent yet, so the service calls it
      // expired. Once one is sent, 000000 gets the other refusal, that of a wrong code.
      await warned(REFUSALS.oldCode[refusal])
      await tap('login_index_pages_text18')
      await told('register_index_pages_text28')
      await field('forgot_password_index_pages_text8').fill('000000')
      await tap(LOG_IN)
      await warned(REFUSALS.wrongCode[refusal])
      await field('forgot_password_index_pages_text8').fill(CODE)
      await tap(LOG_IN)

      // The number had no account. The code alone signs it in, and the user is asked for a
      // password before anything else.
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
      const { top, field, tap, turnTo, told, warned, type } = read(page, texts)
      await page.goto('/pages/login/index')
      await field('login_index_pages_text3').tap()
      await type('13800138000', 'forgotten')
      await warned(REFUSALS.wrongLogin[refusal])

      await tap('forgot_password_index_pages_text1')
      // The number typed at the login comes along to this form, as the e-mail address does on the
      // way back.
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
      // The refusal of the first attempt must not linger on the login page now that the password
      // is a new one.
      await expect(top.getByRole('alert')).toHaveCount(0)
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
      // The number isn't typed again: it has gone to the login page and back, and is refused a
      // second time.
      await tap(SEND)
      await warned(REFUSALS.taken[refusal])
      await field(PHONE).fill('13900139000')
      await expect(top.getByRole('alert')).toHaveCount(0)
      await tap(SEND)
      // While the wait runs, the button shows the seconds left in place of its text, as in "42s".
      await expect(top.getByRole('button', { name: /^\d+s$/ })).toBeDisabled()
      // The wait belongs to the number and not to the form. Changing the last digit from 0 to 1
      // makes it another number, which can get a code at once.
      await field(PHONE).fill('13900139001')
      await expect(top.getByRole('button', { name: texts[SEND] })).toBeEnabled()
    })
  })
}

test('what is typed outlasts another form, another language and another page', async ({ page }) => {
  // Two readers for one page: the same key finds a field by its Chinese label before the switch
  // and by its English one after it.
  const chinese = read(page, LANGUAGES[0].texts)
  const english = read(page, LANGUAGES[1].texts)
  await page.goto('/pages/login/index')
  await chinese.field('login_index_pages_text3').fill('ann@torvane.app')
  await chinese.turnTo('login_index_pages_text32')
  await chinese.field(PHONE).fill('13900139000')
  // Back to the password form, so that both forms have been left once with something typed in
  // them.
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
  // A low window plays the screen above an open keyboard, with 340 pixels of height left.
  await page.setViewportSize({ width: 375, height: 340 })
  for (const key of [PHONE, 'register_index_pages_text8', 'register_index_pages_text11']) {
    await field(key).focus()
    await expect(field(key)).toBeInViewport({ ratio: 1 })
    // Retried as a whole, since the page may still be scrolling after the focus. Both boxes are
    // taken together so that they describe the same moment. The field has to end above the button,
    // and the button within the 340 pixels.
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
  // The last of the three pages leads to the login unless somebody is signed in.
  await signIn()
  await page.setViewportSize({ width: 320, height: 568 })
  for (const path of [
    '/pages/register/index',
    '/pages/forgot-password/index',
    '/pages/mine/change-password',
  ]) {
    await page.goto(path)
    const field = read(page, LANGUAGES[0].texts).field('register_index_pages_text8')
    // Measures the element around the input, so whatever shares the frame with it counts as well.
    // Its right edge may reach 304 at most, which leaves 16 of the 320 pixels free.
    const { x, width } = (await field.locator('..').boundingBox())!
    expect(x + width).toBeLessThanOrEqual(320 - 16)
  }
})

test('a page that needs a login leads there, and opens afterwards, even after a reload', async ({ page }) => {
  const { tap, top } = read(page, LANGUAGES[0].texts)
  await page.goto('/pages/mine/change-password')
  await expect(page).toHaveURL('/pages/login/index')
  // The page that was asked for has to outlast this reload, or the login would end somewhere else.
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
    // Throws at the mere access, as browsers do when storage is blocked, so even reading
    // `localStorage` has to be guarded. As an init script it is in place before the app starts.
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
  // The notice is only a warning: the session goes on in memory, and the page asked for opens.
  await expect(top.getByText('+86****8000')).toBeVisible()
})

test('leaving the login page leads to something that works signed out', async ({ page }) => {
  const { tap } = read(page, LANGUAGES[0].texts)
  // Each round starts from a page that needs a login. Going back to it would only lead to the
  // login again, so the ways out must end at the home tab: the button, the button after a reload,
  // and the browser's back.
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
