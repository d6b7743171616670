import { $tr } from '@/locale'
import { steadyNow } from '@/platform/steadyClock'
import { strategyDeeds } from '@/session/strategyDeeds'
import { belongsToUser, userStateVersion } from '@/session/userState'
import { formatSignedMoneyText } from '@/ui/format'

/** What open positions stand at together, in USDT: 0 without any, null if one of them is unknown. */
export const sumPnl = (positions: readonly { pnl: number | null }[]): number | null =>
  positions.reduce<number | null>((sum, { pnl }) => (sum === null || pnl === null ? null : sum + pnl), 0)

/** "Open positions: about -36 USDT"; "" if it isn't known. */
export function openPnlText(pnl: number | null): string {
  if (pnl === null) return ''
  return $tr('strategy_open_pnl', { pnl: formatSignedMoneyText(pnl, Math.abs(pnl) < 10 ? 2 : 0) })
}

/** In ms. Prices move, so an older answer says too little. */
const FRESH = 60_000

interface LastAnswer {
  readAt: number
  /** The user, and what he had done by then. */
  moment: string
  pnl: () => number | null
}

const answers = new Map<string, LastAnswer>()
belongsToUser(() => answers.clear())

const moment = () => `${userStateVersion.value} ${strategyDeeds()}`

/**
 * Remembers what a strategy's open positions stand at, for `lastOpenPnl`. Call it before asking for them, and the
 * returned function with the answer. The key names the strategy and its account.
 */
export function expectOpenPnl(key: string): (pnl: () => number | null) => void {
  const asked = moment()
  return (pnl) => void answers.set(key, { readAt: steadyNow(), moment: asked, pnl })
}

/** For a question that must not wait for a call; null if the last answer is old, or from before a change. */
export function lastOpenPnl(key: string): number | null {
  const last = answers.get(key)
  return last && last.moment === moment() && steadyNow() - last.readAt < FRESH ? last.pnl() : null
}
