import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'
import { acceptButton, confirmation, startButton, success } from './start'

const MIKA = 'mika@torvane.app'
const SHARING = '/pages/strategy/sharing-strategy'
/** Two of the demo user's: a paused one, and one that is already shared, also with Mika. */
const GRID = '7008'
const WEEKEND = '7009'

const shown = (page: Page) => page.locator('.page:not([inert])')
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
const dialog = (page: Page, name: string) => page.getByRole('dialog', { name })
const cards = (page: Page) => shown(page).getByRole('article')
const told = (page: Page) => page.locator('.toast-place')
const agree = (page: Page, name: string) =>
  page.getByRole('alertdialog', { name }).getByRole('button', { name: '撤销' }).tap()

async function publish(page: Page, access: string) {
  await shown(page).getByRole('radio', { name: access }).tap()
  await shown(page).getByText('我已阅读并同意发布须知').tap()
  await button(page, '提交').dblclick()
}

test('a strategy is published with a code, used by another user, and taken from him again', async ({
  page,
  context,
  signIn,
}) => {
  test.slow()
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await signIn()
  await page.goto('/pages/strategy/personal-strategy')
  const { id } = await onOtherPhone(page, 'POST', 'v1/strategies/', {
    name: '晨跑',
    pine_source: '//@version=5',
  })
  await onOtherPhone(page, 'POST', `v1/strategies/${id}/start`)
  await page.getByRole('tab', { name: '我创建的' }).tap()
  await cards(page).filter({ hasText: '晨跑' }).getByRole('button', { name: '邀请' }).tap()

  await button(page, '提交').tap()
  await expect(told(page)).toContainText('请先选择公开访问方式')
  await expect(shown(page).getByText('参数和 Pine 源码')).toBeVisible()
  await publish(page, '公开（需订阅码）')

  // Without a code nobody could use it, so the first one is offered at once.
  const terms = dialog(page, '生成订阅码')
  await terms.getByLabel(/^有效期/).fill('366')
  await terms.getByRole('button', { name: '生成订阅码' }).tap()
  await expect(terms.getByRole('alert')).toContainText('1-365')
  await terms.getByLabel(/^有效期/).fill('7')
  await terms.getByLabel(/^最大使用次数/).fill('3')
  await terms.getByLabel(/^用途备注/).fill('读书会')
  await terms.getByRole('button', { name: '生成订阅码' }).dblclick()
  await expect(cards(page)).toContainText(['使用人数 0/3'])
  await expect(cards(page)).toContainText(['请现在复制'])
  await button(page, '复制').tap()
  await expect(told(page)).toContainText('订阅码已复制')
  const code = await page.evaluate(() => navigator.clipboard.readText())
  expect(code).toMatch(/^\w{8}$/)
  await expect(cards(page)).toContainText([code])
  await page.reload()
  await expect(cards(page)).toContainText(['这里只有订阅码的开头'])
  await expect(button(page, '复制')).toBeHidden()

  await signIn(null, MIKA)
  await page.goto('/pages/strategy/index')
  await page.getByRole('tab', { name: '广场' }).tap()
  await button(page, '用户分享').tap()
  await cards(page).filter({ hasText: '晨跑' }).getByRole('button', { name: '立即使用' }).tap()
  await dialog(page, '输入订阅码').getByRole('textbox').fill(code)
  await dialog(page, '输入订阅码').getByRole('button', { name: '确定' }).tap()
  await expect(page).toHaveURL(new RegExp(`strategy/detail\\?id=${id}`))
  await button(page, '启动').tap()
  await acceptButton(page).tap()
  await confirmation(page).getByText('我已了解该策略非官方策略').tap()
  await startButton(page).tap()
  await expect(success(page)).toBeVisible()
  const hers = async () => (await onOtherPhone(page, 'GET', 'v1/strategies/')).items[0]
  expect(await hers()).toMatchObject({ name: '晨跑', status: 'active' })
  const herToken = await page.evaluate(() => localStorage.getItem('torvane:token'))

  await signIn()
  await page.goto(`${SHARING}?id=${id}`)
  await expect(cards(page)).toContainText(['使用人数 1/3'])
  await button(page, '管理用户').tap()
  await expect(cards(page)).toContainText(['Mika'])
  await button(page, '撤销').tap()
  await agree(page, '撤销授权')
  await expect(cards(page)).toContainText(['已撤销'])
  await page.goBack()
  await button(page, '撤销').tap()
  await agree(page, '撤销订阅码')
  await expect(shown(page).getByText('暂无订阅码')).toBeVisible()

  await page.evaluate((token) => localStorage.setItem('torvane:token', token!), herToken)
  expect(await hers()).toMatchObject({ name: '晨跑', status: 'paused' })
})

test('whose access was revoked enters a new code on the page of the strategy', async ({ page, signIn }) => {
  await signIn()
  await page.goto(SHARING)
  await onOtherPhone(page, 'POST', `v1/strategy-marketplace/${WEEKEND}/grants/902/revoke`)

  await signIn(null, MIKA)
  await page.goto(`/pages/strategy/detail?id=${WEEKEND}`)
  await button(page, '输入订阅码').tap()
  await dialog(page, '输入订阅码').getByRole('textbox').fill('WKND2H7K')
  await dialog(page, '输入订阅码').getByRole('button', { name: '确定' }).tap()
  await expect(button(page, '启动')).toBeEnabled()
})

test('a code that another phone has revoked is not renewed', async ({ page, signIn }) => {
  await signIn()
  await page.goto(`${SHARING}?id=${WEEKEND}`)
  await button(page, '续期').tap()
  await onOtherPhone(page, 'POST', `v1/strategy-marketplace/${WEEKEND}/access-codes/801/revoke`)
  await dialog(page, '订阅码续期').getByRole('button', { name: '确认续期' }).tap()
  await expect(dialog(page, '订阅码续期').getByRole('alert')).toContainText('已在别处撤销')
  await expect(cards(page)).toContainText(['已撤销'])
})

test('a strategy that another phone has submitted meanwhile stays as it was submitted', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto(`${SHARING}?id=${GRID}`)
  await shown(page).getByRole('radio', { name: '免费公开' }).tap()
  const access = { marketplace_access: 'public_invite' }
  await onOtherPhone(page, 'POST', `v1/strategy-marketplace/${GRID}/publish`, access)
  await publish(page, '免费公开')
  await expect(told(page)).toHaveText('该策略刚刚已在别处提交：公开（需订阅码）')
  await expect(shown(page).getByRole('heading', { name: '已提交审核' })).toBeVisible()
  expect(await onOtherPhone(page, 'GET', `v1/strategies/${GRID}`)).toMatchObject(access)
})

test('a strategy that does not run waits for its review, and then opens to all', async ({ page, signIn }) => {
  await signIn()
  await page.goto(`${SHARING}?id=${GRID}`)
  await publish(page, '免费公开')
  await expect(shown(page).getByRole('heading', { name: '已提交审核' })).toBeVisible()
  await expect(button(page, '提交')).toBeHidden()
  await page.reload()
  await expect(shown(page).getByRole('heading', { name: '已提交审核' })).toBeVisible()
  await expect(async () => {
    await page.reload()
    await expect(shown(page).getByText('策略已上线，所有用户均可使用')).toBeVisible({ timeout: 2000 })
  }).toPass({ timeout: 30_000 })
})

test.describe('when answers get lost', () => {
  test.use({ expectedErrors: [/ERR_FAILED|503/] })

  test('nothing is published, made, renewed or revoked twice', async ({ page, signIn }) => {
    await signIn()
    const sent: string[] = []
    await page.route('**/strategy-marketplace/**', async (route) => {
      if (route.request().method() === 'GET') return route.continue()
      sent.push(route.request().url().replace(/.*\//, ''))
      await route.fetch()
      await route.abort()
    })
    await page.goto(`${SHARING}?id=${GRID}`)
    await publish(page, '公开（需订阅码）')
    await expect(shown(page).getByRole('heading', { name: '已提交审核' })).toBeVisible()

    await page.goto(`${SHARING}?id=${WEEKEND}`)
    await button(page, '生成订阅码').tap()
    const terms = dialog(page, '生成订阅码')
    // Now nobody can say what has come of it.
    await page.route('**/access-codes', (route) =>
      route.request().method() === 'GET' ? route.abort() : route.fallback(),
    )
    await terms.getByRole('button', { name: '生成订阅码' }).tap()
    await expect.poll(() => sent).toContain('access-codes')
    await expect(terms.getByRole('button', { name: '生成订阅码' })).not.toHaveAttribute('aria-busy')
    await page.unroute('**/access-codes')
    await terms.getByRole('button', { name: '生成订阅码' }).tap()
    await expect(terms).toBeHidden()
    await expect(cards(page)).toHaveCount(2)

    await button(page, '续期').first().tap()
    await dialog(page, '订阅码续期').getByRole('button', { name: '确认续期' }).tap()
    await expect(told(page)).toContainText('续期成功')
    await button(page, '撤销').first().tap()
    await agree(page, '撤销订阅码')
    await expect(cards(page)).toHaveCount(1)
    expect(sent).toEqual(['publish', 'access-codes', 'renew', 'revoke'])
  })

  test('what could not be loaded is neither private nor without codes', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn()
    await scenario({ service: 'failing', paths: `/api/v1/strategies/${WEEKEND}` })
    await page.goto(`${SHARING}?id=${WEEKEND}`)
    await expect(shown(page).getByText('策略详情加载失败')).toBeVisible()
    await expect(button(page, '提交')).toBeHidden()
    await scenario({ service: 'failing', paths: '/api/v1/strategy-marketplace' })
    await button(page, '重试').tap()
    await expect(shown(page).getByRole('heading', { name: '已发布' })).toBeVisible()
    await expect(shown(page).getByText('加载失败')).toBeVisible()
    await expect(shown(page).getByText('暂无订阅码')).toBeHidden()
    await scenario({ service: 'up' })
    await button(page, '重试').tap()
    await expect(cards(page)).toContainText(['WKND2H7K'])

    await page.goto(SHARING)
    await expect(shown(page).getByText('策略不存在')).toBeVisible()
    await expect(button(page, '提交')).toBeHidden()
  })
})

test('the author changes name and description, of a range grid too, and only these are sent', async ({
  page,
  signIn,
}) => {
  const sent: unknown[] = []
  page.on('request', (request) => request.method() === 'PUT' && sent.push(request.postDataJSON()))
  await signIn()
  await page.goto('/pages/strategy/sharing-strategy?id=7008')
  const info = page.getByRole('dialog', { name: '编辑策略信息' })
  const save = async () => {
    await info.getByRole('button', { name: '保存' }).tap()
    await expect(info).toBeHidden()
  }
  const open = () => page.getByRole('button', { name: '编辑策略信息' }).tap()
  await open()
  await info.getByLabel('策略名称').fill('安静区间')
  await save()
  await expect(page.getByRole('heading', { name: '安静区间' })).toBeVisible()

  // What is left in the sheet comes back, with a notice. "Cancel" drops it.
  await open()
  await info.getByLabel('策略名称').fill('草稿')
  await page.keyboard.press('Escape')
  await expect(info).toBeHidden()
  await open()
  await expect(info).toContainText('已恢复上次未保存的内容')
  await expect(info.getByLabel('策略名称')).toHaveValue('草稿')
  await info.getByRole('button', { name: '取消' }).tap()
  await expect(info).toBeHidden()
  await open()
  await expect(info.getByLabel('策略名称')).toHaveValue('安静区间')
  await info.getByLabel('策略描述').fill('只在夜里交易')
  await save()
  await open()
  await info.getByRole('button', { name: '编辑', exact: true }).tap()
  await info.getByLabel('策略描述').fill('')
  await save()
  expect(sent).toEqual([
    { name: '安静区间' },
    { description: '只在夜里交易' },
    { description: 'Created from BTCUSDT' },
  ])
  await page.goto('/pages/strategy/my-strategy-detail?id=7008')
  await expect(page.getByRole('heading', { name: '安静区间' })).toBeVisible()
  await expect(page.getByText('Created from')).toBeHidden()
})
