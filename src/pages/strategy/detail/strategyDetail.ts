import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/card/card'
import { normalizeRunStatus } from '@/strategy/card/runStatus'
import { firstPlainText } from '@/ui/plainText'

/** A strategy as its own page shows it: its card, and what only this page says. */
export interface StrategyDetail {
  card: StrategyCard
  description: string
  tpSlMode: string
  /** When its figures were renewed: a time of the service, or its words. */
  updatedAt: unknown
  /** Null where the record doesn't say. */
  isFavorite: boolean | null
  /** The user runs it, or has run it. */
  isTried: boolean
}

/** Nothing where the reply holds no strategy: without one, nothing may be started. */
export async function fetchStrategyDetail(id: string): Promise<StrategyDetail | undefined> {
  return readStrategyDetail(await strategyApi.getDetail(id), id)
}

export function readStrategyDetail(reply: unknown, id: string): StrategyDetail | undefined {
  const row = unwrapData(reply)
  const field = fieldsOf(row)
  if (!isPlainObject(row) || !field.line('id', 'strategy_id', 'name')) return undefined
  const card = normalizeStrategyCard(row)
  const settings = ['config', 'strategy_config', 'default_config'].map((name) => fieldsOf(field.record(name)))
  return {
    card: { ...card, id: card.id || id },
    description: firstPlainText(
      ...['description', 'desc', 'summary', 'brief'].map((name) => field.value(name)),
      ...settings.map((config) => config.value('description')),
    ),
    tpSlMode: field.line('tp_sl_mode'),
    updatedAt: fieldsOf(field.record('metrics')).value('updated_at'),
    isFavorite: field.value('is_favorited') === undefined ? null : field.flag('is_favorited'),
    isTried: ['active', 'paused', 'stopped'].includes(normalizeRunStatus(field.value('user_run_status'))),
  }
}
