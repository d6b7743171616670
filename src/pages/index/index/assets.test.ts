/*
 * Runs useHomeAssets in an effect scope of its own, against mocked requests and a mocked page, and
 * checks which figures the card shows, whether they count as old or failed, and when it asks for
 * an account. Calling start again within a test imitates a restart: the scope is new, while
 * figures stored for the user remain until emptyUserState removes them. The state is read both
 * right after the start and after settle, which separates remembered figures from fetched ones.
 */
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { exchangeApi } from '@/api/exchange'
import { strategyApi } from '@/api/strategy'
import { expectWeexRefusal } from '@/api/weexAuthorisation'
import { fakePage } from '@/platform/__mocks__/pages'
import { staleParts } from '@/ui/shownParts'
import { useHomeAssets } from './assets'

vi.mock('@/api/exchange')
vi.mock('@/api/strategy')
vi.mock('@/platform/pages')

const exchange = vi.mocked(exchangeApi)
const getOverview = vi.mocked(strategyApi.getMyStrategyOverview)

let scope: EffectScope
beforeEach(() => {
  vi.clearAllMocks()
  emptyUserState()
  scope = effectScope()
  // The defaults describe a user with one account and three running strategies. They are set
  // before each test, so replies changed by one test don't carry over.
  exchange.getAccounts.mockResolvedValue([{ id: 1 }])
  exchange.getWeexAssets.mockResolvedValue({ data: { total_usdt: '1234.5', totalCny: 0 } })
  getOverview.mockResolvedValue({ data: { running_strategy_count: 3, todayPnl: '-0.5' } })
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

/** The card after the app has started again, with nothing left in memory. */
function start() {
  scope.stop()
  scope = effectScope()
  // What the app holds in memory has aged by now.
  vi.setSystemTime(Date.now() + 60_000)
  const assets = scope.run(useHomeAssets)!
  const state = () => ({
    total: assets.figures.value.account?.total,
    running: assets.figures.value.earnings?.running,
    needsAccount: assets.needsAccount.value,
    old: assets.old.value,
    failed: assets.failed.value,
  })
  return { ...assets, state }
}

/**
 * One turn of a real timer lets the waiting promises run. In most tests start moves only the date,
 * so this timer still fires; a test that fakes the timers has to advance them instead.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve))
const never = new Promise<never>(() => {})

test('the figures come without waiting for the accounts, and at the next start at once, as old ones', async () => {
  // The accounts never answer here, yet the total appears and no account is asked for.
  exchange.getAccounts.mockReturnValue(never)
  const first = start()
  expect(first.state()).toMatchObject({ total: undefined, old: false })
  await settle()
  expect(first.state()).toEqual({ total: 1234.5, running: 3, needsAccount: false, old: false, failed: false })

  exchange.getWeexAssets.mockResolvedValue({ data: { total_usdt: 7 } })
  const second = start()
  // Read before any reply can arrive, so 1234.5 comes from the first start and is marked old; the
  // 7 replaces it after settle.
  expect(second.state()).toMatchObject({ total: 1234.5, running: 3, old: true })
  await settle()
  expect(second.state()).toMatchObject({ total: 7, running: 3, old: false })

  emptyUserState()
  expect(start().state()).toMatchObject({ total: undefined, running: undefined })
})

// A reply without content is a failure, not a balance of zero, and a missing account list doesn't
// prove that there is no account.
test.each([
  ['empty', {}],
  ['without content', { code: 0, data: null }],
])('replies that are %s make nobody poor, nor send him to connect an account', async (_, reply) => {
  exchange.getAccounts.mockResolvedValue(reply)
  exchange.getWeexAssets.mockResolvedValue(reply)
  getOverview.mockResolvedValue(reply)
  const { state } = start()
  await settle()
  expect(state()).toEqual({
    total: undefined,
    running: undefined,
    needsAccount: false,
    old: false,
    failed: true,
  })
})

test('without an account the strategies keep their figures; the next time its worth waits for a new one', async () => {
  // Unlike a reply without content, an empty list does say that there is no account. The total
  // stays out although the request for it would give 1234.5.
  exchange.getAccounts.mockResolvedValue({ data: [] })
  const first = start()
  await settle()
  expect(first.state()).toMatchObject({ total: undefined, running: 3, needsAccount: true, failed: false })

  exchange.getWeexAssets.mockClear()
  const second = start()
  await settle()
  // The lack of an account is remembered from the first start, so the total isn't requested until
  // the list shows one.
  expect(exchange.getWeexAssets).not.toHaveBeenCalled()
  expect(second.state()).toMatchObject({ running: 3, needsAccount: true })

  exchange.getAccounts.mockResolvedValue({ data: [{ id: 1 }] })
  const third = start()
  await settle()
  // A second turn, because the request for the total has to wait for the reply with the accounts.
  await settle()
  expect(third.state()).toMatchObject({ total: 1234.5, running: 3, needsAccount: false })
})

test('what can not be renewed keeps the figures of before, and is asked for again', async () => {
  start()
  await settle()
  exchange.getWeexAssets.mockRejectedValue(new Error('no answer'))
  getOverview.mockResolvedValue({ data: { running_strategy_count: 4 } })
  const { state, retry } = start()
  await settle()
  // The parts are renewed separately: the strategies move on to 4 while the total stays at 1234.5.
  // With old figures to show, this counts as old, not as failed.
  expect(state()).toMatchObject({ total: 1234.5, running: 4, old: true, failed: false })

  exchange.getWeexAssets.mockResolvedValue({ data: { total_usdt: 8 } })
  getOverview.mockClear()
  retry()
  await settle()
  expect(state()).toMatchObject({ total: 8, old: false, failed: false })
  // Only the part that failed is requested again.
  expect(getOverview).not.toHaveBeenCalled()
})

test('while the card is in sight, its figures are renewed once a minute, without a word if that fails', async () => {
  // Timers are faked before the start, so that the renewal each minute runs on the faked clock.
  vi.useFakeTimers()
  const { state } = start()
  await vi.advanceTimersByTimeAsync(0)
  exchange.getWeexAssets.mockResolvedValue({ data: { total_usdt: 1240 } })
  await vi.advanceTimersByTimeAsync(60_000)
  const renewed = { total: 1240, running: 3, old: false, failed: false }
  expect(state()).toMatchObject(renewed)

  exchange.getWeexAssets.mockRejectedValue(new Error('no answer'))
  getOverview.mockResolvedValue({})
  await vi.advanceTimersByTimeAsync(60_000)
  // Both requests went wrong this time, one by rejecting and one by an empty reply, and still the
  // figures aren't marked old.
  expect(state()).toMatchObject(renewed)
  expect(staleParts()).toEqual([])

  fakePage.visible.value = false
  exchange.getWeexAssets.mockClear()
  await vi.advanceTimersByTimeAsync(300_000)
  expect(exchange.getWeexAssets).not.toHaveBeenCalled()
  // The fake page is shared between tests, so it has to be made visible again.
  fakePage.visible.value = true
})

test('a connection that the exchange has ended is to be made anew, not asked again', async () => {
  const noteRefusal = expectWeexRefusal()
  exchange.getWeexAssets.mockImplementation(async () => {
    // Noted before the error is thrown, so that the refusal can be told from an ordinary failure.
    // The card then asks for an account even though the list still has one.
    noteRefusal()
    throw new Error('refused')
  })
  const { state } = start()
  await settle()
  expect(state()).toMatchObject({ running: 3, needsAccount: true, failed: false })
})

test('an answer that comes after its user has left is not kept for the next one', async () => {
  let answer!: (reply: unknown) => void
  exchange.getWeexAssets.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  start()
  await settle()
  emptyUserState()
  answer({ data: { total_usdt: 99 } })
  await settle()
  // With this request left open, a total of 99 could only come from what was stored. The state is
  // read at once, so the strategies haven't arrived either.
  exchange.getWeexAssets.mockReturnValue(never)
  expect(start().state()).toMatchObject({ total: undefined, running: undefined })
})
