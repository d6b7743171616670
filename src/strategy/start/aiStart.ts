import { CallError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { buildAiCacheKey } from '@/strategy/ai/aiCache'
import { buildAiStartForm, type AiStrategyDraft } from '@/strategy/ai/aiDraft'
import { fetchMade } from '@/strategy/ai/renewMade'
import { createOnce, rowsNamed } from '@/strategy/editing/createOnce'
import { hasSettings } from '@/strategy/editing/hasSettings'
import { changeForSure } from '@/strategy/record/changeForSure'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { madeOf, noteMade } from '@/strategy/record/madeStrategies'
import { readOwnRunStatus } from '@/strategy/record/runStatus'
import { differingLabels } from '@/strategy/settings/differingFigures'
import type { StrategyConfigForm } from '@/strategy/settings/form'
import { knownSymbols, pairProblem, takenMode } from '@/strategy/settings/openSymbols'
import { buildStrategyPayload } from '@/strategy/settings/payload'
import { sizeOrders } from './balanceShare'
import { leadToRun } from './libraryRun'
import { planOwnStart } from './ownStart'
import { START } from './startForSure'
import type { PreparedStart, ReadyStart } from './startStrategy'
import { summarizeStart } from './startSummary'

interface AiStartSettings {
  form: StrategyConfigForm
  /** Why the draft can't start like this, as a text for the user; null if it can. */
  problem: string | null
}

/** The settings with which a draft would start, including the size of its orders. */
export async function buildAiStartSettings(draft: AiStrategyDraft): Promise<AiStartSettings> {
  const form = buildAiStartForm(draft)
  const pairs = await knownSymbols()
  form.tradeMode = takenMode(pairs, form)
  const wrongSetting = await sizeOrders(form)
  const problem = pairProblem(pairs, form.symbol)
    ? $tr('strategy_start_plan_pair_gone', { pair: form.symbol })
    : wrongSetting
  return { form, problem }
}

/** Creates the user's strategy from a draft, and starts it with the settings on screen. */
export function aiStart(draft: AiStrategyDraft, form: StrategyConfigForm): ReadyStart {
  const { name, description, tags, engine } = draft
  const { symbol, leverage } = form
  const strategy = { ...form, name, description: description || name, tags, filters: [], engine }
  const body = buildStrategyPayload({ ...strategy, source: 'ai_generated' })
  return {
    strategyId: '',
    strategyName: name,
    symbol,
    leverage,
    async lookAgain(isWanted) {
      const key = buildAiCacheKey(draft)
      if (madeOf(key)) return findChanged(key, name, body)
      const id = await findRun(name, form)
      if (!id || !isWanted()) return null
      noteMade(key, { id, status: 'active' })
      return leadToRun(id, 'active')
    },
    async send() {
      const id = await createAndStart(draft, body)
      return summarizeStart(id, { strategyName: name, form })
    },
    async find() {
      const id = await findRun(name, form)
      if (!id) return null
      noteMade(buildAiCacheKey(draft), { id, status: 'active' })
      return summarizeStart(id, { strategyName: name, form })
    },
    failure: 'index_index_pages_text24',
  }
}

/**
 * If the answer to an earlier start was lost, the user may have found the new strategy in his list and started it
 * there, with settings of his own.
 */
async function findRun(name: string, { symbol, period }: StrategyConfigForm): Promise<string> {
  const same = { name, symbol, timeframe: period }
  const rows = await rowsNamed(name)
  const run = rows.find(
    (row) => readOwnRunStatus(row) === 'active' && hasSettings(row, same, { isNew: true }),
  )
  return fieldsOf(run).id('id')
}

/** If a start has failed before, another phone may have changed the new strategy since. Then the user sees that first. */
async function findChanged(key: string, title: string, sent: object): Promise<PreparedStart | null> {
  const made = await fetchMade(key)
  if (!made || made.status === 'active') return null
  // The record may leave out what was sent as its default.
  const news = differingLabels(sent, unwrapData(await fetchStrategy(made.id)) as object)
  return news.length ? planOwnStart({ id: made.id, title }, news) : null
}

/** If a start has failed before, the strategy already exists: a second one would trade alongside it. */
async function createAndStart(
  draft: AiStrategyDraft,
  body: ReturnType<typeof buildStrategyPayload>,
): Promise<string> {
  const key = buildAiCacheKey(draft)
  const made = await fetchMade(key)
  const id = made?.id ?? (await createOnce(body, START))
  if (!id) throw new CallError($tr('index_index_pages_text22'))
  if (made?.status === 'active') return id
  noteMade(key, { id, status: 'draft' })
  await changeForSure(id, 'active', () => strategyApi.start(id))
  return id
}
