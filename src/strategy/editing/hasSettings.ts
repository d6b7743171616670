import { fieldsOf, readJson } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { normalizeMarketPair } from '@/market/pair'
import { holds } from '@/session/holds'
import { normalizeStrategyForm } from '@/strategy/settings/form'

/**
 * Whether a strategy's record has the settings that were sent. Its code isn't compared, because the record doesn't
 * always contain it.
 */
export const hasSettings = (record: unknown, body: object) => holds(settingsIn(record), settingsIn(body))

/** The service may tidy up the description of a new strategy, so only edits compare it. */
export const hasDescription = (record: unknown, body: object) =>
  holds(descriptionIn(record), descriptionIn(body))

const descriptionIn = (record: unknown) => ({
  description: fieldsOf(unwrapData(record)).line('description') || undefined,
})

function settingsIn(record: unknown): object {
  const { name, form } = normalizeStrategyForm(record)
  const { strategyCode: _code, pineSource: _source, ...settings } = form
  return {
    ...settings,
    name: name || undefined,
    symbol: form.symbol && normalizeMarketPair(form.symbol),
    cycle: readJson(fieldsOf(unwrapData(record)).value('martingale_config')),
  }
}
