/*
 * Exercises the public side of strategies through the API: categories, rankings, invitation codes
 * and recommendations. Each test opens its own sandbox, and those that act as a user sign in
 * first. They mostly compare one endpoint's answer with another's, so they hold without fixed
 * figures.
 */
import { expect, test } from 'vitest'
import { visitSandbox } from '../client.ts'
import { QUESTIONS } from '../data/survey.ts'
import { SAMPLE_CODE } from './marketplace.ts'

type Row = Record<string, unknown> & { id: string; metrics: Record<string, number> }

const S = '/api/v1/strategies'

test('each category holds what its parts hold, and together they hold the whole square', async () => {
  const app = visitSandbox()
  const idsIn = async (code: string) => {
    const { data } = await app.get(`${S}/library?tab=square&size=200&category=${code}`)
    return (data.items as Row[]).map((row) => row.id)
  }
  const { data } = await app.get(`${S}/categories`)
  const rows = data as unknown as { id: string; code: string; parent_id: string | null }[]
  const all: string[] = []
  for (const primary of rows.filter((row) => !row.parent_id)) {
    const parts = await Promise.all(
      rows.filter((row) => row.parent_id === primary.id).map((row) => idsIn(row.code)),
    )
    // Without this, a category whose parts are all empty would pass the comparison below.
    expect(Math.min(...parts.map((part) => part.length))).toBeGreaterThan(0)
    // Sorting ignores the order of rows but keeps duplicates, so a strategy listed under two parts
    // of one category fails here.
    expect(parts.flat().sort()).toEqual((await idsIn(primary.code)).sort())
    all.push(...parts.flat())
  }
  expect(all.sort()).toEqual((await idsIn('all')).sort())
})

test('a ranking, the library, the detail and the equity curve tell the same figures', async () => {
  const app = visitSandbox()
  const ranked = (await app.get(`${S}/rankings?tab=return_7d&size=6`)).data.items as Record<string, number>[]
  const returns = ranked.map((row) => row.return_7d)
  // The copy matters because sort works in place and would otherwise reorder the list it is
  // compared with.
  expect(returns).toEqual([...returns].sort((a, b) => b - a))

  const { strategy_id: id, name, return_7d } = ranked[0]
  const listed = (await app.get(`${S}/library?tab=square&keyword=${encodeURIComponent(name)}`)).data
    .items as Row[]
  const detail = (await app.get(`${S}/${id}`)).data as Row
  expect(listed.map((row) => row.id)).toEqual([String(id)])
  expect(detail.metrics).toEqual(listed[0].metrics)
  expect(detail.metrics.return_7d).toBe(return_7d)

  const { points, init_cash } = (await app.get(`${S}/${id}/equity-curve`)).data
  const end = (points as { equity: number }[]).at(-1)!.equity
  // A start of 10,000 and an end of 10,850 make 8.5 %, which must match the stated return to
  // within 0.05.
  expect((end / Number(init_cash) - 1) * 100).toBeCloseTo(detail.metrics.total_return, 1)
})

test('a shared strategy that takes a code starts only with the right one, typed as it is', async () => {
  const app = visitSandbox()
  await app.signIn()
  const shared = (await app.get('/api/v1/strategy-marketplace/')).data.items as Row[]
  const { id } = shared.find((row) => row.marketplace_access === 'public_invite')!
  const start = async () => (await app.put(`${S}/${id}`, { accept_user_share_risk: true })).code
  const redeem = async (code: string) =>
    (await app.post(`/api/v1/strategy-marketplace/${id}/redeem`, { code })).code

  expect(await start()).toBe(400)
  expect(await redeem('WRONG123')).toBe(400)
  // Proves that case matters, and the start after it proves that failed attempts unlock nothing.
  expect(await redeem(SAMPLE_CODE.toUpperCase())).toBe(400)
  expect(await start()).toBe(400)
  expect(await redeem(SAMPLE_CODE)).toBe(0)
  expect(await start()).toBe(0)
})

test('who was assessed as careful is offered steady strategies first', async () => {
  const app = visitSandbox()
  await app.signIn()
  // Single choices are numbered from 1. With boldFirst the last option is the careful one, so four
  // options give 4; otherwise it is the first.
  const mostCareful = QUESTIONS.map(({ type, options, boldFirst }) =>
    type === 'single' ? (boldFirst ? options!.length : 1) : type === 'number' ? 500 : [1],
  )
  await app.post('/api/v1/survey/reset')
  const answers = Object.fromEntries(mostCareful.map((answer, i) => [i + 1, answer]))
  expect((await app.post('/api/v1/survey/submit', { answers })).data.risk_level).toBe('low')

  const { data: library } = await app.get(`${S}/library?tab=recommended&size=10`)
  const { data: picks } = await app.post('/api/v1/ai/recommend')
  const { data: greeting } = await app.get(`${S}/popups`)
  const greeted = (greeting.items as Row[]).flatMap(({ cta_strategy_id: id }) => (id ? [String(id)] : []))
  const shown = await Promise.all(greeted.map(async (id) => (await app.get(`${S}/${id}`)).data as Row))
  const offers = [...(library.items as Row[]), ...(picks.strategies as Row[]), ...shown]
  // The library is asked for 10 at most, so passing 12 takes offers from the other sources too and
  // the risk check can't pass on an empty list.
  expect(offers.length).toBeGreaterThan(12)
  expect(offers.map((row) => row.risk_level_override)).toEqual(offers.map(() => 'low'))
})
