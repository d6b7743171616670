import type { Page } from '@playwright/test'

/** What a user meets between "Use now" and a strategy that runs. */
export const riskSheet = (page: Page) => page.getByRole('dialog', { name: '风险确认' })
export const acceptButton = (page: Page) =>
  riskSheet(page).getByRole('button', { name: '我已理解并确认启用' })

export const confirmation = (page: Page) => page.getByRole('dialog', { name: '确认使用默认配置启动' })
export const startButton = (page: Page) => confirmation(page).getByRole('button', { name: '确定' })
export const setUpButton = (page: Page) => confirmation(page).getByRole('button', { name: '手动配置' })

export const success = (page: Page) => page.getByRole('dialog').filter({ hasText: '启动成功' })

/** Collects what is sent to start strategies of the library. */
export function noteStarts(page: Page) {
  const sent: Record<string, unknown>[] = []
  page.on('request', (request) => {
    if (request.method() === 'PUT' && /strategies\/\d+$/.test(request.url()))
      sent.push(request.postDataJSON())
  })
  return sent
}
