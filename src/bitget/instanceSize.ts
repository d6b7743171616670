import { $tr } from '@/locale'
import { splitMarketPair } from '@/market/pair'
import type { Figure } from '@/ui/FigureGrid.vue'
import { withUnit } from '@/ui/format'
import type { InstanceConfigCatalogue } from './config/catalogues'
import { readInstanceForm } from './config/form'
import { textOf, type ServiceRecord } from './config/record'
import { resolveSizingMode, SIZING_FIELD_BY_MODE, SIZING_FIELDS, SIZING_TEXTS } from './config/sizing'
import { formatDecimalText, formatRatioPercent } from './format'
import { openingLimit } from './orderSum'

/** How large an instance's openings are, with the way that they are sized: "By cost", "50 USDT". */
export function instanceSize(record: ServiceRecord, catalogue: InstanceConfigCatalogue | null): Figure {
  const keys = [...SIZING_FIELDS, 'sizing_mode']
  const mode = resolveSizingMode(Object.fromEntries(keys.map((key) => [key, textOf(record[key])])))
  const size = textOf(record[SIZING_FIELD_BY_MODE[mode]])
  if (!size) return { label: 'mine_index_pages_bitgetStrategySize', value: '--' }
  const coin = splitMarketPair(record.symbol).base
  const label = catalogue?.sizingLabels[mode]
  if (mode === 'equity_percent')
    return { label: label || SIZING_TEXTS[mode].label, value: formatRatioPercent(size) }
  // The app's own names include the unit.
  return label
    ? { label, value: withUnit(formatDecimalText(size), ` ${mode === 'quantity' ? coin : 'USDT'}`.trimEnd()) }
    : { label: $tr(SIZING_TEXTS[mode].label, { coin }), value: formatDecimalText(size) }
}

/** The same with how many of them can be in play at once. */
export function sizeInPlay(record: ServiceRecord, catalogue: InstanceConfigCatalogue | null): Figure {
  const { count = 1 } = openingLimit(readInstanceForm(record)) ?? {}
  const size = instanceSize(record, catalogue)
  return size.value === '--' || count === 1 ? size : { ...size, note: $tr('bg_size_limit', { count }) }
}
