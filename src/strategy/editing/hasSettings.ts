import { fieldsOf, readJson } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { holds } from '@/session/holds'
import { differingSettings } from '@/strategy/settings/differingSettings'
import { normalizeStrategyForm, type StrategyConfigForm } from '@/strategy/settings/form'
import { hasOrderPercent, type OrderSize } from '@/strategy/settings/orderSize'

/**
 * Whether a strategy's record has the settings that were sent. What wasn't sent doesn't matter. For a strategy that has
 * just been made (`isNew`), neither does what its record leaves out: otherwise it would never be found, and one tap
 * would start two.
 */
export function hasSettings(record: unknown, body: object, { isNew = false } = {}): boolean {
  const [stored, sent] = [normalizeStrategyForm(record), normalizeStrategyForm(body)]
  const form = isNew ? filledFrom(sent.form, stored.form) : stored.form
  const cycle = cycleOf(record) ?? (isNew ? cycleOf(body) : undefined)
  const differing = differingSettings(form, sent.form).filter((name) => name in sent.form)
  return differing.length === 0 && holds(stored.name, sent.name || undefined) && holds(cycle, cycleOf(body))
}

function filledFrom(sent: Partial<StrategyConfigForm>, stored: Partial<StrategyConfigForm>) {
  return { ...sent, ...stored, ...(isTaken(sent.order, stored.order) && { order: sent.order }) }
}

/** The exchange rounds amounts to its own steps, and the record may have only the amount that a share came to. */
function isTaken(sent?: OrderSize, stored?: OrderSize): boolean {
  if (!sent || !stored || hasOrderPercent(stored.percent)) return false
  const mode = sent.mode === 'percent' ? 'quote' : sent.mode
  const amount = Number(sent.amount)
  return stored.mode === mode && Math.abs(Number(stored.amount) - amount) <= amount / 10
}

/** Of a martingale. */
const cycleOf = (record: unknown) => readJson(fieldsOf(unwrapData(record)).value('martingale_config'))

/** The service may tidy up the description of a new strategy, so only edits compare it. */
export const hasDescription = (record: unknown, body: object) =>
  holds(descriptionIn(record), descriptionIn(body))

const descriptionIn = (record: unknown) => ({
  description: fieldsOf(unwrapData(record)).line('description') || undefined,
})
