/*
 * Builds what the head of a record card shows from a position or an order. Both exports start from
 * the same base, whose facts stay empty if the leverage is null or 0, and add direction and tone.
 */
import { $tr } from '@/locale'
import { formatOrderDirection, orderDirectionTone, sideLabel } from './codeTexts'
import { formatLeverage } from './figures'
import type { Order } from './orders'
import type { Position } from './positions'

/** The head of the card for a position or an order, and who has traded it. For `RecordCard`. */

const headOf = ({ contract, strategy, leverage }: Pick<Position, 'contract' | 'strategy' | 'leverage'>) => ({
  name: contract.name,
  trader: strategy,
  facts: leverage ? [formatLeverage(leverage)] : [],
})

/**
 * Without a side there is no tone, even for a one-way position.
 */
export const positionHead = (position: Position) => ({
  ...headOf(position),
  direction: position.side
    ? sideLabel(position.side)
    : position.isOneWay
      ? $tr('mine_index_pages_bitgetOneWay')
      : '',
  tone: position.side ? (position.side === 'short' ? ('down' as const) : ('up' as const)) : undefined,
})

export const orderHead = (order: Order) => ({
  ...headOf(order),
  direction: formatOrderDirection(order),
  tone: orderDirectionTone(order.direction),
})
