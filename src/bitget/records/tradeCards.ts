/*
 * Builds the cards of an instance's fills and lots from the service's replies. Both go through
 * `buildCard`, which checks the reply and the total and hands each row to `readFill` or `readLot`.
 * A lot is read in one of two ways: an open one shows live figures, provided its position is
 * confirmed, and a closed one shows the outcome that `closedResult` picks. Figures that are
 * unknown read "--", and `onlyKnown` removes them from the details.
 */
import { directionTag, marginModeLabel } from '@/account/records/codeTexts'
import { readPositionSide, returnOn } from '@/account/records/positions'
import { markBeforeFees, tradeResult } from '@/account/records/tradeResult'
import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import { formatHoldingTime } from '@/strategy/card/cardFigures'
import type { Figure } from '@/ui/FigureGrid.vue'
import { onlyKnown } from '@/ui/format'
import { formatDateTimeMs } from '../format'
import { feeFigure, plainFigure, rateFigure, smallGainFigure } from './recordFigures'
import type { BgRecordCardModel, BgRecordItem } from './recordCard'
import { closeSourceText, lotStateTag, orderSideText, sideTag, wordsOf } from './recordTexts'

const TEXTS = 'mine_index_pages_bitget'

/** The fills of an instance. Undefined if the reply doesn't say. */
export const buildFillsCard = (reply: unknown) =>
  buildCard(reply, readFill, {
    key: 'fills',
    title: $tr('mine_index_pages_bitgetCardFills'),
    emptyText: $tr('mine_index_pages_bitgetNoFills'),
  })

/** Its lots, each from its opening to its close. */
export const buildLotsCard = (reply: unknown) =>
  buildCard(reply, readLot, {
    key: 'lots',
    title: $tr('mine_index_pages_bitgetCardLots'),
    emptyText: $tr('mine_index_pages_bitgetNoLots'),
  })

/**
 * `card` holds what doesn't depend on the rows, and `read` gets the place of a row for use in a
 * fallback key.
 */
function buildCard(
  reply: unknown,
  read: (field: Fields, at: number) => BgRecordItem,
  card: Omit<BgRecordCardModel, 'items'>,
): BgRecordCardModel | null {
  const data = unwrapData(reply)
  // Null is for a reply without a list. An empty list gives a card without items, and `emptyText`
  // says why.
  if (!isPlainObject(data) || !Array.isArray(data.items)) return null
  // `at` counts the rows that are left after the filter, not their places in the reply.
  const items = data.items.filter(isPlainObject).map((row, at) => read(fieldsOf(row), at))
  // With `total_is_unknown` set, a total in the reply is ignored: the foot stays away even if the
  // service sends 3.
  const total = data.total_is_unknown === true ? null : fieldsOf(data).number('total')
  // A total of 0 or null gives no foot, nor does any total on a page without rows.
  const foot = items.length && total ? $tr('mine_index_pages_bitgetPageTotal', { total }) : undefined
  return { ...card, items, foot }
}

function readFill(field: Fields, at: number): BgRecordItem {
  const side = readPositionSide(field.line('pos_side'))
  const isClose = field.value('is_close')
  // Checks the type, because false is an answer too: it means that the fill opened something.
  const isKnown = typeof isClose === 'boolean'
  // Side and direction make one tag if both are known. If only the direction is, `state` carries
  // it, so it isn't lost. The realized result is left out for an opening that has none, but a fill
  // that doesn't say what it did keeps the figure as a dash. The fallback key joins the time with
  // the place, as the place alone repeats on every page.
  return {
    key: field.id('exec_id') || `fill-${field.id('filled_at_ms')}-${at}`,
    sides: [side && isKnown ? directionTag(side, isClose) : sideTag(field.line('pos_side'))],
    title: pairText(field.line('symbol')) || '--',
    state:
      isKnown && !side ? { text: $tr(isClose ? `${TEXTS}RecordClose` : `${TEXTS}RecordOpen`) } : undefined,
    facts: wordsOf(orderSideText(field.line('side')), formatDateTimeMs(field.number('filled_at_ms'))),
    figures: [
      // An order that opens a position realizes nothing.
      ...(isClose === false && !field.number('realized_pnl') ? [] : [realizedFigure(field)]),
      plainFigure(`${TEXTS}RecordQty`, field.value('qty')),
      plainFigure(`${TEXTS}RecordPrice`, field.value('price')),
      ...onlyKnown([plainFigure(`${TEXTS}RecordSignalPrice`, field.value('signal_price'))]),
    ],
  }
}

/** Why the live figures of an open lot are missing. */
const UNCONFIRMED: Record<string, string> = {
  ownership_unconfirmed: `${TEXTS}LotOwnershipPending`,
  venue_flat_ledger_pending: `${TEXTS}LotVenueFlatPending`,
}

/**
 * A state that is missing or unlisted counts as not open, so such a lot is read as a closed one.
 */
export const isOpenLot = (field: Fields) => ['open', 'partial'].includes(field.line('state').toLowerCase())

function readLot(field: Fields, at: number): BgRecordItem {
  const isOpen = isOpenLot(field)
  const position = field.line('current_position_state').toLowerCase()
  const isConfirmed = position === 'confirmed'
  // Gives null for a position that isn't confirmed, so its result, rate and mark price read "--"
  // instead of showing numbers that may not belong to this lot. The note then tells why.
  const live = (name: string) => (isConfirmed ? field.value(name) : null)
  // May be empty; the facts then go without it, rather than with a bare "x".
  const leverage = field.line(isOpen ? 'current_leverage' : 'leverage')
  // The reason for a close is withheld from an open lot, as a partly closed one could have it and
  // would read as if it had ended. An unconfirmed position without a text in `UNCONFIRMED` gets
  // the general note about pending data.
  return {
    key: field.id('lot_id') || `lot-${field.id('opened_at_ms')}-${at}`,
    sides: [sideTag(field.line('pos_side'))],
    title: pairText(field.line('symbol')) || '--',
    state: lotStateTag(field.line('state'), isOpen ? '' : field.line('close_reason')),
    facts: wordsOf(leverage && `${leverage}x`, isOpen ? openedAtText(field) : closedAtText(field)),
    main: isOpen
      ? [
          smallGainFigure(`${TEXTS}RecordUnrealizedPnl`, live('unrealized_pnl_usdt')),
          rateFigure(`${TEXTS}RecordMarginReturn`, live('current_return_pct_on_margin')),
        ]
      : closedResult(field).main,
    figures: [
      plainFigure(`${TEXTS}RecordQty`, field.value(isOpen ? 'remaining_quantity' : 'qty')),
      plainFigure(`${TEXTS}RecordOpenPrice`, field.value('open_price')),
      isOpen
        ? plainFigure('mine_positions_pages_text9', live('mark_price'))
        : plainFigure(`${TEXTS}RecordClosePrice`, field.value('close_price')),
    ],
    details: onlyKnown([...(isOpen ? openDetails(field) : []), ...lotDetails(field, isOpen)]),
    note: isOpen && !isConfirmed ? $tr(UNCONFIRMED[position] ?? `${TEXTS}LotCurrentPending`) : undefined,
  }
}

/**
 * Gives a dash for a missing time, which stays visible among the facts of an open lot.
 */
const openedAtText = (field: Fields) => formatDateTimeMs(field.number('opened_at_ms'))

/**
 * Unlike the opening time, a missing or zero closing time gives empty text, so that `wordsOf`
 * drops it and no label is left without a time.
 */
function closedAtText(field: Fields): string {
  const time = field.number('closed_at_ms')
  return time ? `${$tr(`${TEXTS}RecordClosedAt`)} ${formatDateTimeMs(time)}` : ''
}

/**
 * Fills, main figures and details share this, so the mark that it is before fees is the same in
 * all three.
 */
const realizedFigure = (field: Fields) =>
  smallGainFigure(markBeforeFees(`${TEXTS}RecordRealizedPnl`), field.value('realized_pnl'))

/** The result as a share of the margin, as in the position history and for open lots. */
function closedResult(field: Fields) {
  const { pnl } = tradeResult(field.number('net_pnl'), field.number('realized_pnl'))
  // A rate reckoned from the margin goes first, so that it fits the result: 2.85 on a margin of
  // 100 is 2.85%, even if the service sends 0.95. The rate of the service counts when none can be
  // reckoned.
  const share = returnOn(pnl, field.number('margin_usdt')) ?? field.value('return_pct_on_margin')
  const [net, realized] = [
    smallGainFigure(`${TEXTS}RecordNetPnl`, field.value('net_pnl')),
    realizedFigure(field),
  ]
  // The second is a stopgap for when there is no rate on the margin: a lot with just a
  // `return_pct` of -0.5 shows -0.50% under the label for the price.
  const [onMargin, onPrice] = [
    rateFigure(`${TEXTS}RecordMarginReturn`, share),
    rateFigure(`${TEXTS}RecordReturnPct`, field.value('return_pct')),
  ]
  // With a net result of 2.85 and a realized one of 3.21, the first is the main figure and the
  // second goes to the details. Without a net result the realized one is the main figure and isn't
  // repeated below.
  const isNet = net.value !== '--'
  return {
    main: [isNet ? net : realized, onMargin.value === '--' ? onPrice : onMargin],
    // Where the service names its gross gain, that is the same.
    details: isNet && field.number('gross_pnl') === null ? [realized] : [],
  }
}

/**
 * `onlyKnown` in `readLot` goes by the dash, so an empty text has to become one for its row to
 * disappear.
 */
const orDash = (text: string) => text || '--'

function openDetails(field: Fields): Figure[] {
  // Null and anything not above 0 end up as null below, so the row is dropped and no price of 0 is
  // shown.
  const liquidation = field.number('liquidation_price')
  return [
    plainFigure(`${TEXTS}RecordMargin`, field.value('current_margin_usdt')),
    { label: `${TEXTS}RecordMarginMode`, value: marginModeLabel(field.line('margin_mode').toUpperCase()) },
    // The exchange sends 0 if there is none.
    plainFigure(`${TEXTS}RecordLiquidationPrice`, liquidation && liquidation > 0 ? liquidation : null),
    { label: `${TEXTS}RecordDataUpdated`, value: formatDateTimeMs(field.number('position_updated_at_ms')) },
  ]
}

/** A partly closed lot has both. */
function lotDetails(field: Fields, isOpen: boolean): Figure[] {
  // An open lot lists its realized and net results here because its main figures are the live
  // ones. A closed lot has one of them at the top already and adds only what `closedResult` has
  // left over.
  const closed = isOpen
    ? [
        realizedFigure(field),
        plainFigure(`${TEXTS}RecordClosePrice`, field.value('close_price')),
        smallGainFigure(`${TEXTS}RecordNetPnl`, field.value('net_pnl')),
      ]
    : [plainFigure(`${TEXTS}RecordMargin`, field.value('margin_usdt')), ...closedResult(field).details]
  // May still hold dashes, which the caller filters out. The opening time is for closed lots,
  // since an open one has it among its facts.
  return [
    { label: `${TEXTS}RecordStrategy`, value: orDash(field.line('strategy_name')) },
    ...closed,
    smallGainFigure(`${TEXTS}RecordGrossPnl`, field.value('gross_pnl')),
    feeFigure(`${TEXTS}DetailTotalFee`, field.value('fees')),
    feeFigure(`${TEXTS}RecordOpenFee`, field.value('open_fees')),
    feeFigure(`${TEXTS}RecordCloseFee`, field.value('close_fees')),
    smallGainFigure(`${TEXTS}Funding`, field.value('funding')),
    plainFigure(`${TEXTS}TakeProfit`, field.value('take_profit_price')),
    plainFigure(`${TEXTS}StopLoss`, field.value('stop_loss_price')),
    ...(isOpen ? [] : [{ label: `${TEXTS}RecordOpenedAt`, value: openedAtText(field) }]),
    { label: `${TEXTS}RecordHoldMinutes`, value: formatHoldingTime(field.number('hold_minutes')) },
    {
      label: `${TEXTS}RecordCloseReasonSource`,
      value: orDash(closeSourceText(field.line('close_reason_source'))),
    },
    { label: `${TEXTS}RecordCloseReasonDetail`, value: orDash(field.line('close_reason_detail')) },
  ]
}
