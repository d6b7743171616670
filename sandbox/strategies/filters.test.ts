/*
 * Saves filter groups and applies templates through the API, and checks what is refused and what
 * is kept. group builds a valid group, and its argument overrides single fields, so each wrong
 * case differs from a good one in one point.
 */
import { expect, test } from 'vitest'
import { visitSandbox } from '../client.ts'

const path = '/api/v1/strategies/7001/filter-groups'
const group = (changed: object) => ({
  group_name: 'Night',
  group_logic: 'ALL',
  items: [{ indicator_code: 'volume_ratio', params: { min_ratio: 1.5, smoothing: 'ema' } }],
  ...changed,
})

test('a save holds all groups or none', async () => {
  const app = visitSandbox()
  await app.signIn()
  const before = (await app.get(path)).data
  // The valid group comes first in each request, so a save that stopped halfway would leave it
  // behind and show in the comparison below.
  for (const wrong of [
    { group_name: ' ' },
    { group_logic: 'SOME' },
    { items: [] },
    { items: [{ indicator_code: 'astrology' }] },
    { items: [{ indicator_code: 'volume_ratio', params: { min_ratio: 99 } }] },
    { items: [{ indicator_code: 'trade_session', params: { start_time: '9:30' } }] },
  ])
    expect((await app.put(path, { groups: [group({}), group(wrong)] })).code).toBe(422)
  expect((await app.get(path)).data).toEqual(before)

  const saved = await app.put(path, { groups: [group({ id: null })], group_relation: 'OR' })
  expect(saved.data).toMatchObject({ groups: [group({})], group_relation: 'OR' })
  expect((await app.get(path)).data).toEqual(saved.data)
})

test('what an author has switched off comes neither by hand nor by a template', async () => {
  const app = visitSandbox()
  await app.signIn()
  const { data } = await app.get<{ code: string; restricted: boolean }[]>(
    '/api/v1/strategies/7002/filter-categories',
  )
  expect(data.filter(({ restricted }) => restricted).map(({ code }) => code)).toEqual(['volume'])
  const apply = (template: number) =>
    app.post(`/api/v1/filter-templates/${template}/apply`, { strategy_id: 7002 })
  // Code 0 is success, so only the first template is refused.
  expect([(await apply(1)).code, (await apply(2)).code]).toEqual([422, 0])
  // Strategy 7001 accepts the same group above; here the restricted volume category stands against
  // it.
  const own = await app.put('/api/v1/strategies/7002/filter-groups', { groups: [group({})] })
  expect(own.code).toBe(422)
})
