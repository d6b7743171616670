import { fieldsOf, readJson } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { holds } from '@/session/holds'
import { differingSettings } from '@/strategy/settings/differingSettings'
import { normalizeStrategyForm } from '@/strategy/settings/form'

/** Whether a strategy's record has the settings that were sent. What wasn't sent doesn't matter. */
export function hasSettings(record: unknown, body: object): boolean {
  const [stored, sent] = [normalizeStrategyForm(record), normalizeStrategyForm(body)]
  const differing = differingSettings(stored.form, sent.form).filter((name) => name in sent.form)
  return (
    differing.length === 0 &&
    holds(stored.name, sent.name || undefined) &&
    holds(cycleOf(record), cycleOf(body))
  )
}

/** Of a martingale. */
const cycleOf = (record: unknown) => readJson(fieldsOf(unwrapData(record)).value('martingale_config'))

/** The service may tidy up the description of a new strategy, so only edits compare it. */
export const hasDescription = (record: unknown, body: object) =>
  holds(descriptionIn(record), descriptionIn(body))

const descriptionIn = (record: unknown) => ({
  description: fieldsOf(unwrapData(record)).line('description') || undefined,
})
