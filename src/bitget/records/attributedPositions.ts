import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { cleanMarketSymbol, pairText } from '@/market/pair'
import type { HeldPosition } from '@/strategy/own/openPositions'
import { readSide } from '@/strategy/trades/side'
import { decimalOf, decimalText, sumDecimals } from '@/ui/decimal'
import { plainFigure, smallGainFigure } from './recordFigures'
import type { BgRecordItem } from './recordCard'
import { sideTag, wordsOf } from './recordTexts'

/** What an instance holds of a position, and what that stands at, in USDT. */
interface OwnPosition extends HeldPosition {
  pnl: number | null
}

export interface AttributedPositions {
  /** Whether the service has said which positions there are. */
  loaded: boolean
  items: BgRecordItem[]
  /** Those that certainly belong to the instance. */
  own: OwnPosition[]
  /** Some positions name no instance: they may belong to this one, or to the user. */
  unattributed: boolean
}

/**
 * The instance's share of its account's positions. Several instances can share a position. One that names no instance
 * counts if it is in the instance's coin, `symbol`.
 */
export function attributeBgPositions(
  positions: unknown,
  instanceId: string,
  symbol = '',
): AttributedPositions {
  if (!Array.isArray(positions)) return { loaded: false, items: [], own: [], unattributed: false }
  const result: AttributedPositions = { loaded: true, items: [], own: [], unattributed: false }
  for (const [at, row] of positions.filter(isPlainObject).entries()) {
    const field = fieldsOf(row)
    const holders = field.list('contributors').map((holder) => fieldsOf(holder))
    const own = holders.filter((holder) => holder.id('instance_id') === instanceId.trim())
    const isNobodys = holders.length === 0
    if (isNobodys && symbol && cleanMarketSymbol(field.line('symbol')) !== cleanMarketSymbol(symbol)) continue
    if (!isNobodys && !own.length) continue
    result.unattributed ||= isNobodys
    const share = shareOf(field, own, own.length === holders.length)
    const held = readHeldPosition(row)
    if (!isNobodys)
      result.own.push({
        ...held,
        size: fieldsOf(share).number('quantity'),
        entryPrice: fieldsOf(share).number('price'),
        pnl: fieldsOf(share).number('pnl'),
      })
    result.items.push(toItem(field, at, held.side ?? field.line('pos_side'), share))
  }
  return result
}

/** An account's position, whoever holds it. Where it has one for both sides, a short one may have a minus. */
export function readHeldPosition(row: unknown): HeldPosition {
  const field = fieldsOf(row)
  const quantity = field.number('quantity')
  return {
    pair: pairText(field.line('symbol')),
    side: readSide(field.line('pos_side')) ?? (quantity && quantity < 0 ? 'short' : null),
    size: quantity && Math.abs(quantity),
    entryPrice: field.number('avg_price'),
  }
}

interface Share {
  quantity: unknown
  price: unknown
  pnl: unknown
}

/** If the instance has a position to itself, the position's own figures apply. */
function shareOf(position: Fields, own: Fields[], isAlone: boolean): Share {
  const whole = (name: string) => (isAlone ? position.value(name) : null)
  const quantity = sumDecimals(own.map((lot) => lot.value('remaining_quantity')))
  const values = own.map((lot) => {
    const price = lot.number('avg_entry_price')
    return price === null ? NaN : price * (lot.number('remaining_quantity') ?? NaN)
  })
  const price = values.reduce((sum, value) => sum + value, 0) / Number(quantity)
  const pnl = sumDecimals(own.map((lot) => lot.value('strategy_pnl'))) ?? whole('unrealized_pnl_usdt')
  return {
    quantity: quantity ?? decimalOf(whole('quantity'))?.abs().toFixed() ?? null,
    price: decimalText(price) ?? whole('avg_price'),
    // The exchange writes 0 for a price that it doesn't know, and for the gain from that.
    pnl: !position.number('mark_price') && !Number(pnl) ? null : pnl,
  }
}

function toItem(field: Fields, at: number, side: string, { quantity, price, pnl }: Share): BgRecordItem {
  const leverage = field.line('leverage')
  const mark = field.number('mark_price') ? field.value('mark_price') : null
  return {
    key: `${field.line('symbol')}-${side}-${at}`,
    sides: [sideTag(side)],
    title: pairText(field.line('symbol')) || '--',
    // The account shows where the instance trades on another one by now.
    facts: wordsOf(leverage && `${leverage}x`, field.line('account_name')),
    main: [smallGainFigure('mine_index_pages_bitgetRecordUnrealizedPnl', pnl)],
    figures: [
      plainFigure('mine_index_pages_bitgetRecordQty', quantity),
      plainFigure('mine_index_pages_bitgetRecordOpenPrice', price),
      plainFigure('mine_positions_pages_text9', mark),
    ],
  }
}
