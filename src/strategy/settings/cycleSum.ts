import { fieldsOf, readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import { higherLeverageNote } from '@/strategy/card/cardFigures'
import { sumDecimals } from '@/ui/decimal'
import { formatNumber, formatTrimmedNumber, trimZeros, withUnit } from '@/ui/format'
import { sumText } from './orderSum'

/** The entries of a martingale. */
export interface Cycle {
  costs: readonly unknown[]
  /** They are shares of the account, not amounts in USDT. */
  isShare: boolean
  /** The most that they may cost together, in USDT. */
  cap?: unknown
}

/** From the service's settings for a martingale, at either exchange. */
export function readCycle(martingale: object): Cycle {
  const config = fieldsOf(martingale)
  const generated = fieldsOf(config.record('batch_generation')).value('costs')
  return {
    // Older strategies have them in another place.
    costs: Array.isArray(generated) ? generated : config.list('batch_values'),
    isShare: fieldsOf(config.record('funding')).text('mode').toLowerCase().includes('account_percentage'),
    cap: config.value('max_total_cost_usdt'),
  }
}

/** What all entries put in at most, with the account worth `equity`. Anything unknown is null. */
export function cycleCost({ costs, isShare, cap }: Cycle, equity: number | null) {
  const total = readNumber(sumDecimals(costs)) ?? null
  const wanted = isShare ? total && equity && (total * equity) / 100 : total
  const most = readNumber(cap) ?? Infinity
  const isCapped = wanted !== null && wanted > most
  return { total, wanted, usdt: isCapped ? most : wanted, isCapped }
}

/** The same as a text: "3.7% ≈ 370.00 USDT · 5x". */
export function cycleSum(cycle: Cycle, leverage: string, equity: number | null): string {
  const { total, usdt, isCapped } = cycleCost(cycle, equity)
  const share = cycle.isShare && !isCapped ? withUnit(formatTrimmedNumber(total), '%') : ''
  return sumText(usdt, leverage, share)
}

/** The same as far as the settings alone say it: "395 USDT", or "3.7%" of an account. */
export const cycleTotal = (cycle: Cycle): string =>
  cycle.isShare ? withUnit(formatTrimmedNumber(cycleCost(cycle, null).total), '%') : cycleSum(cycle, '', null)

const money = (amount: unknown) => trimZeros(formatNumber(amount))

interface Leverage {
  /** Such as "20". */
  leverage: string
  /** The one behind its results, such as 3x. */
  tested: string
}

/** What a martingale of WEEX puts in, as `StartSum` takes it. Beyond its cap, it opens no position. */
export function startSum(cycle: Cycle, equity: number | null, { leverage, tested }: Leverage) {
  const { usdt, wanted, isCapped } = cycleCost(cycle, equity)
  return {
    label: 'strategy_martingale_all_in',
    sum: cycleSum(cycle, leverage, equity),
    usdt: cycle.isShare || isCapped ? null : usdt,
    note: isCapped
      ? $tr('strategy_martingale_over_cap', { sum: money(wanted), cap: money(usdt) })
      : higherLeverageNote(leverage, tested),
  }
}
