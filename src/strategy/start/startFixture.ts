/*
 * Before each test, puts the user's state and a fake service back to a start that succeeds, then
 * mounts a small page that provides the start actions and popups. The helpers play the user on
 * that page. Answers are keyed by the same strings that the tests look for in `service.calls`, so
 * one constant both replaces an answer and finds its calls. A tap that reaches the confirmation
 * settles only once that is answered or closed, so a test awaits it after `agree`, not before.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, vi } from 'vitest'
import { defineComponent } from 'vue'
import { quickly } from '@/api/quickly'
import { storeTokens } from '@/api/session'
import { dialogs, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { replaceUserInfo } from '@/session/userInfo'
import { emptyUserState } from '@/session/userState'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { service } from './fakeService'
import { useStartPopups, type StartPopups } from './startPopups'
import { provideStrategyActions, type StrategyActions } from './useStrategyActions'

// For tests of starts from a card: the calls that they make, and a page with the popups on the way.

export const CAMPAIGN = 'GET campaigns/current'
export const ACCOUNTS = 'GET exchange/accounts'
export const SURVEY = 'GET survey/status'
export const BALANCE = 'GET exchange/weex/usdt-balance'
export const DETAIL = 'GET strategies/15'
export const STATUS = 'GET strategies/15/status'
export const PAIRS = 'GET strategies/open-symbol-options'
export const SAVE = 'PUT strategies/15'
export const START = 'POST strategies/15/start'
export const MINE = 'GET strategies/'
export const REDEEM = 'POST strategy-marketplace/15/redeem'

/**
 * With the 200 USDT of the default balance, 25 percent comes to an order of 50. The leverage of 20
 * differs from the tested 3 so that tests can tell them apart.
 */
export const row = {
  id: 15,
  name: 'Night trend',
  engine: 'pine',
  symbol: 'ETH/USDT',
  timeframe: '1h',
  leverage: 20,
  backtest_config: { leverage: 3 },
  order_input_mode: 'quantity',
  order_quantity_unit: 'quote',
  order_quantity_percent: 25,
  take_profit_pct: 0,
  run_days: '[2,4]',
  risk_level_override: 'low',
  labels: [{ id: '4', name: 'Steady' }],
}

let page: ReturnType<typeof mount>
/**
 * Assigned anew before each test, so read these inside a test; a copy taken at import time would
 * be undefined.
 */
export let actions: StrategyActions
export let popups: StartPopups

beforeEach(() => {
  vi.clearAllMocks()
  emptyUserState()
  storage.remove('strategy.risk.confirmed.v1')
  storeTokens('token', 'refresh')
  replaceUserInfo({ id: 7, strategy_guide_completed: true })
  // A known text, so that a test can tell that no other message has come since.
  toast('nothing')
  // A question left open by an earlier test would be the first that `answerQuestions` finds.
  for (const question of dialogs.questions) question.answer(false)
  service.calls = []
  service.bodies = []
  service.answers = {
    [ACCOUNTS]: [{ id: 1, exchange: 'WEEX', is_active: true }],
    [SURVEY]: { can_start_strategy: true },
    [BALANCE]: { available: '200', total_usdt: '200' },
    [DETAIL]: row,
    [STATUS]: { user_run_status: null },
    [SAVE]: { id: 812, forked_from_id: 15, follow_summary: { win_rate_7d: 61.2 } },
    [START]: { id: 15 },
    [MINE]: [],
    [REDEEM]: {},
  }
  // A component can't inject what it provides itself, so the popups are picked up one level below.
  const Below = defineComponent(() => {
    popups = useStartPopups()
    return () => null
  })
  page = mount(
    defineComponent({
      components: { Below },
      setup: () => void (actions = provideStrategyActions()),
      template: '<Below />',
    }),
  )
})
// Disposing the page's scope also closes a confirmation that is still open, which ends its wait
// without a choice.
afterEach(() => page.unmount())

/** A tap on "Use now". */
export const tap = (strategy: object = row) => actions.startStrategy(normalizeStrategyCard(strategy))
/** A tap on "Start", on the strategy's own page. */
export const tapOnPage = () => actions.startFromDetail(normalizeStrategyCard(row))

/**
 * Resolves to the plan itself, since that is the last value of the condition.
 */
export const confirmation = () =>
  vi.waitUntil(() => popups.confirmation.open && popups.confirmation.plan, { timeout: 3000 })

/** Taps the button of the confirmation, which stays open until something runs. Returns whether it does. */
export async function agree(): Promise<boolean> {
  await confirmation()
  await quickly(async () => {
    popups.confirmation.choose('start')
    // Acting ends in two ways: the confirmation closes, or it asks again after a refusal.
    while (popups.confirmation.isActing) await new Promise((resolve) => setTimeout(resolve, 10))
  })
  return !popups.confirmation.open
}

/** Answers each question as given. Returns their titles. */
export async function answerQuestions(...answers: boolean[]): Promise<string[]> {
  const titles = []
  for (const answer of answers) {
    // Waits for questions that are yet to come, and takes them in the order in which they appear.
    const question = await vi.waitUntil(() => dialogs.questions[0])
    titles.push(String(question.options.title))
    question.answer(answer)
  }
  return titles
}

export const saves = () => service.calls.filter((call) => call === SAVE).length
