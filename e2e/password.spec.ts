/*
 * Takes a browser through setting a first password and changing an existing one, and compares what
 * the pages tell the user with what the service accepts. The two helpers cover the sign-in by code
 * and the form for a first password. Where the outcome must be certain, a test logs in through the
 * API, since a message on the screen doesn't prove what was stored. Failures are switched on
 * through the scenario fixture between steps, so the order of those calls and the taps matters.
 */
import type { Page } from '@playwright/test'
import { CODE, LANGUAGES, LOG_IN, PHONE, read, SEND } from './entry'
import { expect, test } from './fixtures'

/** A new number that has signed in with a code. */
async function enterWithoutPassword(page: Page) {
  const { field, tap, turnTo } = read(page, LANGUAGES[0].texts)
  await page.goto('/pages/login/index')
  await turnTo('login_index_pages_text32')
  await field(PHONE).fill('13900139000')
  await tap('login_index_pages_text18')
  await field('forgot_password_index_pages_text8').fill(CODE)
  await tap(LOG_IN)
  // Waiting for the address here means that the sign-in is over before a caller navigates; going
  // elsewhere at once could break it off.
  await expect(page).toHaveURL('/pages/set-password/index')
}

async function choosePassword(page: Page, password: string) {
  const { field, tap, agree } = read(page, LANGUAGES[0].texts)
  await field('login_index_pages_text6').fill(password)
  await field('register_index_pages_text8').fill(password)
  await tap('set_password_index_pages_text7')
  await agree()
}

for (const profile of ['sent', 'terse']) {
  test(`a newcomer sets a password and agrees, whatever way he takes round it: ${profile}`, async ({
    page,
    scenario,
  }) => {
    await scenario({ profile })
    await page.goto('/')
    await enterWithoutPassword(page)
    await page.goBack()
    await expect(page).toHaveURL('/pages/set-password/index')
    await page.goto('/')
    await expect(page).toHaveURL('/pages/set-password/index')

    await choosePassword(page, 'secret-1')
    await expect(page).toHaveURL('/pages/first-login/index')
    // The wait is set up before the navigation, because an answer that arrives earlier would be
    // missed. The tap on the navigation comes after it, when the profile has been read.
    const profileRead = page.waitForResponse(/auth\/me$/)
    await page.goto('/')
    await profileRead
    await page.getByRole('navigation').getByRole('button', { name: '个人中心' }).tap()
    await expect(page).toHaveURL('/pages/mine/index')
  })
}

test('a first password whose answer got lost counts, and who then types another one learns that', async ({
  page,
  scenario,
}) => {
  const { warned } = read(page, LANGUAGES[0].texts)
  await enterWithoutPassword(page)

  await page.route('**/auth/set-password', async (route) => {
    // The request really reaches the service, so the password is stored. After that the service is
    // disturbed and the page gets a body that isn't JSON, which leaves it unable to tell success
    // from failure.
    await route.fetch()
    await scenario({ service: 'proxy', paths: '/api/v1/auth/' })
    await route.fulfill({ body: 'no answer' })
  })
  await choosePassword(page, 'secret-1')
  await warned('utils_errorcode_utils_text10')
  await scenario({ service: 'up' })
  await choosePassword(page, 'secret-2')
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
  // With auth/me disturbed, the page stays on the form instead of leaving for the index as above.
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
  // The old password still logs in, so the attempt with secret-1 has changed nothing.
  const login = { username_or_email: '13800138000', password: 'torvane123' }
  expect(await (await page.request.post('/api/v1/auth/login', { data: login })).json()).toMatchObject({
    code: 0,
  })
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
  // Read after the change, so that the token in use now is tested and not the one from the
  // sign-in. It is stored as JSON, hence the parse.
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('torvane:token')!) as string)
  const me = await page.request.get('/api/v1/auth/me', { headers: { authorization: `Bearer ${token}` } })
  expect(await me.json()).toMatchObject({ code: 0 })
})

for (const [service, text, isTold] of [
  ['proxy', 'utils_errorcode_utils_text10', false],
  // The service has changed it, which the app finds out.
  ['cut', 'mine_change_password_pages_text9', true],
] as const) {
  test(`a new password is said to count only if it does, when the answer was ${service}`, async ({
    page,
    signIn,
    scenario,
  }) => {
    const { tap, told, type, warned } = read(page, LANGUAGES[0].texts)
    await signIn()
    await page.goto('/pages/mine/change-password')
    await tap(SEND)
    await told('register_index_pages_text28')
    // Limited to the reset call, so the login below gets its normal answer.
    await scenario({ service, paths: '/api/v1/auth/reset-password' })
    await type(CODE, 'secret-1', 'secret-1')
    await (isTold ? told(text) : warned(text))
    const login = { username_or_email: '13800138000', password: 'secret-1' }
    const reply = await page.request.post('/api/v1/auth/login', { data: login })
    // For cut the login gives code 0, and true matches isTold; for proxy the code is another one,
    // and false matches.
    expect((await reply.json()).code === 0).toBe(isTold)
  })
}
