import { DEMO_ID, MIKA_ID } from '../accounts.ts'
import { Refusal, type Call } from '../call.ts'
import { MARTINGALE } from '../data/grids.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY, HOUR } from '../market/series.ts'
import { scenarioOf } from '../scenarios.ts'
import { pnlOf, round } from '../trading/figures.ts'
import { sampleDay } from '../trading/history.ts'
import { worldState } from '../world.ts'
import {
  closedOnly,
  deletedStrategies,
  ownStrategies,
  tradesOf,
  type OwnStrategy,
  type OwnTrade,
} from './own.ts'
import { isoTime } from './rows.ts'

/** A user's connection to a futures account at WEEX. */
export interface ExchangeAccount {
  id: string
  userId: string
  uid: string
  name: string
  deposit: number
  createdAt: number
}

export const exchangeAccounts = worldState(() => {
  const createdAt = sampleDay(0)
  const demo = {
    id: '501',
    userId: DEMO_ID,
    uid: '8273645102',
    name: 'demo@torvane.app',
    deposit: 11_600,
    createdAt,
  }
  const mika = {
    ...demo,
    id: '502',
    userId: MIKA_ID,
    uid: '8273645188',
    name: 'mika@torvane.app',
    deposit: 3_200,
  }
  return new Map<string, ExchangeAccount>([demo, mika].map((account) => [account.userId, account]))
})

export function connectedAccount(call: Call): ExchangeAccount | undefined {
  return scenarioOf(call.world).exchange === 'missing'
    ? undefined
    : exchangeAccounts(call.world).get(call.user.id)
}

/** The account, if it can be read and traded on now. */
export function liveAccount(call: Call): ExchangeAccount {
  const account = connectedAccount(call)
  if (!account)
    throw new Refusal(['请先连接交易所账户', 'Connect an exchange account first'], { code: 10010 })
  if (scenarioOf(call.world).exchange === 'expired') {
    // This code is the exchange's own. The app tells it from an expired login by its place in the reply.
    throw new Refusal(
      ['交易所授权已过期，请重新连接', 'The exchange authorisation has expired. Please connect again.'],
      {
        extra: { detail: { weex_code: '20005' } },
      },
    )
  }
  return account
}

/** Days of the service begin at midnight in Shanghai. */
export const dayStart = (time: number) => Math.floor((time + 8 * HOUR) / DAY) * DAY - 8 * HOUR
export const dayName = (time: number) => isoTime(time + 8 * HOUR).slice(0, 10)

/** The start of each of the last days, up to today. */
export const lastDays = (count: number) =>
  Array.from({ length: count }, (_, i) => dayStart(nowSeconds()) - (count - 1 - i) * DAY)

/** Date and time in Shanghai. */
export const wallTime = (time: number) =>
  isoTime(time + 8 * HOUR)
    .slice(0, 19)
    .replace('T', ' ')

/** What a strategy has earned since then, to the cent. All sums are made of these, so that they agree. */
export const earnedBy = (strategy: OwnStrategy, since = 0) =>
  round(pnlOf(closedOnly(tradesOf(strategy)).filter((trade) => trade.exitTime >= since)))

/** All strategies that have ever traded on the user's account. */
export const everyStrategy = ({ world, user }: Call): OwnStrategy[] => [
  ...ownStrategies(world, user.id),
  ...deletedStrategies(world, user.id),
]

export const allTrades = (call: Call): OwnTrade[] =>
  everyStrategy(call).flatMap((strategy) => tradesOf(strategy))

/** What the account was worth, without the positions that were open. */
export const worthAt = (call: Call, { deposit }: ExchangeAccount, time: number) =>
  deposit + pnlOf(allTrades(call).filter((trade) => trade.exitTime <= time))

/** A martingale stops at a share of what the account was worth when the position began. */
export function stopOf(call: Call, strategy: OwnStrategy, trade?: OwnTrade) {
  const account = connectedAccount(call)
  const equity = account ? round(worthAt(call, account, trade?.entryTime ?? nowSeconds())) : 0
  const { stop_loss_pct } = (strategy.settings.martingale_config ?? MARTINGALE) as typeof MARTINGALE
  const budget = round((equity * stop_loss_pct) / 100)
  return {
    equity_snapshot: equity,
    stop_loss_budget_usdt: budget,
    stop_loss_price: trade?.stop ?? null,
  }
}

export function balanceOf(call: Call, account: ExchangeAccount) {
  const { balance } = scenarioOf(call.world)
  const trades = allTrades(call)
  const open = trades.filter((trade) => trade.open)
  const margin = open.reduce((sum, trade) => sum + trade.margin, 0)
  const total = balance === 'none' ? 0 : account.deposit + pnlOf(trades)
  return {
    total: round(total),
    margin: round(margin),
    unrealized: round(pnlOf(open)),
    available: balance === 'full' ? round(Math.max(0, total - margin)) : 0,
  }
}
