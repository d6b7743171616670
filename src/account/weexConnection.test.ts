import { beforeEach, expect, test, vi } from 'vitest'
import { client } from '@/api/client'
import { storeTokens } from '@/api/session'
import { dialogs, toast } from '@/platform/dialogs'
import { emptyUserState } from '@/session/userState'
import { forgetWeexBalance } from './weexBalance'
import { getExchangeStatus, useWeexConnection } from './weexConnection'

const weex = useWeexConnection()

/** The service's answers, by the end of the address. A promise is a reply that is still on its way. */
const replies: Record<string, unknown> = {
  accounts: [],
  'usdt-balance': { available: 5 },
  assets: {},
}
const send = vi.fn<(url: string) => Promise<Response>>(async (url) => {
  const name = Object.keys(replies).find((end) => new URL(url, 'http://app').pathname.endsWith(end))
  const data = await replies[name ?? '']
  if (data === 'lost') throw new TypeError('Failed to fetch')
  if (data === 'failed') return new Response('{}', { status: 500 })
  const refusal = { refused: { code: 1, weex_code: 20005 }, unlinked: { code: 10010 } }[String(data)]
  return new Response(JSON.stringify(refusal ?? { code: 0, data }))
})
const callsOf = (name: string) => send.mock.calls.filter(([url]) => url.includes(name)).length

beforeEach(() => {
  emptyUserState()
  storeTokens('token', 'refresh')
  toast('')
  Object.assign(replies, { accounts: [{ id: 1 }], 'usdt-balance': { available: 5 }, assets: {} })
  vi.stubGlobal('fetch', send)
  send.mockClear()
})

test('a burst of taps asks once in eight seconds, and a new user anew', async () => {
  vi.useFakeTimers()
  expect(await Promise.all([getExchangeStatus(), getExchangeStatus()])).toEqual(['connected', 'connected'])
  await vi.advanceTimersByTimeAsync(7999)
  await getExchangeStatus()
  expect([callsOf('accounts'), callsOf('balance')]).toEqual([1, 1])
  await vi.advanceTimersByTimeAsync(1)
  await getExchangeStatus()
  expect(callsOf('accounts')).toBe(2)
  emptyUserState()
  expect(weex.status).toBe('unknown')
  await getExchangeStatus()
  expect(callsOf('accounts')).toBe(3)
  vi.useRealTimers()
})

test.each([
  [[], 'missing'],
  [[{ id: 1, exchange: ' WEEX ' }], 'connected'],
  [[{ id: 1, is_active: false }], 'expired'],
  [[{ id: 1, auth_status: 'revoked' }], 'expired'],
  [[{ accountId: 1, isActive: '否' }, { id: 2 }], 'connected'],
  [[{ id: 1, exchange_name: 'Bitget', is_active: true }], 'missing'],
  [[{ exchange: 'weex', is_active: true }], 'missing'],
])('the accounts %j make the connection %s', async (accounts, status) => {
  replies.accounts = accounts
  expect(await getExchangeStatus()).toBe(status)
})

test('an answer that says nothing is no missing account, and the user is told', async () => {
  replies.accounts = null
  expect(await getExchangeStatus()).toBe('unknown')
  expect(weex.status).toBe('unknown')
  expect(dialogs.toast?.text).toBe('请求失败，请稍后重试')
})

test('once WEEX has refused any call, the first account is inactive, until WEEX accepts it again', async () => {
  replies.accounts = [{ id: 1, is_active: false }, { id: 2 }]
  replies.assets = replies['usdt-balance'] = 'refused'
  await weex.load()
  expect(weex.status).toBe('connected')

  await expect(client.get('/api/v1/exchange/weex/assets', { auth: true })).rejects.toMatchObject({
    statusCode: 200,
  })
  await weex.load({ force: true })
  expect(weex.accounts?.map(({ id, isActive }) => [id, isActive])).toEqual([
    ['2', false],
    ['1', false],
  ])
  expect(await getExchangeStatus()).toBe('expired')

  // It was bound again, here or on another phone.
  replies['usdt-balance'] = { available: 5 }
  expect(await getExchangeStatus()).toBe('connected')
})

test.each([
  ['the service refuses calls that need the account', 'unlinked', 'missing'],
  ['the service breaks down over them', 'failed', 'missing'],
  ['the network is gone', 'lost', 'connected'],
])('another phone has unlinked the account, and %s', async (_, reply, status) => {
  await weex.load()
  Object.assign(replies, { accounts: [], assets: reply, 'usdt-balance': reply })
  send.mockClear()
  const assets = ['assets', 'usdt-balance'].map((name) =>
    client.get(`/api/v1/exchange/weex/${name}`, { auth: true }),
  )
  await Promise.allSettled(assets)
  await vi.waitFor(() => expect(weex.status).toBe(status))
  await client.get('/api/v1/exchange/weex/assets', { auth: true }).catch(() => {})
  expect(callsOf('accounts')).toBe(status === 'missing' ? 1 : 0)
})

test('who starts just after another phone has unlinked the account learns that it is missing', async () => {
  toast('nothing')
  expect(await getExchangeStatus()).toBe('connected')
  forgetWeexBalance()
  Object.assign(replies, { accounts: [], 'usdt-balance': 'unlinked' })
  expect(await getExchangeStatus()).toBe('missing')
  expect(dialogs.toast?.text).toBe('nothing')
})

test.each([
  ['start', 'missing'],
  ['pause', 'connected'],
])('a refused call to %s a strategy leaves the account %s', async (deed, status) => {
  await weex.load()
  Object.assign(replies, { accounts: [], [deed]: 'unlinked' })
  await client.post(`/api/v1/strategies/7/${deed}`, {}, { auth: true }).catch(() => {})
  await vi.waitFor(() => expect(weex.status).toBe(status))
})

test('what was asked before a change undoes nothing', async () => {
  let answer!: (accounts: unknown) => void
  let refuse!: (reply: unknown) => void
  replies.accounts = new Promise((resolve) => (answer = resolve))
  replies.assets = new Promise((resolve) => (refuse = resolve))
  const late = weex.load()
  const lateAssets = client.get('/api/v1/exchange/weex/assets', { auth: true }).catch(() => {})
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(2))

  weex.noteChange([])
  answer([{ id: 1 }])
  await late
  expect([weex.status, await getExchangeStatus()]).toEqual(['missing', 'missing'])

  replies.accounts = [{ id: 3 }]
  weex.noteChange()
  refuse('refused')
  await lateAssets
  expect(await getExchangeStatus()).toBe('connected')
})

test('a change in another window is followed', async () => {
  await getExchangeStatus()
  replies.accounts = []
  window.dispatchEvent(new StorageEvent('storage'))
  expect(await getExchangeStatus()).toBe('connected')
  localStorage.setItem('torvane:weex_changed', '"elsewhere"')
  window.dispatchEvent(new StorageEvent('storage'))
  expect(await getExchangeStatus()).toBe('missing')
})
