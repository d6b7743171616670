import { CallError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { withLoading } from '@/platform/dialogs'
import { normalizeRunStatus } from '@/strategy/card/runStatus'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import type { StrategyConfigForm } from '@/strategy/settings/form'
import { buildStrategyPayload, type StrategyToSave } from '@/strategy/settings/payload'
import { resolvePercentOrderAmount } from '@/strategy/settings/percentSizing'
import { validateStartForm } from '@/strategy/settings/startForm'
import type { ReadyStart } from '@/strategy/start/startStrategy'
import { summarizeStart } from '@/strategy/start/startSummary'
import { buildAiStartForm, type AiStrategyDraft } from './aiDraft'
import { findMadeStrategy, markAiRecommendationUsed } from './usedRecommendations'

interface AiStartSettings {
  form: StrategyConfigForm
  /** Why the draft can't start like this, as a text for the user; null when it can. */
  problem: string | null
}

/** Works out what a draft starts with, the size of its orders included. */
export async function buildAiStartSettings(draft: AiStrategyDraft): Promise<AiStartSettings> {
  const form = buildAiStartForm(draft)
  return { form, problem: (await resolvePercentOrderAmount(form)) ?? validateStartForm(form) }
}

/** Makes a strategy of a draft for the user, and starts it with the settings that he has seen. */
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
      tellStrategyChange({ id, status: 'active' })
      return summarizeStart(id, { strategyName: name, form })
    },
    failure: 'index_index_pages_text24',
  }
}

async function createAndStart(draft: AiStrategyDraft, strategy: StrategyToSave): Promise<string> {
  // A draft whose start has failed before is a strategy already: a second one would trade beside it.
  const id = findMadeStrategy(draft) || (await create(strategy))
  markAiRecommendationUsed(draft, id, 'draft')
  try {
    await strategyApi.start(id)
  } catch (error) {
    // The answer may have got lost after the start: then it trades, and must not read "Draft".
    if (!(await isRunning(id))) throw error
  }
  markAiRecommendationUsed(draft, id, 'active')
  return id
}

async function isRunning(id: string): Promise<boolean> {
  const reply = await strategyApi.getDetail(id).catch(() => null)
  return normalizeRunStatus(fieldsOf(unwrapData(reply)).value('user_run_status', 'status')) === 'active'
}

async function create(strategy: StrategyToSave): Promise<string> {
  const id = fieldsOf(unwrapData(await strategyApi.create(buildStrategyPayload(strategy)))).id('id')
  if (!id) throw new CallError($tr('index_index_pages_text22'))
  return id
}
