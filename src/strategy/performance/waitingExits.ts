import { formatPrice } from '@/account/records/figures'
import { $tr } from '@/locale'
import { splitMarketPair } from '@/market/pair'
import type { Side } from '@/strategy/trades/side'
import { formatTrimmedNumber, wrapped } from '@/ui/format'

interface Held {
  pair: string
  side: Side | null
  /** In coins. */
  size: number | null
}

/** An order that waits at the exchange, to close a position or a part of it. */
export interface WaitingExit extends Held {
  kind: 'stopLoss' | 'takeProfit'
  price: number
}

/** An account that has one position for both sides doesn't name the side. */
export const isAlike = (one: Held, other: Held) =>
  one.pair === other.pair && (!one.side || !other.side || one.side === other.side)

/** Of all together; infinite if one isn't known. */
export const sizeOf = (held: readonly Held[]) => held.reduce((sum, { size }) => sum + (size ?? Infinity), 0)

/** The strategy's books and the exchange round sizes differently. */
const ALMOST_ALL = 0.95

/** "Stop-loss 79,088 · Take-profit 82,000": what waits for these positions, all in one coin and direction. */
export function exitsText(positions: readonly Held[], exits: readonly WaitingExit[]): string {
  const own = exits.filter((exit) => positions.some((position) => isAlike(position, exit)))
  const textOf = (kind: WaitingExit['kind']) =>
    [...new Set(own.filter((exit) => exit.kind === kind).map(({ price }) => price))].map((price) => {
      const size = sizeOf(own.filter((exit) => exit.kind === kind && exit.price === price))
      const text = $tr(kind === 'stopLoss' ? 'strategy_open_stop_loss' : 'strategy_open_take_profit', {
        price: formatPrice(price),
      })
      if (size >= sizeOf(positions) * ALMOST_ALL || size === Infinity) return text
      const part = `${formatTrimmedNumber(size, 8)} ${splitMarketPair(positions[0]!.pair).base}`
      return $tr('strategy_open_exit_part', { exit: text, part })
    })
  return wrapped([...textOf('stopLoss'), ...textOf('takeProfit')].join(' · '))
}

/** Positions in one coin and direction go together: an exit doesn't say which of them it closes. */
export function alikeOnes<Position extends Held>(positions: readonly Position[]): Position[][] {
  const groups: Position[][] = []
  for (const position of positions) {
    const group = groups.find(([first]) => isAlike(first!, position))
    if (group) group.push(position)
    else groups.push([position])
  }
  return groups
}

/** What closes the open positions of a strategy that is paused; "" if nothing is known. */
export function exitsInForce(positions: readonly Held[], exits: readonly WaitingExit[]): string {
  const groups = alikeOnes(positions)
  const texts = groups.flatMap((group) => {
    const text = exitsText(group, exits)
    return text ? [groups.length > 1 ? `${group[0]!.pair} ${text}` : text] : []
  })
  return texts.length ? $tr('strategy_exits_in_force', { exits: texts.join('\n') }) : ''
}
