/*
 * Fetches what an account at Bitget holds or has done and turns each row into a record for the
 * cards. `fetchRecords` takes the call and the reader of a tab from TABS, unwraps the reply and
 * adds paging and freshness. Positions and orders are first given the names that the shared
 * readers expect, while protection orders and fills become a `TradeRow` right here. Freshness is
 * kept as a moment, not as an age, so that `freshnessText` can work out a growing age from a later
 * `now`.
 */
import { directionTag, marginModeLabel } from '@/account/records/codeTexts'
import { formatGain, formatPrice, formatSize, formatTradeNumber } from '@/account/records/figures'
import { readContract } from '@/account/records/contracts'
import { readOrder, type Order } from '@/account/records/orders'
import {
  readClosedPosition,
  readOpenPosition,
  readPositionSide,
  returnOn,
  type ClosedPosition,
  type OpenPosition,
  type Position,
} from '@/account/records/positions'
import { markBeforeFees } from '@/account/records/tradeResult'
import { bitgetApi } from '@/api/bitget'
import { fieldsOf, type Fields } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { formatDateTimeMs } from '@/bitget/format'
import { readHeldPosition } from '@/bitget/records/attributedPositions'
import { feeFigure } from '@/bitget/records/recordFigures'
import { orderSideText, wordsOf } from '@/bitget/records/recordTexts'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import { steadyNow } from '@/platform/steadyClock'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatFee, onlyKnown, signTone, withUnit } from '@/ui/format'
import type { PagedReply } from '@/ui/usePagedList'

export type RecordTab = 'current' | 'history' | 'orders' | 'historyOrders' | 'protection' | 'fills'

/**
 * What an account at Bitget holds now and held before. Positions and orders use the same cards as at other exchanges.
 */
export type AccountRecord = { key: string } & (
  | { kind: 'position'; position: OpenPosition }
  | { kind: 'closed'; position: ClosedPosition; more: Figure[] }
  | { kind: 'open order'; order: Order; more: Figure[] }
  | { kind: 'order'; order: Order; more: Figure[] }
  | { kind: 'trade'; trade: TradeRow }
)

/**
 * For protection orders and fills, which don't go through the shared readers of positions and
 * orders.
 */
interface TradeRow {
  head: TradeHead
  figures: Figure[]
  /** A time and what it means. */
  time: { label: string; value: string }
}

interface TradeHead {
  name: string
  direction: string
  /**
   * Missing when the row names no side of a position.
   */
  tone?: 'up' | 'down'
  facts: string[]
  trader: string
}

/**
 * Only the history of positions uses `start` and `end`, both in milliseconds and `end` not
 * included. Tabs that don't come in pages use just `credentialId`.
 */
interface Query {
  credentialId: string
  page: number
  size: number
  start: number
  end: number
}

/** The relay keeps a copy of the account. Each answer says how old that copy is, or that Bitget itself was asked. */
export interface Freshness {
  /**
   * In milliseconds of the steady clock, so it may only be compared with a `now` from that same
   * clock.
   */
  copiedAt: number
  isLive?: boolean
  isStale?: boolean
}

type Row = Record<string, unknown>

const ID_NAMES = ['position_id', 'exec_id', 'order_id'] as const

/** For each tab, the call and how to read a row. Only histories come page by page. */
const TABS: Record<
  RecordTab,
  { ask: (query: Query) => Promise<unknown>; read: (row: Row, key: string) => AccountRecord }
> = {
  current: {
    ask: ({ credentialId }) => bitgetApi.getPositions(credentialId),
    read: (row, key) => ({ key, kind: 'position', position: readOpen(row) }),
  },
  history: {
    // One millisecond is taken off because `end` itself lies outside the range: with midnight as
    // the end, the last moment asked for is 23:59:59.999.
    ask: ({ credentialId, page, size, start, end }) =>
      bitgetApi.getPositionsHistory(credentialId, {
        page,
        page_size: size,
        start_time_ms: start,
        end_time_ms: end - 1,
      }),
    read: (row, key) => ({ key, kind: 'closed', ...readClosed(row) }),
  },
  orders: {
    ask: ({ credentialId }) => bitgetApi.getOrders(credentialId),
    read: (row, key) => ({ key, kind: 'open order', ...readBgOrder(row) }),
  },
  historyOrders: {
    ask: ({ credentialId, page, size }) =>
      bitgetApi.getOrdersHistory(credentialId, { page, page_size: size }),
    read: (row, key) => ({ key, kind: 'order', ...readBgOrder(row) }),
  },
  protection: {
    ask: ({ credentialId }) => bitgetApi.getStrategyOrders(credentialId),
    read: (row, key) => ({ key, kind: 'trade', trade: readProtection(row) }),
  },
  fills: {
    ask: ({ credentialId, page, size }) =>
      bitgetApi.getPortfolioFills(credentialId, { page, page_size: size }),
    read: (row, key) => ({ key, kind: 'trade', trade: readFillRow(row) }),
  },
}

export async function fetchRecords(
  tab: RecordTab,
  query: Query,
): Promise<PagedReply<AccountRecord, Freshness | null>> {
  const { ask, read } = TABS[tab]
  const reply = await ask(query)
  const data = unwrapData(reply)
  // Stays undefined if the reply has no list, which callers can tell from an empty one. Entries
  // that are no objects are dropped, as the readers expect a row with names.
  const rows = findList(data)?.filter(isPlainObject)
  // Anything but a boolean is passed on as undefined, so a missing mark isn't taken for the last
  // page.
  const hasMore = fieldsOf(data).value('has_more')
  // A row without an id gets its page and place as its key: the third row of page 2 is "2-2".
  return {
    rows: rows?.map((row, at) => read(row, fieldsOf(row).id(...idNames(tab)) || `${query.page}-${at}`)),
    total: fieldsOf(data).number('total'),
    hasMore: typeof hasMore === 'boolean' ? hasMore : undefined,
    summary: readFreshness(reply),
  }
}

/** An order can have several fills, so a fill's row is named by its own id. */
const idNames = (tab: RecordTab) => (tab === 'fills' ? ID_NAMES : (['position_id', 'order_id'] as const))

/**
 * Null if the reply neither counts as live nor names an age. The service gives the age at the time
 * of its answer, so it is taken off the current time: 94.6 seconds make a moment 94,600 ms ago.
 */
function readFreshness(reply: unknown): Freshness | null {
  const field = fieldsOf(fieldsOf(fieldsOf(reply).record('meta')).record('snapshot'))
  // Both are needed. An answer from 'venue' without a reason for the fallback goes on to the age
  // below.
  if (field.line('source') === 'venue' && field.line('fallback_reason'))
    return { copiedAt: steadyNow(), isLive: true }
  const age = field.number('snapshot_age_seconds')
  return age === null ? null : { copiedAt: steadyNow() - age * 1000, isStale: field.value('stale') === true }
}

/**
 * Applies to live answers as well, which carry no stale mark of their own.
 */
const STALE_SECONDS = 60

/** How old the copy is by now. Without a connection, it keeps ageing. */
export function freshnessText({ copiedAt, isLive, isStale }: Freshness, now: number): string {
  // Kept at 0 or more in case `now` was read shortly before `copiedAt`. Rounding comes before the
  // comparison, so 59.5 seconds already count as 60.
  const seconds = Math.max(0, Math.round((now - copiedAt) / 1000))
  // The service's mark is enough by itself: a copy of 10 seconds that is marked stale is shown as
  // outdated.
  const isOld = isStale || seconds >= STALE_SECONDS
  if (isLive && !isOld) return $tr('mine_index_pages_bitgetRealtimeHint')
  return $tr(isOld ? 'mine_index_pages_bitgetSnapshotStale' : 'mine_index_pages_bitgetSnapshotFresh', {
    seconds,
  })
}

/**
 * Several names are joined, as in "A · B"; the single name counts only if the list yields nothing.
 */
const strategiesOf = (field: Fields) =>
  field.list('strategy_names').map(String).filter(Boolean).join(' · ') || field.line('strategy_name')

/** The row with the names that the readers for all exchanges know. */
const renamed = (row: Row, names: Record<string, unknown>) => ({
  symbol: row.symbol,
  leverage: row.leverage,
  margin_mode: row.margin_mode,
  strategy_name: strategiesOf(fieldsOf(row)),
  ...names,
})

/** If an account has one position for both sides, the service names no side. */
const withSide = <Kind extends Position>(position: Kind): Kind => ({
  ...position,
  isOneWay: position.side === null,
})

/**
 * Two readers share the work: `readHeldPosition` finds the side, and `readOpenPosition` builds the
 * position from the renamed row. `withSide` has to come last, since it judges by the side in the
 * finished position.
 */
export const readOpen = (row: Row): OpenPosition =>
  withSide(
    readOpenPosition(
      renamed(row, {
        side: readHeldPosition(row).side,
        size: row.quantity,
        open_avg_price: row.avg_price,
        mark_price: row.mark_price,
        position_margin: row.margin_usdt,
        unrealized_pnl: row.unrealized_pnl_usdt,
      }),
    ),
  )

/**
 * The gross result goes through the shared reader, then the net one replaces `pnl` where the
 * service names it. With 12 gross and 10 net, `realized` stays 12 and `pnl` becomes 10.
 */
export function readClosed(row: Row): { position: ClosedPosition; more: Figure[] } {
  const field = fieldsOf(row)
  const [first] = field.list('contributors')
  // The leverage of the first contributor goes before that of the row. Without contributors
  // `first` is undefined, and the row's own counts.
  const leverage = fieldsOf(first).number('leverage') ?? field.number('leverage')
  // The one quantity serves as both the opened and the closed size, so the position counts as
  // fully closed.
  const position = readClosedPosition(
    renamed(row, {
      leverage,
      side: row.pos_side,
      cum_open_size: row.quantity,
      cum_close_size: row.quantity,
      open_price: row.open_price,
      close_price: row.close_price,
      realized_pnl: row.gross_pnl,
      cum_open_fee: row.open_fees,
      cum_close_fee: row.close_fees,
      cum_funding_fee: row.funding,
      open_time: row.opened_at_ms,
      close_time: row.updated_at_ms,
    }),
  )
  // The exchange's own result may contain more than these parts.
  const net = field.number('realized_pnl')
  // The net result already has the fees taken off, hence `beforeFees: false`. Without one, the
  // reader's own `pnl` and mark stay as they are.
  const closed = withSide(net === null ? position : { ...position, pnl: net, beforeFees: false })
  // The rate comes after the net result is in place, because it has to be a share of the `pnl`
  // that is shown.
  return {
    position: { ...closed, rate: returnOn(closed.pnl, openedWith(field, leverage)) },
    more: onlyKnown([
      feeFigure('mine_index_pages_bitgetOpenFees', field.value('open_fees')),
      feeFigure('mine_index_pages_bitgetCloseFees', field.value('close_fees')),
      {
        label: 'mine_positions_pages_text13',
        value: marginModeLabel(field.line('margin_mode').toUpperCase()),
      },
    ]),
  }
}

/** The margin that went in, as for a lot. The service names only the value at the close; sizes come rounded. */
function openedWith(field: Fields, leverage: number | null): number | null {
  // A value of 1200 at a close price of 60,000 was 1000 at an open price of 50,000; leverage 10
  // makes that a margin of 100.
  const value = field.number('close_value')
  const [opened, closed] = [field.number('open_price'), field.number('close_price')]
  // If a price is missing or 0, the value at the close is used unscaled, which also avoids a
  // division by zero. Without a value or leverage there is no margin, and so null.
  return value && leverage ? (value * (opened && closed ? opened / closed : 1)) / leverage : null
}

/**
 * The shared order has the fields common to all exchanges; take profit, stop loss and the id go
 * along as extra figures.
 */
function readBgOrder(row: Row): { order: Order; more: Figure[] } {
  const field = fieldsOf(row)
  // Rows can name the kind and the filled price in two ways, so both names are given for each.
  const order = readOrder(
    renamed(row, {
      id: row.order_id,
      type: field.line('order_kind', 'order_type'),
      order_side: row.side,
      position_side: row.pos_side,
      price: row.price,
      size: row.quantity,
      cum_fill_size: row.filled_quantity,
      latest_fill_price: field.value('avg_price', 'fill_price'),
      cum_realize_pnl: row.realized_pnl,
      status: row.status,
      created_time: row.created_at_ms,
    }),
  )
  // A take profit or stop loss of 0 means that none is set, so `|| null` keeps it from being shown
  // as a price.
  return {
    order,
    more: onlyKnown([
      { label: 'mine_index_pages_bitgetTakeProfit', value: formatPrice(field.number('take_profit') || null) },
      { label: 'mine_index_pages_bitgetStopLoss', value: formatPrice(field.number('stop_loss') || null) },
      { label: 'mine_index_pages_bitgetOrderId', value: order.id || '--' },
    ]),
  }
}

function readHead(field: Fields, isClose: boolean): TradeHead {
  const side = readPositionSide(field.line('pos_side'))
  // Without a side there is no tag. The text then falls back to the plain word and the order's
  // side, and the tone stays undefined.
  const tag = side && directionTag(side, isClose)
  const plain = isClose ? 'mine_index_pages_bitgetRecordClose' : 'mine_index_pages_bitgetRecordOpen'
  return {
    name: pairText(field.line('symbol').toUpperCase()) || '--',
    // "Open long", or "Open · Buy" if there is no side.
    direction: tag?.text ?? wordsOf($tr(plain), orderSideText(field.line('side'))).join(' · '),
    tone: tag?.tone,
    facts: [],
    trader: strategiesOf(field),
  }
}

/**
 * Translated here, unlike the labels that are passed on as keys, because the asset is appended to
 * the text.
 */
const sizeFigure = (field: Fields, label: string): Figure => ({
  label: `${$tr(label)} (${readContract(field).asset})`,
  value: formatSize(field.number('quantity')),
})

/** An order of a strategy that closes its position if the price moves too far in either direction. */
function readProtection(row: Row): TradeRow {
  // Such an order closes a position by its nature, so the head is made for a close without asking
  // the row.
  const field = fieldsOf(row)
  return {
    head: readHead(field, true),
    figures: [
      { label: 'mine_index_pages_bitgetTakeProfit', value: formatPrice(field.number('take_profit') || null) },
      { label: 'mine_index_pages_bitgetStopLoss', value: formatPrice(field.number('stop_loss') || null) },
      sizeFigure(field, 'mine_positions_pages_text3'),
      { label: 'mine_index_pages_bitgetTriggerBy', value: triggerText(field.line('trigger_by')) },
    ],
    time: timeOf(field, 'mine_positions_pages_text24'),
  }
}

/**
 * Both kinds of rows have their time in the same column; only the label tells what it means.
 */
const timeOf = (field: Fields, label: string) => ({
  label,
  value: formatDateTimeMs(field.number('created_at_ms')),
})

/**
 * Only the start of the code counts, in capitals or not, so "MarkPrice" and "mark_price" read the
 * same. Other codes show as they are, and a missing one as "--".
 */
const triggerText = (code: string) =>
  code.toLowerCase().startsWith('mark') ? $tr('mine_positions_pages_text9') : code || '--'

export function readFillRow(row: Row): TradeRow {
  const field = fieldsOf(row)
  // Only a real `true` makes a close; a missing mark reads as an opening fill.
  const isClose = field.value('is_close') === true
  // A closing fill shows its gain even if that is 0 or unknown. An opening one shows it only if
  // the service names an amount other than 0.
  const realized = field.number('realized_pnl')
  return {
    head: readHead(field, isClose),
    figures: [
      { label: 'mine_index_pages_bitgetRecordPrice', value: formatPrice(field.number('price')) },
      sizeFigure(field, 'mine_index_pages_bitgetRecordQty'),
      { label: 'mine_index_pages_bitgetExecValue', value: formatTradeNumber(field.number('exec_value')) },
      // An order that opens a position realizes nothing.
      ...(isClose || realized
        ? [
            {
              label: markBeforeFees('mine_index_pages_bitgetRecordRealizedPnl'),
              value: formatGain(realized),
              tone: signTone(realized),
            },
          ]
        : []),
      {
        label: 'mine_index_pages_bitgetRecordFee',
        value: withUnit(formatFee(field.number('fee')), ` ${field.line('fee_currency')}`).trim(),
      },
      { label: 'mine_index_pages_bitgetOrderId', value: field.id('order_id') || '--' },
    ],
    time: timeOf(field, 'mine_index_pages_bitgetRecordFilledAt'),
  }
}
