import { fieldsOf } from '@/api/fields'
import { findList } from '@/api/reply'
import { getToken } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { normalizeMarketPair } from '@/market/pair'
import { sharedAnswer } from '@/session/sharedAnswer'
import { TRADE_MODES, type TradeMode } from './options'

/** A pair that a strategy may trade. */
export interface OpenSymbolOption {
  value: string
  /** Long and short positions can be held separately. */
  supportsSeparatedMode: boolean
  name?: string
}

/** Used until the service has sent its list of pairs. */
export const DEFAULT_START_SYMBOLS: readonly OpenSymbolOption[] = [
  'BTC/USDT',
  'ETH/USDT',
  'SOL/USDT',
  'BNB/USDT',
].map((value) => ({ value, supportsSeparatedMode: true }))

/** Each pair once. The service sends records or plain texts. */
export function normalizeOpenSymbolOptions(rows: readonly unknown[]): OpenSymbolOption[] {
  const options = new Map<string, OpenSymbolOption>()
  for (const row of rows) {
    const field = fieldsOf(row)
    const value = normalizeMarketPair(typeof row === 'string' ? row : field.line('symbol', 'value'))
    if (!value || options.has(value)) continue
    const name = field.line('name')
    options.set(value, {
      value,
      supportsSeparatedMode: field.value('supports_separated_mode') !== false,
      ...(name && name !== value && { name }),
    })
  }
  return [...options.values()]
}

const openSymbols = sharedAnswer(
  async () => {
    const options = normalizeOpenSymbolOptions(findList(await strategyApi.getOpenSymbolOptions()) ?? [])
    if (!options.length) throw new Error('the reply names no pair')
    return options
  },
  { fresh: 600_000 },
)
export const fetchOpenSymbols = () => openSymbols.get()

/** For code that can go on without them; empty for a visitor. */
export const knownSymbols = (): Promise<OpenSymbolOption[]> =>
  getToken() ? fetchOpenSymbols().catch(() => []) : Promise.resolve([])

/** Why a new strategy can't trade this pair; "" if it can, or if the list isn't known. */
export const pairProblem = (options: readonly OpenSymbolOption[] | null, symbol: string): string =>
  !options?.length || options.some(({ value }) => value === normalizeMarketPair(symbol))
    ? ''
    : 'strategy_field_pair_gone'

/** The same by the last known list, for a form that shows it. */
export const pairRule = (symbol: string) => pairProblem(openSymbols.answer.value, symbol)

/** A pair that isn't in the list counts as supporting everything, because the service decides. */
export const supportsSeparatedMode = (options: readonly OpenSymbolOption[], symbol: string) =>
  options.find(({ value }) => value === symbol)?.supportsSeparatedMode ?? true

export const tradeModesOf = (separated: boolean) =>
  TRADE_MODES.filter(({ value }) => separated || value.endsWith('combined'))

/** Isolated margin stays isolated: cross margin would risk the whole balance. */
export const combinedModeOf = (mode: TradeMode): TradeMode =>
  mode === 'isolated_separated' ? 'isolated_combined' : mode === 'cross_separated' ? 'cross_combined' : mode

/** A mode in which the pair can be traded. */
export const takenMode = (
  options: readonly OpenSymbolOption[],
  { symbol, tradeMode }: { symbol: string; tradeMode: TradeMode },
) => (supportsSeparatedMode(options, symbol) ? tradeMode : combinedModeOf(tradeMode))
