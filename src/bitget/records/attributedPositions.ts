import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { cleanMarketSymbol, pairText } from '@/market/pair'
import { decimalText, sumDecimals } from '@/ui/decimal'
import { plainFigure, smallGainFigure } from './recordFigures'
import type { BgRecordItem } from './recordCard'
import { sideTag } from './recordTexts'

export interface AttributedPositions {
  /** Whether the service has said which positions there are. */
  loaded: boolean
  items: BgRecordItem[]
  /** Some name no instance: they may be this one's, or the user's own. */
  unattributed: boolean
}

/**
 * The instance's share of what its account holds. Several instances can hold one position together. One that names no
 * instance counts where it is in the instance's coin, given by `symbol`.
 */
export function attributeBgPositions(
  positions: unknown,
  instanceId: string,
  symbol = '',
): AttributedPositions {
  if (!Array.isArray(positions)) return { loaded: false, items: [], unattributed: false }
  const result: AttributedPositions = { loaded: true, items: [], unattributed: false }
  for (const [at, row] of positions.filter(isPlainObject).entries()) {
    const field = fieldsOf(row)
    const holders = field.list('contributors').map((holder) => fieldsOf(holder))
    const own = holders.filter((holder) => holder.id('instance_id') === instanceId.trim())
    const isNobodys = holders.length === 0
    if (isNobodys && symbol && cleanMarketSymbol(field.line('symbol')) !== cleanMarketSymbol(symbol)) continue
    if (!isNobodys && !own.length) continue
    result.unattributed ||= isNobodys
    // What it holds alone, the position itself tells.
    result.items.push(toItem(field, at, shareOf(own), own.length === holders.length))
  }
  return result
}

interface Share {
  quantity: string | null
  price: string | null
  pnl: string | null
}

function shareOf(own: Fields[]): Share {
  const quantity = sumDecimals(own.map((lot) => lot.value('remaining_quantity')))
  const values = own.map((lot) => {
    const price = lot.number('avg_entry_price')
    return price === null ? NaN : price * (lot.number('remaining_quantity') ?? NaN)
  })
  const price = values.reduce((sum, value) => sum + value, 0) / Number(quantity)
  return {
    quantity,
    price: decimalText(price) ?? null,
    pnl: sumDecimals(own.map((lot) => lot.value('strategy_pnl'))),
  }
}

function toItem(field: Fields, at: number, share: Share, isAlone: boolean): BgRecordItem {
  const whole = (name: string) => (isAlone ? field.value(name) : null)
  const leverage = field.line('leverage')
  const side = field.line('pos_side')
  return {
    key: `${field.line('symbol')}-${side}-${at}`,
    sides: [sideTag(side)],
    title: pairText(field.line('symbol')) || '--',
    facts: leverage ? [`${leverage}x`] : [],
    main: [
      smallGainFigure(
        'mine_index_pages_bitgetRecordUnrealizedPnl',
        share.pnl ?? whole('unrealized_pnl_usdt'),
      ),
    ],
    figures: [
      plainFigure('mine_index_pages_bitgetRecordQty', share.quantity ?? whole('quantity')),
      plainFigure('mine_index_pages_bitgetRecordOpenPrice', share.price ?? whole('avg_price')),
      plainFigure('mine_positions_pages_text9', field.value('mark_price')),
    ],
  }
}
