import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { firstDescription } from './description'

/** The record of a strategy in a reply; undefined if there is none. */
export function findStrategyRecord(reply: unknown): object | undefined {
  const row = unwrapData(reply)
  return isPlainObject(row) && fieldsOf(row).line('id', 'strategy_id', 'name') ? row : undefined
}

/** A record's descriptions of its strategy, as plain text. Its settings may contain one too. */
export function readDescriptions(row: object): string[] {
  const field = fieldsOf(row)
  const settings = ['config', 'strategy_config', 'default_config'].map((name) => fieldsOf(field.record(name)))
  return [
    ...['description', 'desc', 'summary', 'brief'].map((name) => field.value(name)),
    ...settings.map((config) => config.value('description')),
  ].flatMap((text) => firstDescription(text) || [])
}
