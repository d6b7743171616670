/*
 * Sends one API call with the token that the page keeps in localStorage, fails the test unless
 * both the HTTP status and the code in the body report success, and hands back the data field.
 */
import { expect, type Page } from '@playwright/test'

/** What the same user does on another phone, in the meantime. */
export async function onOtherPhone(
  page: Page,
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE',
  address: string,
  data?: object,
) {
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('torvane:token') ?? ''))
  const headers = { Authorization: `Bearer ${token}` }
  const reply = await page.request.fetch(`/api/${address}`, { method, headers, data })
  const body = await reply.json()
  expect(reply.ok() && Number(body.code ?? 0) === 0, JSON.stringify(body)).toBe(true)
  return body.data
}
