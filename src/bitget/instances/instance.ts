import { bitgetApi } from '@/api/bitget'
import { isMissing } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { compactBody, isPlainObject, unwrapData } from '@/api/reply'
import { pairText } from '@/market/pair'
import { DELETED } from '@/session/sharedChanges'
import { recordOf, type ServiceRecord } from '../config/record'
import { formatDecimalText, isMartingaleStrategy } from '../format'
import { strategyName } from '../strategyName'

/** A strategy that runs, or ran, on one of the user's accounts. */
export interface BitgetInstance {
  id: string
  credentialId: string
  /** The plaza strategy that it was made from; "" if the service names none, or if that has left the plaza. */
  plazaId: string
  /** `StrategyAvatar` needs this name. */
  title: string
  icon_light: string
  icon_dark: string
  /** One of `INSTANCE_STATUS`, or a word that the app doesn't know. */
  status: string
  symbol: string
  timeframe: string
  leverage: number | null
  /** What has become of the last request to close everything: "requested", "done", "failed"; "" if there was none. */
  flattenState: string
  flattenResult: string
  flattenRequestedAt: number | null
  createdAt: number | null
  isMartingale: boolean
  /** The original record, for the form that edits it. */
  record: ServiceRecord
}

/** Some rows have part of it in a nested `instance`. */
export function readInstance(row: unknown): BitgetInstance {
  const own = recordOf(row)
  const record = isPlainObject(own.instance) ? own.instance : own
  const field = fieldsOf({ ...record, ...compactBody(own) })
  const strategy = fieldsOf(field.record('strategy'))
  const engine = fieldsOf(record).line('strategy')
  const flattenState = field.line('flatten_state').toLowerCase()
  return {
    id: field.id('instance_id'),
    credentialId: field.id('credential_id'),
    plazaId: ['none', 'missing'].includes(field.line('strategy_link')) ? '' : field.id('bg_strategy_id'),
    title: strategyName({ ...record, ...compactBody(own), instance: record }) || '--',
    icon_light: strategy.line('icon_light') || field.line('icon_light'),
    icon_dark: strategy.line('icon_dark') || field.line('icon_dark'),
    status: field.line('status').toLowerCase(),
    symbol: field.line('symbol').toUpperCase(),
    timeframe: field.line('timeframe'),
    leverage: field.number('leverage'),
    flattenState: flattenState === 'none' ? '' : flattenState,
    flattenResult: field.line('flatten_result'),
    flattenRequestedAt: field.number('flatten_requested_at_ms'),
    createdAt: field.number('created_at_ms'),
    isMartingale: isMartingaleStrategy(engine),
    record,
  }
}

/** Undefined if the reply contains no instance. */
export async function fetchInstance(id: string): Promise<BitgetInstance | undefined> {
  const data = unwrapData(await bitgetApi.getInstanceDetail(id))
  const instance = readInstance(data)
  return isPlainObject(data) && instance.status ? { ...instance, id: instance.id || id } : undefined
}

/** A list's row has some things that the record may lack. */
export const completeWith = (row: BitgetInstance, record: BitgetInstance): BitgetInstance => ({
  ...record,
  icon_light: record.icon_light || row.icon_light,
  icon_dark: record.icon_dark || row.icon_dark,
  plazaId: record.plazaId || row.plazaId,
})

/** An instance as it is now, or why nobody knows. Its status is `DELETED` if it is gone. */
export async function readAgain(seen: BitgetInstance): Promise<BitgetInstance | Error> {
  try {
    const now = await fetchInstance(seen.id)
    return now ? completeWith(seen, now) : new Error()
  } catch (error) {
    return isMissing(error) ? { ...seen, status: DELETED } : (error as Error)
  }
}

export const INSTANCE_STATUS: Record<string, { text: string; tone?: 'up' | 'warn' }> = {
  created: { text: 'mine_index_pages_bitgetStrategyStatusCreated' },
  enabled: { text: 'mine_index_pages_bitgetStrategyStatusEnabled', tone: 'up' },
  paused: { text: 'mine_index_pages_bitgetStrategyStatusPaused', tone: 'warn' },
  stopping: { text: 'mine_index_pages_bitgetStrategyStatusStopping', tone: 'warn' },
  stopped: { text: 'mine_index_pages_bitgetStrategyStatusStopped' },
}

/** "BTC/USDT · 15m · 10x", as far as it is known. */
export const tradingScope = ({ symbol, timeframe, leverage }: BitgetInstance) =>
  [pairText(symbol), timeframe, leverage !== null && `${formatDecimalText(leverage)}x`]
    .filter(Boolean)
    .join(' · ')
