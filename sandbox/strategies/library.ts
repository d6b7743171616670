import type { Text } from '../call.ts'
import { AI_REASONS, EDITIONS, METHODS, SHARED, type Edition, type Method } from '../data/strategies.ts'
import { barLength, coins, findCoin, type Coin } from '../market/coins.ts'
import { HOUR, WEEK } from '../market/series.ts'
import { seedOf } from '../random.ts'

/** A strategy that anybody can look at and copy. */
export interface LibraryStrategy {
  id: string
  name: Text
  about: Text
  method: Method
  edition: Edition
  coin: Coin
  /** Decides when it trades, and how often it is right. */
  seed: number
  skill: number
  /** How far the price moves until it takes its profit or stops, in percent. */
  exits: { takeProfit: number; stopLoss: number }
  users: number
  createdAt: string
  /** For a strategy that a user shares: the owner, and whether it needs a code. */
  owner?: { id: string; name: Text }
  access?: string
  locked?: string[]
  closes?: 'exits' | 'nothing'
  aiReason?: Text
}

/** From 0 for the calmest. */
export const boldnessOf = (risk: Edition['risk']) => ['low', 'medium', 'high'].indexOf(risk)

export type Stake = Pick<Edition, 'leverage' | 'margin'>

/** Restless coins and long candles need more room. */
function exitsOn({ series }: Coin, timeframe: string) {
  const candle = barLength(timeframe) ?? HOUR
  const usualMove = 100 * series.restless * Math.sqrt((10 * candle) / WEEK)
  const [takeProfit, stopLoss] = [0.8, 0.5].map((share) => Number((usualMove * share).toPrecision(1)))
  return { takeProfit, stopLoss }
}

const FIRST_ID = 2001
const FIRST_SHARED_ID = 3001

function build(number: number, method: Method, edition: Edition, coinName: string): LibraryStrategy {
  const coin = findCoin(coinName) ?? coins[0]
  const id = String(number)
  const seed = seedOf(`strategy ${id}`)
  return {
    id,
    name: [`${method.name[0]} · ${edition.name[0]}`, `${method.name[1]} · ${edition.name[1]}`],
    about: method.about,
    method,
    edition,
    coin,
    seed,
    skill: edition.skill + ((seed % 9) - 4) / 100,
    exits: exitsOn(coin, method.timeframe),
    users: edition.users + (seed % 487),
    createdAt: new Date(Date.UTC(2026, seed % 9, 1 + (seed % 27), seed % 24)).toISOString(),
  }
}

export function aiReasonFor({ method, edition }: Pick<LibraryStrategy, 'method' | 'edition'>): Text {
  if (method.type === 'breakout') return AI_REASONS.breakout
  return edition.risk === 'low' ? AI_REASONS.steady : AI_REASONS.balanced
}

const official = METHODS.flatMap((method, m) =>
  EDITIONS.flatMap((edition, e) => {
    const coin = method.coins[e]
    const isPicked = edition.risk !== 'high' && (m * 2 + e) % 7 === 0
    const aiReason = isPicked ? aiReasonFor({ method, edition }) : undefined
    return coin ? { method, edition, coin, aiReason } : []
  }),
).map(({ method, edition, coin, aiReason }, i) => ({
  ...build(FIRST_ID + i, method, edition, coin),
  aiReason,
}))

const shared = SHARED.map(({ owner, name, method, edition, coin, access, locked, closes }, i) => ({
  ...build(FIRST_SHARED_ID + i, METHODS[method], EDITIONS[edition], coin),
  name,
  users: 18 + i * 13,
  owner: { id: String(20001 + i), name: owner },
  access,
  locked,
  closes,
}))

export const officialStrategies: LibraryStrategy[] = official
export const sharedStrategies: LibraryStrategy[] = shared

/** Nobody is advised to add to a losing position. Users who want that find it in the square. */
export const advisedStrategies = officialStrategies.filter((strategy) => !strategy.method.ladder)

const byId = new Map([...official, ...shared].map((strategy) => [strategy.id, strategy]))

export const findLibraryStrategy = (id: string) => byId.get(id)
