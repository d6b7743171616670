import { expect, type Page } from '@playwright/test'

/** Everything that users meet between "Use now" and a running strategy. */
export const joinQuestion = (page: Page) => page.getByRole('dialog', { name: '先参与活动？' })
export const riskSheet = (page: Page) => page.getByRole('dialog', { name: '风险确认' })
export const acceptButton = (page: Page) =>
  riskSheet(page).getByRole('button', { name: '我已理解并确认启用' })

export const confirmation = (page: Page) =>
  page.getByRole('dialog', { name: /确认使用默认配置启动|先核对配置/ })
export const startButton = (page: Page) => confirmation(page).getByRole('button', { name: '确定' })
/** Also where the settings have to be checked before there is a start. */
export const setUpButton = (page: Page) => page.getByRole('dialog').getByRole('button', { name: '手动配置' })

export const success = (page: Page) => page.getByRole('dialog').filter({ hasText: '启动成功' })

/** Collects what is sent to start strategies from the library. */
export function noteStarts(page: Page) {
  const sent: Record<string, unknown>[] = []
  page.on('request', (request) => {
    if (request.method() === 'PUT' && /strategies\/\d+$/.test(request.url()))
      sent.push(request.postDataJSON())
  })
  return sent
}

/** The same at Bitget. */
const wizard = (page: Page) => page.getByRole('dialog', { name: '启动策略', exact: true })

export async function toLastStep(page: Page): Promise<void> {
  const next = wizard(page).getByRole('button', { name: '下一步', exact: true })
  // The wizard stays on its step until the coin's values are there.
  await expect(next).not.toHaveAttribute('aria-busy')
  await next.tap()
  await expect(wizard(page)).toContainText('第 2 步')
  await next.tap()
  await expect(wizard(page)).toContainText('第 3 步')
}

export async function createWithoutStart(page: Page): Promise<void> {
  await wizard(page).getByRole('button', { name: '仅创建' }).tap()
  await toLastStep(page)
  await wizard(page).getByRole('button', { name: '创建', exact: true }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '确认' }).tap()
}
