import { CallError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { toast, withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { findMadeStrategy, markAiRecommendationUsed } from './usedRecommendations'
import { buildDraftUrl } from '@/strategy/card/detailPage'
import { buildAiStartForm, type AiStrategyDraft } from './aiDraft'
import { ensureExchangeConnected, ensureSurveyForStart, ensureTradableBalance } from '@/account/gates'
import { normalizeRunStatus } from '@/strategy/card/runStatus'
import { confirmLeverageConflict } from '@/strategy/start/leverageConflict'
import type { StrategyConfigForm } from '@/strategy/settings/form'
import { buildStrategyPayload, type StrategyToSave } from '@/strategy/settings/payload'
import { resolvePercentOrderAmount } from '@/strategy/settings/percentSizing'
import { STARTING, type QuickStartOptions, type QuickStartResult } from '@/strategy/start/quickStart'
import { validateStartForm } from '@/strategy/settings/startForm'
import { startOnce } from '@/strategy/start/startOnce'
import { buildStartSuccessSummary } from '@/strategy/start/startSave'

interface AiStartOptions extends Pick<QuickStartOptions, 'checkLeverage' | 'onSuccessData'> {
  /** Notes at the service that the strategy is the AI's. */
  source?: 'ai_generated'
  /** The settings that the user has seen and agreed to. */
  settings?: AiStartSettings
}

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

/** Makes a strategy of a draft for the user and starts it, after every gate. */
export function startAiStrategy(
  draft: AiStrategyDraft,
  { source, settings, checkLeverage, onSuccessData }: AiStartOptions = {},
): Promise<QuickStartResult> {
  return startOnce(async () => {
    if (!(await ensureExchangeConnected())) return 'need_weex'
    // Without the strategy: the service doesn't have it yet, so it can't be taken up after the assessment.
    if (!(await ensureSurveyForStart())) return 'need_survey'
    if (!(await ensureTradableBalance())) return 'need_balance'

    const { form, problem } = settings?.problem === null ? settings : await buildAiStartSettings(draft)
    if (problem !== null) {
      toast(problem)
      await open(buildDraftUrl(draft))
      return 'need_wizard'
    }
    if (checkLeverage && !(await confirmLeverageConflict('', form.symbol, form.leverage))) return 'error'

    const { name, description, tags, engine } = draft
    const strategy = { ...form, name, description: description || name, tags, filters: [], engine, source }
    const id = await withLoading(STARTING, () => createAndStart(draft, strategy))
    onSuccessData?.(buildStartSuccessSummary(id, strategy))
    return 'ok'
  }, 'index_index_pages_text24')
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
