import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { BusinessError, NetworkError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { applyAppLocale } from '@/locale'
import { dialogs, toast } from '@/platform/dialogs'
import { noteStrategyDeed } from '@/session/strategyDeeds'
import { emptyUserState } from '@/session/userState'
import { isBusy, whileBusy } from '@/strategy/record/busyCards'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { isClosing } from '@/strategy/record/closing'
import { followStrategyChanges, type StrategyChange } from '@/strategy/record/strategyChanges'
import type { StrategyRef } from '@/strategy/record/strategyRef'
import { ownStrategy } from './ownStrategy'

vi.mock('@/api/strategy')
const weex = vi.hoisted(() => ({ lacksAccount: false, changes: 0 }))
vi.mock('@/account/weexConnection', async (original) => ({
  ...(await original<typeof import('@/account/weexConnection')>()),
  useWeexConnection: () => weex,
}))
beforeAll(() => applyAppLocale('en'))

const api = vi.mocked(strategyApi)
const card = normalizeStrategyCard({ id: 7, name: 'Mine', status: 'paused' })
const lost = () => new NetworkError('no answer')
const lose = () => Promise.reject(lost())
const gone = new BusinessError({ statusCode: 200, data: { code: 404, msg: 'There is no such strategy' } })

const detail = (more: object) => ({ code: 0, data: { id: 7, symbol: 'BTC/USDT', ...more } })
const holding = (...items: object[]) => ({ code: 0, data: { position: { items } } })
const LONG = { side: 'LONG', size: '0.05', entry_price: '80000' }

const changes: StrategyChange[] = []
effectScope().run(() => followStrategyChanges((change) => changes.push(change)))

/** The messages that the user reads on the way. Questions are answered with yes, choices with the given one. */
async function read(deed: Promise<void>, choice = 0): Promise<string[]> {
  const texts: string[] = []
  const state = { isDone: false }
  void deed.finally(() => (state.isDone = true))
  while (!state.isDone || isBusy(card)) {
    await vi.advanceTimersByTimeAsync(100)
    const [question] = dialogs.questions
    const [offer] = dialogs.choices
    texts.push(...[question?.options.content, offer?.title].flatMap((text) => text ?? []))
    question?.answer(true)
    offer?.answer(choice)
  }
  if (dialogs.toast?.text !== 'nothing') texts.push(dialogs.toast?.text ?? '')
  return texts
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  emptyUserState()
  toast('nothing')
  changes.length = 0
  api.getDetail.mockResolvedValue(detail({ user_run_status: 'paused' }))
  api.getPerformance.mockResolvedValue(holding())
  api.pause.mockResolvedValue({ code: 0 })
})

test.each([
  [{ closed: true, paused: true }, 'active', 'strategy_close_positions_success'],
  // It was already paused, so there was nothing to pause.
  [{ closed: true, paused: false }, 'paused', 'strategy_close_positions_success'],
  [{ closed: false }, 'paused', 'strategy_close_positions_none'],
])('after a close that says %j of a strategy that is %s, the user reads %s', async (data, status, text) => {
  api.closePositions.mockResolvedValue({ code: 0, data })
  api.getDetail.mockResolvedValue(detail({ user_run_status: status }))
  expect((await read(ownStrategy.close(card))).at(-1)).toBe(text)
})

test.each([
  [true, 'strategy_close_positions_still_running'],
  [false, 'strategy_close_positions_none_running'],
])('a strategy that may still run after a close, with closed: %s, can be paused', async (closed, text) => {
  api.closePositions.mockResolvedValue({ code: 0, data: { closed } })
  api.getDetail.mockRejectedValueOnce(lost()).mockResolvedValue(detail({ user_run_status: 'active' }))
  expect(await read(ownStrategy.close(card))).toContain(text)
  expect(api.pause).toHaveBeenCalledOnce()
})

test.each([
  ['is lost, and nothing is open any more', lose, holding(), 'strategy_close_positions_none'],
  [
    'is lost, and it may still be open',
    lose,
    holding(LONG),
    expect.stringContaining('No answer came to “Close All”'),
  ],
  [
    'only says yes, and nothing is open any more',
    async () => ({ code: 0, data: null }),
    holding(),
    'strategy_close_positions_none',
  ],
])('when the answer to a close %s', async (_, answer, report, text) => {
  api.closePositions.mockImplementation(answer)
  api.getPerformance.mockResolvedValue(report)
  expect((await read(ownStrategy.close(card))).at(-1)).toEqual(text)
})

test.each([
  ['is gone', gone, 'index_assistant_pages_text74'],
  [
    'is still there',
    detail({ user_run_status: 'paused' }),
    '"Mine": “Delete” was not done. Please try again.',
  ],
  ['may be there', lost(), expect.stringContaining('No answer came to “Delete”')],
])('when the answer to a deletion is lost and the strategy %s', async (_, found, text) => {
  api.remove.mockImplementation(async () => {
    api.getDetail.mockImplementation(async () => {
      if (found instanceof Error) throw found
      return found
    })
    throw lost()
  })
  expect((await read(ownStrategy.delete(card))).at(-1)).toEqual(text)
})

test('what another phone has deleted meanwhile is deleted', async () => {
  api.getDetail.mockRejectedValue(gone)
  expect((await read(ownStrategy.delete(card))).at(-1)).toBe('index_assistant_pages_text74')
  expect(api.remove).not.toHaveBeenCalled()
})

test('a strategy that another phone has started meanwhile is not deleted', async () => {
  api.getDetail.mockResolvedValue(detail({ user_run_status: 'active' }))
  expect((await read(ownStrategy.delete(card))).at(-1)).toBe('strategy_index_pages_text99')
  expect(api.remove).not.toHaveBeenCalled()
})

const grid = { engine: 'martingale', martingale_config: { execution_model: 'range_grid_v1' } }
const legs = [
  { symbol: 'BTCUSDT', side: 'LONG', remaining: '0', average_price: '0' },
  {
    symbol: 'BTCUSDT',
    side: 'SHORT',
    remaining: '100',
    average_price: '80000',
    venue_remaining: '0',
    venue_state: 'NOT_VERIFIED',
  },
]

test.each([
  ['a position', {}, holding(LONG), 'BTC/USDT Long 0.05 BTC (about 4,000 USDT)', 'Close All'],
  [
    'two, of which little is known',
    {},
    holding({}, { side: 'SHORT' }),
    'BTC/USDT\nBTC/USDT Short',
    'Close All',
  ],
  ['what nobody can say', {}, { code: 0, data: {} }, "can't tell", 'Close All'],
  ['the contracts of a range grid', grid, '0.0001', 'BTC/USDT Short 0.01 BTC (about 800 USDT)', 'Got it'],
  ['contracts of an unknown size', grid, undefined, 'BTC/USDT Short\n', 'Got it'],
])('a pause leaves %s open, and the user reads it', async (_, more, report, text, button) => {
  api.getDetail.mockResolvedValue(detail({ user_run_status: 'paused', ...more }))
  api.getPerformance.mockResolvedValue(report)
  const symbols = { BTCUSDT: { instrument: { contract_size: report } } }
  api.getRangeGrid.mockResolvedValue({ code: 0, data: { legs, profile: { symbols } } })
  await ownStrategy.pause(card)
  expect(dialogs.toast?.text).toBe('strategy_index_pages_text58')
  const notice = await vi.waitUntil(() => dialogs.questions[0])
  expect(notice.options.content?.replaceAll('\u00a0', ' ')).toContain(text)
  expect(notice.options.confirmText).toBe(
    button === 'Close All' ? 'strategy_close_positions_button' : 'strategy_open_seen',
  )
  notice.answer(false)
  expect(api.closePositions).not.toHaveBeenCalled()
})

test.each([
  ['a position has opened', holding(LONG), expect.stringContaining('BTC/USDT Long 0.05 BTC'), 0],
  ['nobody can say any more', { code: 0, data: {} }, 'index_assistant_pages_text74', 1],
])('if %s since the question about a deletion', async (_, now, told, deletions) => {
  api.getPerformance.mockResolvedValueOnce(holding()).mockResolvedValueOnce(now)
  expect((await read(ownStrategy.delete(card)))[1]).toEqual(told)
  expect(api.remove).toHaveBeenCalledTimes(deletions)
})

test.each([
  ['paused', []],
  // Another phone has started it: a close would pause it again.
  ['active', [expect.stringContaining("won't trade until you start it")]],
])('what is %s and holds something is closed before it is deleted', async (status, more) => {
  api.getDetail.mockResolvedValue(detail({ user_run_status: status }))
  api.getPerformance.mockResolvedValue(holding(LONG))
  api.closePositions.mockResolvedValue({ code: 0, data: { closed: true, paused: true } })
  expect(await read(ownStrategy.delete(card))).toEqual([
    expect.stringContaining('BTC/USDT Long 0.05 BTC'),
    ...more,
    'strategy_close_positions_success',
  ])
  expect(api.remove).not.toHaveBeenCalled()
})

/** What the user reads before a close, which he then declines. */
async function question() {
  void ownStrategy.close(card)
  const { options, answer } = await vi.waitUntil(() => dialogs.questions[0])
  answer(false)
  return options.content
}

test('a question before a close says what is open stands at, by a young answer about the same money', async () => {
  const { fetchPerformanceReport } = await import('@/strategy/performance/report')
  const mark = { mark_price: '79272', unrealized_pnl: '-36.4' }
  const reply = holding({ ...LONG, ...mark })
  api.getPerformance.mockResolvedValue(reply)
  const ask = () => fetchPerformanceReport({ id: '7', title: 'Mine' } as StrategyRef, '7d')
  const NOW = /^Open positions: about.-36.USDT\nThis closes everything/
  await ask()
  expect(await question()).toMatch(NOW)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await question()).not.toMatch(NOW)

  // Each of these has changed what there is, or whose it is.
  for (const change of [noteStrategyDeed, () => weex.changes++, emptyUserState]) {
    api.getPerformance.mockReturnValueOnce(new Promise((done) => setTimeout(done, 100, reply)))
    const late = ask()
    await ask()
    expect(await question()).toMatch(NOW)
    change()
    await vi.advanceTimersByTimeAsync(100)
    await late
    expect(await question()).not.toMatch(NOW)
  }
  api.getPerformance.mockResolvedValue(holding({ ...LONG, ...mark }, { ...LONG, symbol: 'ETH/USDT' }))
  await ask()
  expect(await question()).not.toMatch(NOW)
})

test('after a close, screens renew once nothing of before is open, and it takes no further care', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true, now: 1_900_000_000_000 })
  api.getPerformance.mockResolvedValue(holding({ ...LONG, opened_at: 1_899_999_000_000 }))
  api.closePositions.mockResolvedValue({ code: 0, data: { closed: true, paused: true } })
  await read(ownStrategy.close(card))
  changes.length = 0
  await ownStrategy.pause(card)
  expect((await read(ownStrategy.delete(card)))[0]).toBe('strategy_open_closing')
  await vi.advanceTimersByTimeAsync(5000)
  expect([isClosing('7'), changes]).toEqual([true, [{ id: '7', status: 'paused' }]])

  // The strategy was resumed elsewhere.
  api.getPerformance.mockResolvedValue(holding({ ...LONG, opened_at: 1_900_000_004_000 }))
  await vi.advanceTimersByTimeAsync(2500)
  expect([isClosing('7'), changes.slice(1)]).toEqual([false, [{ id: '7' }]])
  vi.useRealTimers()
})

test('while nobody knows what has come of a close, a pause doesn’t offer the same again', async () => {
  api.getPerformance.mockResolvedValue(holding(LONG))
  api.closePositions.mockImplementation(lose)
  const closing = whileBusy(card, () => ownStrategy.close(card), 'close')
  dialogs.questions[0]?.answer(true)
  await vi.advanceTimersByTimeAsync(2000)
  await ownStrategy.pause(card)
  await vi.advanceTimersByTimeAsync(1000)
  expect(dialogs.questions).toEqual([])
  await vi.advanceTimersByTimeAsync(19_000)
  await closing
  expect(dialogs.toast?.text).toContain('No answer came to “Close All”')
})

test('a close that the exchange hasn’t carried out after a minute is told', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  api.getPerformance.mockResolvedValue(holding(LONG))
  api.closePositions.mockResolvedValue({ code: 0, data: { closed: true, paused: true } })
  await read(ownStrategy.close(card))
  await vi.advanceTimersByTimeAsync(60_000)
  expect([isClosing('7'), dialogs.toast?.text]).toEqual([
    false,
    expect.stringMatching(/^"Mine": We can't confirm/),
  ])
  vi.useRealTimers()
})

test.each([
  ['closes', 0, 'closePositions'],
  ['deletes all the same', 1, 'remove'],
] as const)('where nobody can say what is open, the user %s', async (_, choice, deed) => {
  api.getPerformance.mockImplementation(lose)
  api.closePositions.mockResolvedValue({ code: 0, data: { closed: false } })
  const [asked] = await read(ownStrategy.delete(card), choice)
  expect(asked).toContain("can't tell")
  expect([api.closePositions, api.remove].map((call) => call.mock.calls.length)).toEqual(
    deed === 'remove' ? [0, 1] : [1, 0],
  )
})

test('without its account nobody can say what is open, nor close it; the user may delete it', async () => {
  weex.lacksAccount = true
  api.getPerformance.mockResolvedValue(holding(LONG))
  const deletion = ownStrategy.delete(card)
  const offer = await vi.waitUntil(() => dialogs.choices[0])
  expect(offer.items).toEqual(['strategy_open_delete_anyway'])
  // Whoever asks for a close all the same is promised nothing.
  expect(await question()).toContain("can't use your WEEX account now")
  weex.lacksAccount = false
  await read(deletion)
  expect(api.remove).toHaveBeenCalledOnce()
})

test('a pause that hangs can be sent again after 5 s; the first answer counts, later ones say nothing', async () => {
  const answers: { resolve: (reply: unknown) => void; reject: (error: Error) => void }[] = []
  api.pause.mockImplementation(() => new Promise((resolve, reject) => answers.push({ resolve, reject })))
  api.getDetail.mockResolvedValue(detail({ user_run_status: 'active' }))
  const tap = () => void whileBusy(card, () => ownStrategy.pause(card), 'pause')
  tap()
  tap()
  await vi.advanceTimersByTimeAsync(4900)
  tap()
  expect(answers).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(200)
  expect(isBusy(card, 'pause')).toBe(false)
  tap()
  expect([answers.length, isBusy(card, 'pause')]).toEqual([2, true])

  // A lost answer doesn't count as one, as long as another may come, not even if it shows that nothing was done.
  answers[0]!.reject(lost())
  await vi.advanceTimersByTimeAsync(6000)
  expect(changes).toEqual([])
  answers[1]!.resolve({ code: 0 })
  await vi.advanceTimersByTimeAsync(0)
  expect(dialogs.toast?.text).toBe('"Mine": Paused')
  expect(changes).toEqual([{ id: '7', status: 'paused' }])
  expect(isBusy(card)).toBe(false)

  tap()
  await vi.advanceTimersByTimeAsync(5100)
  tap()
  answers[3]!.resolve({ code: 0 })
  await vi.advanceTimersByTimeAsync(0)
  expect(isBusy(card)).toBe(false)
  toast('nothing', { duration: 60_000 })
  await vi.advanceTimersByTimeAsync(6000)
  answers[2]!.reject(new BusinessError({ statusCode: 200, data: { code: 1, msg: 'It is paused' } }))
  await vi.advanceTimersByTimeAsync(0)
  expect(dialogs.toast?.text).toBe('nothing')
  expect(changes).toHaveLength(2)
})

test('a pause that never arrived says nothing while another one is on its way', async () => {
  api.getDetail.mockImplementation(lose)
  api.pause.mockImplementationOnce(lose)
  api.pause.mockImplementationOnce(
    () => new Promise((resolve) => setTimeout(() => resolve({ code: 0 }), 4000)),
  )
  void whileBusy(card, () => ownStrategy.pause(card), 'pause')
  await vi.advanceTimersByTimeAsync(5000)
  void whileBusy(card, () => ownStrategy.pause(card), 'pause')
  api.getDetail.mockResolvedValue(detail({ user_run_status: 'active' }))
  toast('nothing', { duration: 60_000 })
  await vi.advanceTimersByTimeAsync(3900)
  expect([dialogs.toast?.text, changes]).toEqual(['nothing', []])
  await vi.advanceTimersByTimeAsync(100)
  expect(dialogs.toast?.text).toBe('strategy_index_pages_text58')
  expect(changes).toEqual([{ id: '7', status: 'paused' }])
})

const refused = () => new BusinessError({ statusCode: 200, data: { code: 1, msg: 'It holds nothing' } })

test.each([
  [
    'is done',
    async () => ({ code: 0, data: { closed: true, paused: true } }),
    'strategy_close_positions_success',
  ],
  [
    'finds nothing, because the first has closed it',
    () => Promise.reject(refused()),
    'strategy_close_positions_none',
  ],
])(
  'a closing that hangs can be sent again 5 s after its call, without a question; if that %s, only this is told',
  async (_, answer, text) => {
    let end!: (error: Error) => void
    api.closePositions.mockImplementationOnce(() => new Promise((_done, reject) => (end = reject)))
    api.getPerformance.mockResolvedValue(holding(LONG))
    const tap = () => void whileBusy(card, () => ownStrategy.close(card), 'close')
    tap()
    await vi.advanceTimersByTimeAsync(20_000)
    dialogs.questions[0]!.answer(true)
    await vi.advanceTimersByTimeAsync(4900)
    tap()
    expect([isBusy(card, 'close'), api.closePositions.mock.calls.length]).toEqual([true, 1])
    await vi.advanceTimersByTimeAsync(200)
    expect([isBusy(card), dialogs.toast?.text]).toEqual([false, 'strategy_close_hangs'])

    api.getPerformance.mockResolvedValue(holding())
    api.closePositions.mockImplementationOnce(answer)
    tap()
    await vi.advanceTimersByTimeAsync(0)
    expect([dialogs.questions, api.closePositions.mock.calls.length]).toEqual([[], 2])
    expect([isBusy(card), dialogs.toast?.text]).toEqual([false, text])
    toast('nothing', { duration: 60_000 })
    changes.length = 0
    api.getPerformance.mockResolvedValue(holding(LONG))
    end(lost())
    await vi.advanceTimersByTimeAsync(2000)
    expect([dialogs.toast?.text, changes]).toEqual(['nothing', []])
  },
)

test('while a closing hangs that is about to pause its strategy, nobody is asked whether to pause it', async () => {
  api.closePositions.mockReturnValue(new Promise(() => {}))
  api.getDetail.mockResolvedValue(detail({ user_run_status: 'active' }))
  void whileBusy(card, () => ownStrategy.close(card), 'close')
  dialogs.questions[0]!.answer(true)
  await vi.advanceTimersByTimeAsync(8000)
  expect(dialogs.questions).toEqual([])
  api.getDetail.mockResolvedValue(detail({ user_run_status: 'paused' }))
  await vi.advanceTimersByTimeAsync(1100)
  expect(dialogs.toast?.text).toBe('"Mine": No open positions')
  expect(changes.at(-1)).toEqual({ id: '7', status: 'paused' })
})

test('after a refusal, an earlier closing that gets through after all is told, too', async () => {
  let resolve!: (reply: object) => void
  api.closePositions.mockImplementationOnce(() => new Promise((done) => (resolve = done)))
  api.closePositions.mockRejectedValueOnce(refused())
  api.getPerformance.mockResolvedValue(holding(LONG))
  const tap = () => void whileBusy(card, () => ownStrategy.close(card), 'close')
  tap()
  dialogs.questions[0]!.answer(true)
  await vi.advanceTimersByTimeAsync(5100)
  tap()
  await vi.advanceTimersByTimeAsync(0)
  expect([dialogs.toast?.text, isBusy(card)]).toEqual(['It holds nothing', false])
  resolve({ code: 0, data: { closed: true, paused: true } })
  await vi.advanceTimersByTimeAsync(0)
  expect(dialogs.toast?.text).toBe('"Mine": Close submitted')
})

test.each([
  ['pause', 'is paused', 'paused', holding(), '"Mine": Paused'],
  ['pause', 'still runs', 'active', holding(), '"Mine": “Pause” was not done. Please try again.'],
  ['close', 'holds nothing any more', 'paused', holding(), '"Mine": No open positions'],
  [
    'close',
    'may still hold something',
    'active',
    holding(LONG),
    expect.stringContaining("can't confirm yet"),
  ],
] as const)(
  'after a %s of which nobody knows, the user hears once the line is back that his strategy %s',
  async (deed, _, status, report, text) => {
    api.pause.mockImplementation(lose)
    api.closePositions.mockImplementation(lose)
    api.getDetail.mockImplementation(lose)
    api.getPerformance.mockImplementation(lose)
    expect((await read(ownStrategy[deed](card))).at(-1)).toContain('may have been done or not')
    await vi.advanceTimersByTimeAsync(60_000)
    api.getDetail.mockResolvedValue(detail({ user_run_status: status }))
    api.getPerformance.mockResolvedValue(report)
    const heard = new Set()
    for (let second = 0; second < 7; second++) {
      await vi.advanceTimersByTimeAsync(1000)
      if (dialogs.toast) heard.add(dialogs.toast.text)
    }
    expect([...heard]).toEqual([text])
  },
)
