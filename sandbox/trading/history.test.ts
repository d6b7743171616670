/*
 * Signs in to the sandbox on two dates and checks the starting state a new user sees. The dates
 * fall into different twelve-week seasons of sampleDay, so the samples must fit in both.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { visitSandbox } from '../client.ts'

type Rows = Record<string, unknown>[]

afterEach(() => void vi.useRealTimers())

test.each(['2027-02-07', '2027-04-20'])(
  'on %s, new users find a strategy to start with, and most tasks still to do',
  async (day) => {
    // Fakes only Date, so timers that the requests may wait for still run, while nowSeconds
    // follows the chosen day.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T12:00:00Z`) })
    const app = visitSandbox()
    await app.signIn()

    const { data: weex } = await app.get('/api/v1/strategies/library?tab=recommended')
    const cards = weex.items as Rows
    // The app shows what the AI has picked first.
    for (const card of [cards[0], cards.find((it) => it.ai_recommended)])
      expect(card).toMatchObject({
        user_run_status: null,
        risk_level_override: expect.not.stringMatching('high'),
      })
    const { data: bitget } = await app.get('/api/bg/v1/strategies')
    expect((bitget.items as Rows)[0]).toMatchObject({ user_run_status: null })
    expect((await app.get('/api/v1/growth/tasks')).data).toMatchObject({ completed_count: 2 })
  },
)
