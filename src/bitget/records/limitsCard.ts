/*
 * Builds the card with the limits that are in force for an instance. If the reply has effective
 * limits, `limitRows` turns them into rows: the known limits first, then the order size, then
 * whatever the app has no name for. If it has none, the card says that they are unknown, with the
 * service's reason where there is one. The context only serves the size, which may have to come
 * from the instance itself.
 */
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import type { Figure } from '@/ui/FigureGrid.vue'
import { withUnit } from '@/ui/format'
import type { InstanceConfigCatalogue } from '../config/catalogues'
import type { ServiceRecord } from '../config/record'
import { hasSize, SIZING_FIELDS } from '../config/sizing'
import { describeBitgetError } from '../errors'
import { formatDecimalText, formatRatioPercent } from '../format'
import { instanceSize } from '../instanceSize'
import type { BgRecordCardModel } from './recordCard'

const TEXTS = 'mine_index_pages_bitget'

interface LimitsContext {
  catalogue: InstanceConfigCatalogue | null
  /** In the service's own form. */
  instance: ServiceRecord | null
}

/** The limits that apply to an instance: the tighter ones of its own and of its authorisation. */
export function buildLimitsCard(reply: unknown, context: LimitsContext): BgRecordCardModel | null {
  const data = unwrapData(reply)
  if (!isPlainObject(data)) return null
  const card = { key: 'limits', title: $tr('mine_index_pages_bitgetCardLimits'), items: [] }
  const { effective } = data
  // An empty object is treated like a missing one: it would otherwise give a card that claims to
  // show the limits in force but may have no rows.
  if (isPlainObject(effective) && Object.keys(effective).length > 0) {
    return {
      ...card,
      rows: limitRows(effective, context),
      note: $tr('mine_index_pages_bitgetLimitsEffectiveNote'),
    }
  }
  const reason = fieldsOf(data).line('usage_error')
  return {
    ...card,
    badge: { text: $tr('mine_index_pages_bitgetLimitsUnknown'), tone: 'warn' },
    rows: [{ label: `${TEXTS}LimitsEffective`, value: $tr('mine_index_pages_bitgetUnknown') }],
    note: reason && describeBitgetError({ reason }),
  }
}

/**
 * The order here is the order of the rows, whatever the order in the reply. A key that is added
 * here also leaves the row of other limits.
 */
const LIMITS: Record<string, { label: string; format?: (value: unknown) => string }> = {
  max_leverage: {
    label: `${TEXTS}LimitsMaxLeverage`,
    format: (value) => withUnit(formatDecimalText(value), 'x'),
  },
  max_notional_per_order: { label: `${TEXTS}StrategyMaxNotional` },
  max_total_exposure: { label: `${TEXTS}StrategyMaxExposure` },
  max_opening_orders: { label: `${TEXTS}StrategyMaxOrders` },
  daily_loss_limit_usdt: { label: `${TEXTS}InstanceDailyLossUsdt` },
  daily_loss_limit_ratio: { label: `${TEXTS}InstanceDailyLossRatio`, format: formatRatioPercent },
}
/**
 * The size row stands for these together, so they are kept out of the other limits.
 */
const SIZE_KEYS = [...SIZING_FIELDS, 'sizing_mode']

/** A limit without a value shows as "--". A limit that isn't mentioned has no row. */
function limitRows(effective: Record<string, unknown>, { catalogue, instance }: LimitsContext): Figure[] {
  // `hasOwn` rather than a test of the value, so that a limit which is mentioned with null keeps
  // its row.
  const limits = Object.entries(LIMITS)
    .filter(([key]) => Object.hasOwn(effective, key))
    .map(([key, { label, format = formatDecimalText }]) => ({ label, value: format(effective[key]) }))
  // A size among the effective limits goes before the instance's own. It needs a symbol, which the
  // instance lends; one in `effective` would replace it, being spread later. Without a size there,
  // the instance's record is used, and with neither there is no size row.
  const sized = hasSize(effective) ? { symbol: instance?.symbol, ...effective } : instance
  // A limit that the service adds later still shows up, as its raw key and value, one per line.
  const others = Object.entries(effective).filter(([key]) => !LIMITS[key] && !SIZE_KEYS.includes(key))
  return [
    ...limits,
    ...(sized && hasSize(sized) ? [instanceSize(sized, catalogue)] : []),
    ...(others.length ? [{ label: `${TEXTS}LimitsOther`, value: others.map(otherText).join('\n') }] : []),
  ]
}

/** The app has no words for these. */
const otherText = ([key, value]: [string, unknown]) =>
  `${key}: ${typeof value === 'object' ? JSON.stringify(value) : String(value)}`
