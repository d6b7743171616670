import { beforeEach, expect, test, vi } from 'vitest'
import { applyAppLocale } from '@/locale'
import { sendFirstCalls } from '@/platform/firstCalls'
import { commonHeaders, tokenHeaders } from '@/platform/identity'
import { storage } from '@/platform/storage'
import { envConfig } from './environment'
import { sendRequest } from './request'

const path = '/api/v1/auth/me'
const answers = vi.fn<(url: string) => Promise<{ status: number; text: () => Promise<string> }>>()
let count = 0

beforeEach(async () => {
  count = 0
  answers.mockImplementation(async () => {
    const body = JSON.stringify({ answer: ++count })
    return { status: 200, text: async () => body }
  })
  vi.stubGlobal('fetch', answers)
  storage.set('tq_device_id', 'this-phone')
  await applyAppLocale('zh-Hans')
})

/** As the page does before the app's script has arrived. */
const sendAhead = () =>
  sendFirstCalls([envConfig.baseURL + path], {
    ...tokenHeaders('ann'),
    ...commonHeaders('zh-Hans', 'this-phone'),
  })

const ask = async (token = 'ann') => (await sendRequest({ method: 'GET', path }, token)).data

test('an answer that came ahead serves the first call that asks the same, and no other', async () => {
  sendAhead()
  expect([await ask(), await ask()]).toEqual([{ answer: 1 }, { answer: 2 }])
})

test.each<[string, () => unknown, token?: string]>([
  ['another user', () => {}, 'bob'],
  ['a visitor', () => {}, ''],
  ['another language', () => applyAppLocale('en')],
  ['another device id', () => storage.set('tq_device_id', 'other')],
  ['a call after a change', () => sendRequest({ method: 'POST', path: '/api/v1/x', body: {} }, 'ann')],
  ['a call some time later', () => vi.setSystemTime(Date.now() + 11_000)],
])('it serves no call of %s', async (_, change, token) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  sendAhead()
  await change()
  expect(await ask(token)).toEqual({ answer: count })
  expect(count).toBeGreaterThan(1)
  vi.useRealTimers()
})

test('a call that met no network is made again', async () => {
  answers.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  sendAhead()
  expect(await ask()).toEqual({ answer: 1 })
})
