import { textOf, type InstanceForm, type ServiceRecord } from './record'

/** The ways to size an order, each with its own setting. Only the setting of the current mode counts. */
export const SIZING_FIELD_BY_MODE = {
  quantity: 'fixed_qty',
  margin: 'fixed_margin_usdt',
  notional: 'fixed_notional_usdt',
  equity_percent: 'sizing_percent',
} as const

export type SizingMode = keyof typeof SIZING_FIELD_BY_MODE

export const SIZING_MODES = Object.keys(SIZING_FIELD_BY_MODE) as SizingMode[]
export const SIZING_FIELDS: readonly string[] = Object.values(SIZING_FIELD_BY_MODE)

/** To take the size out of a record. */
export const NO_SIZE: InstanceForm = Object.fromEntries(
  [...SIZING_FIELDS, 'sizing_mode'].map((field) => [field, '']),
)

/** Martingales may have none: then only their batches say how much goes in. */
export const hasSize = (record: ServiceRecord) => SIZING_FIELDS.some((field) => textOf(record[field]))

export const isSizingMode = (mode: string): mode is SizingMode => Object.hasOwn(SIZING_FIELD_BY_MODE, mode)

/** The current mode: the one that is named, or else that of the first size that is set. */
export function resolveSizingMode(values: InstanceForm): SizingMode {
  const named = values.sizing_mode?.trim() ?? ''
  if (isSizingMode(named)) return named
  return SIZING_MODES.find((mode) => values[SIZING_FIELD_BY_MODE[mode]]?.trim()) ?? 'equity_percent'
}

/** The other sizes are cleared: a number of coins isn't an amount in USDT. */
export const switchSizingMode = (values: InstanceForm, mode: SizingMode): InstanceForm => ({
  ...values,
  ...Object.fromEntries(
    SIZING_FIELDS.filter((field) => field !== SIZING_FIELD_BY_MODE[mode]).map((field) => [field, '']),
  ),
  sizing_mode: mode,
})

/** With another coin, the old number of coins would mean something else. */
export const switchSymbol = (values: InstanceForm, symbol: string): InstanceForm => ({
  ...values,
  symbol,
  ...(symbol !== values.symbol && { fixed_qty: '' }),
})

/** The name and explanation of each way, as text keys with the placeholder `{coin}`, and the name of its size. */
export const SIZING_TEXTS: Record<SizingMode, { label: string; name: string; note: string }> = {
  quantity: {
    label: 'bg_size_quantity',
    name: 'bg_size_quantity_name',
    note: 'bg_size_quantity_note',
  },
  margin: { label: 'bg_size_margin', name: 'bg_size_margin_name', note: 'bg_size_margin_note' },
  notional: {
    label: 'bg_size_notional',
    name: 'bg_size_notional_name',
    note: 'bg_size_notional_note',
  },
  equity_percent: {
    label: 'bg_size_equity_percent',
    name: 'bg_size_equity_percent_name',
    note: 'bg_size_equity_percent_note',
  },
}
