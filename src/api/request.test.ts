import { beforeEach, expect, test, vi } from 'vitest'
import { applyAppLocale } from '@/locale'
import { sendFirstCalls } from '@/platform/firstCalls'
import { commonHeaders, tokenHeaders } from '@/platform/identity'
import { serviceNow } from '@/platform/serviceTime'
import { storage } from '@/platform/storage'
import { envConfig } from './environment'
import { sendRequest } from './request'

const path = '/api/v1/auth/me'
const answers = vi.fn<(url: string) => Promise<Response>>()
let count = 0

beforeEach(async () => {
  count = 0
  answers.mockImplementation(async () => Response.json({ answer: ++count }))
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

const DAY = 86_400_000
/** How many minutes the service's clock is ahead of the phone's. */
const lead = () => Math.round((serviceNow() - Date.now()) / 60_000) || 0

/** An answer that the service writes after `before` ms by a clock that is ahead, and that arrives `after` ms later. */
const answerIn = (before: number, after: number, ahead: number, headers = {}, body = '{}') =>
  answers.mockImplementationOnce(async () => {
    vi.setSystemTime(Date.now() + before)
    const written = new Date(Date.now() + ahead).toUTCString()
    vi.setSystemTime(Date.now() + after)
    return new Response(body, { headers: { Date: written, ...headers } })
  })

test("the service's clock counts once an answer proves the phone's wrong", async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const learn = async (...answer: Parameters<typeof answerIn>) => {
    answerIn(...answer)
    await ask().catch(() => {})
    return lead()
  }
  // Slow answers and small differences prove nothing.
  expect(await learn(30_000, 3_600_000, 0)).toBe(0)
  expect(await learn(0, 100, 50_000)).toBe(0)
  // Neither does an answer that somebody has kept, or that isn't the service's.
  expect(await learn(0, 100, -DAY, { Age: '86400' })).toBe(0)
  expect(await learn(0, 100, -DAY, {}, '<html>')).toBe(0)

  expect(await learn(0, 0, -DAY)).toBe(-1440)
  expect(await learn(0, 0, 5000 - DAY)).toBe(-1440)

  answerIn(0, 0, DAY)
  sendAhead()
  await new Promise((resolve) => setTimeout(resolve))
  vi.setSystemTime(Date.now() + 5000)
  await ask()
  expect(lead()).toBe(1440)

  // The phone's clock is set back, which changes nothing for the service's.
  vi.setSystemTime(Date.now() - DAY)
  expect(lead()).toBe(2880)
  expect(await learn(0, 0, 0)).toBe(0)
  vi.useRealTimers()
})
