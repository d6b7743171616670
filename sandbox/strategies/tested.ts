import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { figuresOf } from '../trading/figures.ts'
import { cutTrade, tradesBetween, type Plan, type Trade } from '../trading/trades.ts'
import type { LibraryStrategy, Stake } from './library.ts'
import { capitalOf } from './own.ts'
import { librarySettings, planOf, type Settings } from './settings.ts'

export const SHOWN_DAYS = 90

/** Bold strategies that follow single signals were tested with less than they start with. */
const CAREFUL: Stake = { leverage: 3, margin: 20 }

/** The backtest of a library strategy. All its figures, trades and signals are from it. */
interface Test {
  settings: Settings
  /** The initial money, in USDT. */
  cash: number
  plan: Plan
}

const tests = new Map<string, Test>()

export function testOf(strategy: LibraryStrategy): Test {
  const known = tests.get(strategy.id)
  if (known) return known
  const { id, edition, method } = strategy
  const isCareful = edition.risk === 'high' && !method.ladder
  const settings = librarySettings(strategy, isCareful ? CAREFUL : edition)
  const cash = capitalOf({ settings })
  const test = { settings, cash, plan: planOf(id, settings, id, cash) }
  tests.set(id, test)
  return test
}

/** Its trades and figures change whenever a trade closes. Updating them once a minute is enough. */
const records = new Map<string, ReturnType<typeof readRecord>>()

function readRecord(strategy: LibraryStrategy, now: number) {
  const { plan, cash } = testOf(strategy)
  const trades = tradesBetween(plan, now - SHOWN_DAYS * DAY, now).filter((trade) => trade.exitTime <= now)
  return { minute: Math.floor(now / 60), trades, figures: figuresOf(trades, cash, now) }
}

function recordOf(strategy: LibraryStrategy) {
  const now = nowSeconds()
  const known = records.get(strategy.id)
  if (known?.minute === Math.floor(now / 60)) return known
  const record = readRecord(strategy, now)
  records.set(strategy.id, record)
  return record
}

export const libraryFigures = (strategy: LibraryStrategy) => recordOf(strategy).figures
export const libraryTrades = (strategy: LibraryStrategy) => recordOf(strategy).trades

export type SignalledTrade = Trade & { open?: boolean }

/** All trades of its test, with the one that it holds now. */
export function signalledTrades(strategy: LibraryStrategy): SignalledTrade[] {
  const now = nowSeconds()
  const { plan } = testOf(strategy)
  return tradesBetween(plan, now - SHOWN_DAYS * DAY, now).map((trade) =>
    trade.exitTime > now ? { ...cutTrade(plan, trade, now), open: true } : trade,
  )
}

/** What a strategy gains compared with what it risks. */
export function qualityOf(strategy: LibraryStrategy) {
  const { monthly_return, max_drawdown } = libraryFigures(strategy)
  return monthly_return / (4 + max_drawdown)
}
