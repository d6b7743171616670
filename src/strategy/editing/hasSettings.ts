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
