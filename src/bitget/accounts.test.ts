/*
 * Plays the service through an outage and then a refusal, with `fetch` replaced. It checks that
 * only the refusal makes the app load accounts and authorisations again, and that the obstacles
 * follow from the new answers.
 */
import { expect, test, vi } from 'vitest'
import { client, path } from '@/api/client'
import { storeTokens } from '@/api/session'
import { bitgetAccounts } from './accounts'
import { accountChoiceText, obstacleOn } from './obstacles'

const ask = () => [1, 2].map((id) => client.get(path`/api/bg/v1/portfolio/${id}/overview`, { auth: true }))

test('a refused call shows which account another phone has unbound, and which authorisation has ended', async () => {
  const rows: Record<string, object[]> = {
    accounts: [{ credential_id: 1, label: 'Main' }, { credential_id: 2 }],
    current: [1, 2].map((credential_id) => ({ credential_id, status: 'active' })),
  }
  let isDown = true
  const send = vi.fn<(url: string) => Promise<Response>>(async (url) => {
    // The last part of the address picks the list. An overview has none, so it fails: with 503
    // during the outage, later with code 400 in the body.
    const items = rows[url.split('/').at(-1)!]
    if (!items && isDown) return new Response('{}', { status: 503 })
    return new Response(JSON.stringify(items ? { code: 0, data: { items } } : { code: 400 }))
  })
  vi.stubGlobal('fetch', send)
  storeTokens('token', 'refresh')
  // Without a first answer, a refusal would trigger no new look.
  await bitgetAccounts.get()
  rows.accounts!.shift()
  rows.current = [{ credential_id: 2, status: 'revoked' }]

  // An outage says nothing about accounts, and gets no further calls.
  await Promise.allSettled(ask())
  isDown = false
  await Promise.allSettled(ask())
  await vi.waitFor(() => expect([1, 2].map(String).map(obstacleOn)).toEqual(['unbound', 'ended']))
  expect(accountChoiceText({ label: '', credentialId: '2' })).toBe('ID 2 · 无法交易')
  // The first load and one more: two refused calls share a single new look.
  expect(send.mock.calls.filter(([url]) => url.endsWith('/accounts'))).toHaveLength(2)
})
