import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { gatherActions } from './form'
import type { ServiceRecord } from './record'

/** What a strategy can currently run on at the exchange. */
export interface RunOptions {
  symbols: string[]
  timeframes: string[]
  /** The service's choice if the user makes none. */
  symbol: string
  timeframe: string
  /** For the given coin; null if the service names no limits. */
  leverage: { min: number; max: number } | null
  /** The strategy's own settings for that coin and leverage. An instance has none. */
  defaults: ServiceRecord | null
  /** The service has their position actions in two places. Only a launch that names them runs as the user saw it. */
  isScattered?: boolean
}

/** Null if the reply doesn't say what is available. */
export function readRunOptions(reply: unknown): RunOptions | null {
  const field = fieldsOf(unwrapData(reply))
  const texts = (name: string) => field.list(name).map(String)
  const symbols = texts('symbols').map((symbol) => symbol.toUpperCase())
  const timeframes = texts('timeframes')
  if (!symbols.length || !timeframes.length) return null
  const config = fieldsOf(field.record('default_config'))
  const limits = fieldsOf(config.record('leverage_limits'))
  const [min, max] = [limits.number('min_leverage'), limits.number('max_leverage')]
  const values = config.value('values')
  const defaults = isPlainObject(values) ? gatherActions(values) : null
  return {
    symbols,
    timeframes,
    symbol: field.line('current_symbol').toUpperCase(),
    timeframe: field.line('current_timeframe'),
    leverage: max ? { min: min ?? 1, max } : null,
    defaults,
    isScattered: defaults !== null && defaults !== values,
  }
}
