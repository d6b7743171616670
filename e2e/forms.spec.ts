/*
 * Sends the feedback form and the partner application under good and bad conditions, and checks
 * what reaches the service. The helpers fill the fields by their visible labels, and `watchPosts`
 * collects the bodies, so a test can tell a repeated request from a single one. The common thread
 * is that a draft survives a failure, a reload or a login, and is given up once it has been sent.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const FEEDBACKS = '/api/v1/feedbacks/'
const APPLICATIONS = '/api/v1/partner-applications/'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const field = (page: Page, name: string) => page.getByLabel(name, { exact: true })
/**
 * Finds the field by its question first, because an answer such as `其他` occurs under more than one
 * question.
 */
const choose = (page: Page, question: string, answer: string) =>
  page
    .locator('.choice-field')
    .filter({ has: page.getByRole('heading', { name: question, exact: true }) })
    .getByText(answer, { exact: true })
    .tap()

/** Collects what the page sends to an address from now on. */
function watchPosts(page: Page, path: string) {
  // The array is live and fills as requests go out. A request counts when it is sent, whether or
  // not an answer comes back.
  const bodies: unknown[] = []
  page.on('request', (request) => {
    if (request.method() === 'POST' && request.url().endsWith(path)) bodies.push(request.postDataJSON())
  })
  return bodies
}

async function writeFeedback(page: Page) {
  await field(page, '反馈标题').fill('打开就闪退')
  await field(page, '反馈内容').fill('点开行情页\n就退出了')
}

/** The questions for every applicant. */
async function writeContact(page: Page, phone: string) {
  await field(page, '你的姓名').fill('Ann')
  await field(page, '联系电话').fill(phone)
  // The platform is chosen before the account, whose label refers to the chosen platform.
  await choose(page, '微信/Telegram/QQ', 'Telegram')
  await field(page, '请输入所选平台的账号').fill('@ann')
  await field(page, '联系邮箱').fill('ann@torvane.app')
  await choose(page, '你是从哪里了解到Torvane的？', '朋友推荐')
  await page.getByRole('checkbox', { name: /我已阅读并同意/ }).check()
}

/**
 * Title and content travel as one text: a label with the title on the first line, then the content
 * with its own line break.
 */
const FEEDBACK = { content: '反馈标题：打开就闪退\n点开行情页\n就退出了' }

test.describe('over a bad connection', () => {
  test.use({ expectedErrors: [/status of 503|ERR_FAILED/] })

  test('a feedback is kept until it has arrived, and told to nobody else', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    // Gathers console messages and the address and body of requests to anywhere else. At the end
    // none of them may contain a word from the feedback.
    const others: string[] = []
    page.on('console', (message) => others.push(message.text()))
    page.on('request', (request) => {
      if (!request.url().endsWith(FEEDBACKS)) others.push(request.url() + (request.postData() ?? ''))
    })
    await page.goto('/pages/mine/feedback')
    await button(page, '提交反馈').tap()
    await expect(page.getByRole('alert')).toHaveText(['请输入反馈标题', '请输入反馈内容'])
    await writeFeedback(page)
    await scenario({ service: 'failing', paths: FEEDBACKS })
    await button(page, '提交反馈').tap()
    await expect(page.getByRole('alert')).toContainText('服务暂时不可用')

    // Nothing is typed again after the reload, so the body that is sent later proves that the
    // draft was kept.
    await page.reload()
    // A slow reply leaves time to look at the locked field and to tap a second time while the
    // first request is under way.
    await scenario({ service: 'up', reply: 'slow' })
    const sent = watchPosts(page, FEEDBACKS)
    await button(page, '提交反馈').tap()
    await expect(field(page, '反馈内容')).toBeDisabled()
    await button(page, '提交反馈').tap()
    await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
    // Two taps, one body: the second tap during sending must not post again.
    expect(sent).toEqual([FEEDBACK])
    await button(page, '我知道了').tap()
    // The draft goes once the feedback has arrived, or the next visit would offer it again.
    await expect(field(page, '反馈标题')).toHaveValue('')
    await expect(field(page, '反馈内容')).toHaveValue('')
    expect(others.join()).not.toContain('闪退')
  })

  test('an application whose answer got lost is found, and not sent twice', async ({ page, signIn }) => {
    await signIn()
    await page.goto('/pages/mine/partner-apply')
    await choose(page, '你属于哪一类用户？', '其他')
    await choose(page, '你想了解什么？', '其他')
    await choose(page, '你是否已注册Torvane账号？', '未注册')
    await writeContact(page, '123456')
    const sent = watchPosts(page, APPLICATIONS)
    let isCut = true
    await page.route(`**${APPLICATIONS}**`, async (route) => {
      // Passes the application on to the service and then drops the answer. The service has it,
      // while the page sees a broken connection.
      if (route.request().method() === 'POST') await route.fetch()
      return isCut ? route.abort() : route.continue()
    })
    await button(page, '提交').tap()
    await expect(page.getByRole('alert')).toContainText('网络连接异常')
    // The handler reads this variable at each request, so from here on requests get through
    // without a new route.
    isCut = false
    await button(page, '提交').tap()
    await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
    // Still one post after the second tap: the page has found the application that arrived and
    // reports success without sending it again.
    expect(sent).toHaveLength(1)
  })

  test('a visitor applies as a partner, at the second try', async ({ page, scenario }) => {
    await page.goto('/pages/mine/personal-center')
    await button(page, 'Torvane合作').tap()
    await button(page, '提交').tap()
    // The form is longer than the screen, so the message has to be scrolled to, not just shown.
    await expect(page.getByText('请选择你的用户类型')).toBeInViewport()

    await choose(page, '你属于哪一类用户？', '团队/社群负责人')
    await choose(page, '你想了解什么？', '想成为推广合作伙伴')
    await choose(page, '你是否已注册Torvane账号？', '已注册')
    await field(page, '如已注册，请填写Torvane账号/WEEX UID').fill('10001')
    // The bracket makes the number invalid. Everything else gets filled in, so the focus must go
    // to this one field.
    await writeContact(page, '(123456')
    await choose(page, '你有哪些推广资源？', 'YouTube')
    // A second answer to the same question is added to the first, as the two entries in
    // `promo_resources` show.
    await choose(page, '你有哪些推广资源？', '知乎')
    await choose(page, '你大概能触达多少用户？', '50-200 人')
    await choose(page, '你对哪些合作方式感兴趣？', '内容推广')
    await button(page, '提交').tap()
    await expect(field(page, '联系电话')).toBeFocused()
    await field(page, '联系电话').fill('123456')

    // The reply gets lost.
    await scenario({ service: 'cut', paths: APPLICATIONS })
    // Watching starts after the refused attempts, so the array holds just the two posts that
    // follow.
    const sent = watchPosts(page, APPLICATIONS)
    await button(page, '提交').tap()
    await expect(page.getByRole('alert')).toContainText('网络连接异常')
    await page.reload()
    await scenario({ service: 'up' })
    await button(page, '提交').tap()
    await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
    expect(sent).toHaveLength(2)
    // A visitor's second try does post again, unlike that of a signed-in user above. The body has
    // to be the same although the page was reloaded in between.
    expect(sent[1]).toEqual(sent[0])
    // Answers are sent as codes and not as labels: `50-200 人` becomes `r50_200`, and `已注册` becomes
    // `true`.
    expect(sent[1]).toEqual({
      applicant_type: 'team',
      intent: 'be_promoter',
      registered: true,
      user_uid: '10001',
      name: 'Ann',
      phone: '123456',
      contact_platform: 'telegram',
      contact_value: '@ann',
      email: 'ann@torvane.app',
      promo_resources: ['youtube', 'zhihu'],
      reach_scale: 'r50_200',
      cooperation_types: ['content'],
      source_channel: 'friend',
      agreed_terms: true,
    })
    await button(page, '我知道了').tap()
    await expect(page).toHaveURL('/pages/mine/index')
  })
})

// The first tap leads to the login instead of sending. After it the page returns to the form, and
// the second tap succeeds without any typing, which an emptied form would refuse.
test('who has to sign in first comes back to his feedback as he left it', async ({ page }) => {
  await page.goto('/pages/mine/feedback')
  await writeFeedback(page)
  await button(page, '提交反馈').tap()
  await expect(page).toHaveURL('/pages/login/index')
  await page.locator('input[autocomplete=username]').fill('13800138000')
  await page.locator('input[type=password]').fill('torvane123')
  await button(page, '登录').tap()
  await expect(page).toHaveURL('/pages/mine/feedback')
  await button(page, '提交反馈').tap()
  await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
})
