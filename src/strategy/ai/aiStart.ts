import { CallError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { withLoading } from '@/platform/dialogs'
import { changeForSure } from '@/strategy/card/changeForSure'
import { createOnce } from '@/strategy/editing/createOnce'
import type { StrategyConfigForm } from '@/strategy/settings/form'
import { knownSymbols, takenMode } from '@/strategy/settings/openSymbols'
import { buildStrategyPayload, type StrategyToSave } from '@/strategy/settings/payload'
import { resolvePercentOrderAmount } from '@/strategy/settings/percentSizing'
import { validateStartForm } from '@/strategy/settings/startForm'
import type { ReadyStart } from '@/strategy/start/startStrategy'
import { summarizeStart } from '@/strategy/start/startSummary'
import { buildAiCacheKey } from './aiCache'
import { buildAiStartForm, type AiStrategyDraft } from './aiDraft'
import { noteMade } from './madeStrategies'
import { fetchMade } from './renewMade'

interface AiStartSettings {
  form: StrategyConfigForm
  /** Why the draft can't start like this, as a text for the user; null if it can. */
  problem: string | null
}

/** The settings with which a draft would start, including the size of its orders. */
export async function buildAiStartSettings(draft: AiStrategyDraft): Promise<AiStartSettings> {
  const form = buildAiStartForm(draft)
  form.tradeMode = takenMode(await knownSymbols(), form)
  return { form, problem: (await resolvePercentOrderAmount(form)) ?? validateStartForm(form) }
}

/** Creates the user's strategy from a draft, and starts it with the settings on screen. */
export function aiStart(draft: AiStrategyDraft, form: StrategyConfigForm): ReadyStart {
  const { name, description, tags, engine } = draft
  const { symbol, leverage } = form
  const strategy = { ...form, name, description: description || name, tags, filters: [], engine }
  return {
    strategyId: '',
    strategyName: name,
    symbol,
    leverage,
    async send() {
      const id = await withLoading('strategy_start_strategy_pages_text12', () =>
        createAndStart(draft, { ...strategy, source: 'ai_generated' }),
      )
      return summarizeStart(id, { strategyName: name, form })
    },
    failure: 'index_index_pages_text24',
  }
}

/** If a start has failed before, the strategy already exists: a second one would trade alongside it. */
async function createAndStart(draft: AiStrategyDraft, strategy: StrategyToSave): Promise<string> {
  const key = buildAiCacheKey(draft)
  const made = await fetchMade(key)
  const id = made?.id ?? (await createOnce(buildStrategyPayload(strategy)))
  if (!id) throw new CallError($tr('index_index_pages_text22'))
  if (made?.status === 'active') return id
  noteMade(key, { id, status: 'draft' })
  await changeForSure(id, 'active', () => strategyApi.start(id))
  return id
}
