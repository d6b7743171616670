import type { Id } from '@/api/client'
import { fieldsOf, toWireId } from '@/api/fields'
import { compactBody } from '@/api/reply'
import { strategyTemplateApi } from '@/api/strategyTemplate'
import { $tr } from '@/locale'
import { pageUrl } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'
import type { AiStrategyDraft } from '@/strategy/ai/aiDraft'
import { handedDraft } from '@/strategy/ai/handedDrafts'
import { buildStrategyDetailUrl } from '@/strategy/card/detailPage'
import { lacksDraft, type Origin } from '@/strategy/create/origin'
import { EDITORS } from '@/strategy/editing/openEditor'
import { recordAsKnown } from '@/strategy/editing/strategyNews'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { normalizeRunStatus } from '@/strategy/record/runStatus'
import { readStrategyKind } from '@/strategy/record/strategyKind'
import { fetchTestedLeverage } from '@/strategy/record/testedLeverage'
import { exitModeOfCopy } from '@/strategy/settings/exits'
import { normalizeStrategyForm, readStrategy, strategyRowOf } from '@/strategy/settings/form'
import { knownSymbols, takenMode } from '@/strategy/settings/openSymbols'
import type { StrategyToSave } from '@/strategy/settings/payload'
import { fetchStrategyTags, offeredIds, type StrategyTags } from './strategyTags'
import { wizardFormOf, type WizardForm } from './wizardForm'

/** What the wizard begins with. */
export interface WizardSource {
  form: WizardForm
  /** As the user knows it, if it has changed elsewhere since: see `useEditedForm`. */
  known?: WizardForm
  lockedFields?: string[]
  /** The record of the strategy being edited. */
  row?: object
  /** See `fetchTestedLeverage`. */
  testedLeverage?: string
  /** That strategy is running. */
  isActive?: boolean
  /** Only for a new strategy. */
  tags?: StrategyTags
  /** What a new strategy takes over without showing it. */
  rest?: StrategyToSave
  draft?: AiStrategyDraft
  /** The right page for the strategy: its settings don't fit into this wizard. */
  elsewhere?: PageUrl
}

export async function loadEditedStrategy(id: string, title: string): Promise<WizardSource> {
  const row = strategyRowOf(await fetchStrategy(id))
  const { name, lockedFields, ...strategy } = readStrategy(row)
  const kind = readStrategyKind(row)
  const known = recordAsKnown(id, row)
  return {
    form: wizardFormOf({ ...strategy, name: name || title }),
    known: known && wizardFormOf(readStrategy(known)),
    lockedFields,
    row,
    testedLeverage: await fetchTestedLeverage(row),
    isActive: normalizeRunStatus(fieldsOf(row).value('status')) === 'active',
    elsewhere: kind === 'other' ? undefined : pageUrl(EDITORS[kind], { id, name: name || title }),
  }
}

export async function loadNewStrategy(origin: Origin): Promise<WizardSource> {
  const [source, tags, pairs] = await Promise.all([loadOrigin(origin), fetchStrategyTags(), knownSymbols()])
  const { categoryIds, labelIds } = source.form
  const labels = tags.groups.flatMap((group) => group.labels)
  const form = {
    ...source.form,
    tradeMode: takenMode(pairs, source.form),
    name: source.form.name || $tr('strategy_index_pages_text1'),
    categoryIds: offeredIds(categoryIds, tags.categories),
    // The others, such as its risk, are the service's own opinion of that strategy.
    labelIds: offeredIds(labelIds, labels),
  }
  return { ...source, form, tags }
}

async function loadOrigin(origin: Origin): Promise<WizardSource> {
  const { id, isTemplate, name, draft: key } = origin
  if (lacksDraft(origin)) throw new Error('no such draft')
  if (!id) {
    const draft = handedDraft(key) ?? undefined
    const { description, form, filters, engine } = normalizeStrategyForm(draft)
    return { form: wizardFormOf({ name, description, form }), rest: { filters, engine }, draft }
  }
  const reply = await (isTemplate ? strategyTemplateApi.getDetail(id) : fetchStrategy(id))
  const row = strategyRowOf(reply)
  const strategy = readStrategy(row)
  const { filters, engine } = strategy
  // A strategy may leave these open, but a new one can't.
  const settings = { ...compactBody(strategy.form), exitExecutionMode: exitModeOfCopy(strategy) }
  const isForeign = readStrategyKind(row) !== 'other'
  return {
    form: wizardFormOf({ ...strategy, name: name || strategy.name, form: settings }),
    rest: { filters, engine, templateId: toWireId(id) as Id },
    elsewhere: isForeign ? buildStrategyDetailUrl(fieldsOf(row).id('strategy_id') || id) : undefined,
  }
}
