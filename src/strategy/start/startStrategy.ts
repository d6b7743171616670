import {
  ensureExchangeConnected,
  ensureStrategyGuide,
  ensureSurveyForStart,
  ensureTradableBalance,
} from '@/account/gates'
import { showFailure } from '@/api/failure'
import { toast } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { passOnSharedRisk } from '@/strategy/access/sharedRisk'
import { fetchMade } from '@/strategy/ai/madeStrategies'
import type { StrategyCard } from '@/strategy/card/card'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import { showStrategySaveError } from '@/strategy/editing/savePaused'
import { goToMyStrategies } from '@/strategy/tabRequests'
import { confirmLeverageConflict } from './leverageConflict'
import type { StartPlan } from './startPlan'
import type { StartPopups } from './startPopups'
import type { StartSuccessSummary } from './startSummary'

/**
 * A strategy of the library or a draft of the AI, from its card or its own page: the user confirms the settings with
 * which it starts. Like all of these, false when nothing runs: then he has been told why, or has thought better of it.
 */
export const startFromCard = (page: StartPopups, card: StrategyCard) =>
  startStrategy(page, card, async () => (await loadStartPlan()).prepareCardStart(card))

/** A strategy that the user has just set up on a page. */
export const startFromPage = (page: StartPopups, card: StrategyCard, ready: ReadyStart) =>
  startStrategy(page, card, async () => ({ ready }))

/** One of the user's own strategies, with the settings that it has. */
export const startOwn = (page: StartPopups, card: StrategyCard) =>
  startStrategy(page, card, async () => (await import('./ownStart')).prepareOwnStart(card), true)

export const loadStartPlan = () => import('./startPlan')

/** What would start: one of these. */
export interface PreparedStart {
  /** The user has yet to confirm it. */
  plan?: StartPlan
  /** He knows its settings: he has just set it up, or has made it himself. */
  ready?: ReadyStart
  /** It runs already, such as one whose start was answered when the line was gone. */
  running?: StartSuccessSummary
}

/** A start whose settings stand. */
export interface ReadyStart {
  /** Empty for a strategy that is yet to be made. */
  strategyId: string
  strategyName: string
  symbol: string
  leverage: string
  /** A last gate of its own. */
  ensureReady?: () => Promise<boolean>
  /** Saves the settings and starts the strategy. Null when nothing has started, and the user knows why. */
  send: () => Promise<StartSuccessSummary | null>
  /** What the user reads when `send` fails without a reason. */
  failure: string
}

/** The road of every start, from the tap to the success. */
const startStrategy = (
  page: StartPopups,
  card: StrategyCard,
  prepare: () => Promise<PreparedStart>,
  isOwn = false,
): Promise<boolean> =>
  page.oneAtATime(card, async () => {
    if (!(await (isOwn ? passOwnGates() : passFirstGates(page, card)))) return false
    const prepared = await prepare().catch(showUnprepared)
    // Its card hasn't heard of it.
    if (prepared.running) tellStrategyChange({ id: card.id, status: 'active' })
    const started = prepared.running ?? (await confirmAndFinish(page, card, prepared))
    if (started) showSuccess(page, started, isOwn)
    return started !== null
  })

/**
 * What must be in order before a start is set up. Each gate tells the user what is missing, and asks nothing that he
 * has answered before.
 */
async function passFirstGates(page: StartPopups, card: StrategyCard): Promise<boolean> {
  const gates = [
    () => ensureStartable(card),
    ensureStrategyGuide,
    ensureExchangeConnected,
    ensureTradableBalance,
    () => page.campaign.ensureJoined(card),
    () => page.risk.confirmRisk(card),
    () => page.access.ensureAccess(card),
  ]
  for (const pass of gates) {
    if (!(await pass()) || !page.visible.value) return false
  }
  return true
}

/** A draft of the AI that has become a strategy is found among the user's own. */
async function ensureStartable({ id, _syntheticDraft: draft }: StrategyCard): Promise<boolean> {
  if (draft?.aiCacheKey && (await fetchMade(draft.aiCacheKey))) await goToMyStrategies()
  else if (!draft && !id.trim()) toast('index_assistant_pages_text88')
  else return true
  return false
}

/** Nobody is asked about the risk or the author of a strategy that he has made his own. */
const passOwnGates = async () => (await ensureStrategyGuide()) && (await ensureExchangeConnected())

function showUnprepared(error: unknown): PreparedStart {
  showFailure(error, 'strategy_index_pages_text87')
  return {}
}

/**
 * What the user hasn't set up himself he confirms first. The confirmation stays until the strategy runs: after a
 * refusal, or an assessment, he goes on from there.
 */
async function confirmAndFinish(
  { confirmation, visible }: StartPopups,
  { id }: StrategyCard,
  { plan, ready }: PreparedStart,
): Promise<StartSuccessSummary | null> {
  if (ready) return finish(ready)
  // Whoever has gone elsewhere meanwhile isn't followed by a question.
  if (!plan || !visible.value) return null

  let started: StartSuccessSummary | null = null
  let choice = await confirmation.ask(plan)
  while (choice === 'start' && plan.start && !started) {
    started = await finish(plan.start)
    if (!started) choice = await confirmation.askAgain()
  }
  confirmation.open = false
  if (choice === 'editor' && plan.editor) {
    if (plan.isShared) passOnSharedRisk(id)
    await open(plan.editor)
  }
  return started
}

/** The settings stand: the last gates, the save, the start. */
async function finish(start: ReadyStart): Promise<StartSuccessSummary | null> {
  try {
    return (await passLastGates(start)) ? await start.send() : null
  } catch (error) {
    showStrategySaveError(error, start.failure)
    return null
  }
}

/** The user may have been away for an assessment, so the money counts again. */
async function passLastGates({ strategyId, strategyName, symbol, leverage, ensureReady }: ReadyStart) {
  return (
    (await ensureSurveyForStart({ strategyId, strategyName })) &&
    (await ensureTradableBalance()) &&
    (await confirmLeverageConflict(strategyId, symbol, leverage)) &&
    (await ensureReady?.()) !== false
  )
}

function showSuccess(page: StartPopups, started: StartSuccessSummary, isOwn: boolean) {
  // Its card shows it.
  if (isOwn) return toast('strategy_index_pages_text94')
  page.summary.value = started
  page.succeeded.value = true
  // Whoever looks at another tab finds the popup when he comes back.
  if (!page.visible.value) toast('strategy_start_success_title')
}
