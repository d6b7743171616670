import type { Locator } from '@playwright/test'
import { expect, test } from './fixtures'
import { moveFingers } from './touch'

const REASON = '账户处于只减仓模式，请先平仓。'

/** In sight as a whole, with nothing over it. */
async function expectInSight(reason: Locator) {
  await expect(reason).toBeInViewport({ ratio: 1 })
  await reason.click({ trial: true })
}

test.describe('on a small phone, above its keyboard', () => {
  test.use({ viewport: { width: 375, height: 667 - 260 }, expectedErrors: [/status of 400/] })

  test("the reason why a strategy's settings weren't saved is in sight", async ({ page, signIn }) => {
    await signIn('bitget')
    await page.route('**/edit-apply*', (route) =>
      route.fulfill({ status: 400, json: { code: 400, msg: '失败', detail: REASON } }),
    )
    await page.goto('/pages/strategy/my-strategy-detail-bg?instance_id=bgi-1001')
    await page.getByRole('button', { name: '编辑', exact: true }).tap()
    const sheet = page.getByRole('dialog', { name: '编辑策略参数' })
    await sheet.getByRole('tab', { name: '止盈止损' }).tap()
    await sheet.getByRole('textbox', { name: '止盈比例' }).fill('7')
    await sheet.getByRole('button', { name: '保存' }).tap()
    await expectInSight(sheet.getByText(REASON))
    await sheet.getByRole('textbox', { name: '止盈比例' }).fill('8')
    await expect(sheet.getByText(REASON)).toBeHidden()
  })

  test('a key that is refused for its address leads to someone who knows the address', async ({
    page,
    signIn,
  }) => {
    await signIn('bitget')
    await page.goto('/pages/mine/index')
    await page.getByRole('button', { name: '管理' }).tap()
    await page.getByRole('button', { name: '绑定其他账户' }).tap()
    const sheet = page.getByRole('dialog', { name: '绑定 Bitget 账户' })
    await sheet.getByLabel('API Key').fill('blocked-key')
    await sheet.getByLabel('Secret Key').fill('the-secret')
    await sheet.getByLabel('Passphrase').fill('the-passphrase')
    await sheet.getByRole('button', { name: '确认' }).tap()
    await expectInSight(sheet.getByText('203.0.113.7'))
    await sheet.getByRole('button', { name: '联系客服' }).tap()
    await expect(page).toHaveURL('/pages/mine/customer-service')
    await page.goBack()
    await expect(sheet.getByLabel('API Key')).toHaveValue('blocked-key')
  })
})

test('what the service refuses to show says why, without a retry, and comes with a pull once it may', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await scenario({ service: 'refusing', paths: '/api/v1/strategies/7001/' })
  await page.goto('/pages/strategy/signal-records?id=7001')
  const reason = page.getByRole('alert').filter({ hasText: '该内容仅对受邀用户开放' })
  await expect(reason).toBeVisible()
  await expect(page.getByRole('button', { name: '重试' })).toHaveCount(0)
  await scenario({ service: 'up' })
  await moveFingers(page, [
    [
      [190, 400],
      [190, 540],
    ],
  ])
  await expect(page.getByRole('button', { name: '详情' }).first()).toBeVisible()
  await expect(reason).toBeHidden()
})

test('a newcomer without a balance learns what the amount lacks, and creates his strategy', async ({
  page,
  signIn,
  scenario,
}) => {
  test.slow()
  await scenario({ balance: 'none' })
  await signIn()
  await page.goto('/pages/strategy/create-strategy')
  const next = () => page.getByRole('button', { name: '下一步' }).tap()
  const amount = page.getByRole('textbox', { name: '下单数量（USDT）' })
  const choose = async (from: string, to: string) => {
    await page.getByRole('button', { name: from }).tap()
    await page.getByRole('dialog').getByText(to, { exact: true }).tap()
  }
  await next()
  await page.getByRole('textbox', { name: '杠杆' }).fill('3')
  await next()
  await expect(page.getByRole('alert')).toHaveText('请输入大于 0 的数字')
  await expect(page.getByText('创建策略不需要资金')).toBeVisible()
  await choose('按USDT', '按百分比')
  await next()
  await expect(page.getByRole('alert')).toContainText('请选择开仓方式“按USDT”')
  await choose('按百分比', '按USDT')
  await amount.fill('20')
  await next()
  await expect(page.getByText('第 3 步，共 4 步')).toBeVisible()
})
