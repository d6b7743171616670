import { expect, test, vi } from 'vitest'
import { client, path } from '@/api/client'
import { storeTokens } from '@/api/session'
import { bitgetAccounts } from './accounts'
import { accountChoiceText, obstacleOn } from './obstacles'

test('a refused call shows which account another phone has unbound, and which authorisation has ended', async () => {
  const rows: Record<string, object[]> = {
    accounts: [{ credential_id: 1, label: 'Main' }, { credential_id: 2 }],
    current: [1, 2].map((credential_id) => ({ credential_id, status: 'active' })),
  }
  const send = vi.fn<(url: string) => Promise<Response>>(async (url) => {
    const items = rows[url.split('/').at(-1)!]
    return new Response(JSON.stringify(items ? { code: 0, data: { items } } : { code: 400 }))
  })
  vi.stubGlobal('fetch', send)
  storeTokens('token', 'refresh')
  await bitgetAccounts.get()
  rows.accounts!.shift()
  rows.current = [{ credential_id: 2, status: 'revoked' }]

  const refused = [1, 2].map((id) => client.get(path`/api/bg/v1/portfolio/${id}/overview`, { auth: true }))
  await Promise.allSettled(refused)
  await vi.waitFor(() => expect([1, 2].map(String).map(obstacleOn)).toEqual(['unbound', 'ended']))
  expect(accountChoiceText({ label: '', credentialId: '2' })).toBe('ID 2 · 无法交易')
  expect(send.mock.calls.filter(([url]) => url.endsWith('/accounts'))).toHaveLength(2)
})
