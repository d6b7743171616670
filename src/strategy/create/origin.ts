import type { Query } from '@/platform/pages'
import { handedDraft } from '@/strategy/ai/handedDrafts'
import { readStrategyId } from '@/strategy/record/strategyRef'

/** Where a new strategy comes from, according to the page's address. */
export function readOrigin(query: Query) {
  const { template_id: templateId = '', template_source: source, name = '', draft = '' } = query
  const id = templateId.trim() || readStrategyId(query)
  const isTemplate = source ? source === 'strategy_template' : templateId.trim() !== ''
  const subject = id ? `${isTemplate ? 'template' : 'strategy'}-${id}` : draft && `draft-${draft}`
  return { id, isTemplate, name: name.trim(), draft, subject: subject || 'new' }
}
export type Origin = ReturnType<typeof readOrigin>

/** It begins with a proposal of the AI that this phone doesn't have any more. Nothing else may take its name. */
export const lacksDraft = ({ id, draft }: Origin) => !id && draft !== '' && !handedDraft(draft)
