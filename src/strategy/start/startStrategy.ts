import {
  ensureExchangeConnected,
  ensureStrategyGuide,
  ensureSurveyForStart,
  ensureTradableBalance,
} from '@/account/gates'
import { fetchSurveyStatus } from '@/account/survey'
import { getTradableBalance, type WeexBalance } from '@/account/weexBalance'
import { hasLostAccount } from '@/account/weexConnection'
import { showFailure } from '@/api/failure'
import { toast } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { useExchangeStore } from '@/session/venue'
import { passOnSharedRisk } from '@/strategy/access/sharedRisk'
import { fetchMade } from '@/strategy/ai/renewMade'
import { showStrategySaveError } from '@/strategy/editing/saveFailure'
import { isByUser } from '@/strategy/record/accessCode'
import type { StrategyCard } from '@/strategy/record/card'
import { whereDeleted } from '@/strategy/record/deletions'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { goToMyStrategies } from '@/strategy/tabRequests'
import { leadToRun } from './libraryRun'
import type { StartPlan } from './startPlan'
import type { StartPopups } from './startPopups'
import type { StartSuccessSummary } from './startSummary'

/**
 * Starts a library strategy or a draft by the AI, from its card or its own page. The user first confirms its settings.
 * Like all of these, it returns false if nothing runs: then a message has said why, or the user has cancelled.
 */
export const startFromCard = (page: StartPopups, card: StrategyCard) =>
  startStrategy(page, card, async () => (await loadStartPlan()).prepareCardStart(card))

/** Starts a strategy that the user has just set up on a page. */
export const startFromPage = (page: StartPopups, card: StrategyCard, ready: ReadyStart) =>
  startStrategy(page, card, async () => ({ ready }))

/** Starts one of the user's own strategies, with the settings that it has. */
export const startOwn = (page: StartPopups, card: StrategyCard) =>
  startStrategy(page, card, async () => (await import('./ownStart')).prepareOwnStart(card), true)

export const loadStartPlan = () => import('./startPlan')
const loadConflicts = () => import('./leverageConflict')

/** What is about to start: one of these. If it is empty, nothing starts, and the user knows why. */
export interface PreparedStart {
  /** The user still has to confirm it. */
  plan?: StartPlan
  /** The user knows its settings, having just set it up or created it. */
  ready?: ReadyStart
}

/** A start whose settings are final. */
export interface ReadyStart {
  /** Empty for a strategy that hasn't been created yet. */
  strategyId: string
  strategyName: string
  symbol: string
  leverage: string
  /** Reads what only this kind of start needs, and gives its gate. */
  readGate?: () => Promise<() => Promise<boolean>>
  /** Then it may start without money: its signals have to close what is open. */
  holdsPosition?: () => Promise<boolean>
  /**
   * Reads the strategy again, right before it starts: another phone or its author may have changed what the user has
   * seen. Null if all is the same. Otherwise nothing starts, and the user goes on from there. Rejects if nobody knows.
   */
  lookAgain?: () => Promise<PreparedStart | null>
  /** Saves the settings and starts the strategy. Null if nothing has started and the user knows why. */
  send: () => Promise<StartSuccessSummary | null>
  /** The text for the user if `send` fails without a reason. */
  failure: string
}

/** A start on its way. */
interface Attempt {
  page: StartPopups
  card: StrategyCard
  /** Lets users join the campaign first if the start would cost them that. */
  ensureJoined: () => Promise<boolean>
}

/** All steps of every start, in order, from the tap to the success. */
const startStrategy = (
  page: StartPopups,
  card: StrategyCard,
  prepare: () => Promise<PreparedStart>,
  isOwn = false,
): Promise<boolean> =>
  page.oneAtATime(card, async () => {
    // After a link, the app may not know yet that the user trades at Bitget. The popups say where this strategy does.
    void useExchangeStore().ensureProfileSynced()
    // Of the own strategies, only a first run can cost users the campaign.
    const isResumed = isOwn && card.runtime.status !== 'draft'
    const ensureJoined = isResumed ? async () => true : page.campaign.expectCampaign(card)
    const attempt = { page, card, ensureJoined }
    if (!(await (isOwn ? passOwnGates : passFirstGates)(attempt))) return false
    const prepared = await page.access
      // Once the user has agreed, no more code is needed: the line may be down by then.
      .withAccess(card, async () => (await Promise.all([prepare(), loadConflicts()]))[0])
      .catch((error) => showUnprepared(card, error))
    const started = await confirmAndFinish(attempt, prepared ?? {})
    if (!started) return false
    page.campaign.noteStart()
    showSuccess(page, started, isOwn)
    return true
  })

/**
 * What must be in order before a start is set up. Each gate tells the user what is missing, and never repeats a
 * question that has been answered.
 */
async function passFirstGates({ page, card, ensureJoined }: Attempt): Promise<boolean> {
  const gates = [
    () => ensureStartable(card),
    ensureStrategyGuide,
    ensureExchangeConnected,
    ensureTradableBalance,
    ensureJoined,
    () => page.risk.confirmRisk(card),
    () => page.access.ensureAccess(card),
  ]
  for (const pass of gates) {
    if (!(await pass()) || !page.visible.value) return false
  }
  return true
}

/** What the user has already made of the strategy, or of a draft by the AI, is among the own strategies. */
async function ensureStartable(card: StrategyCard): Promise<boolean> {
  const { id, userRunStatus, _syntheticDraft: draft } = card
  if (draft) {
    if (!draft.aiCacheKey || !(await fetchMade(draft.aiCacheKey))) return true
    await goToMyStrategies()
  } else if (!id.trim()) toast('index_assistant_pages_text88')
  else if (userRunStatus === 'paused' && !isByUser(card)) await leadToRun(id, userRunStatus)
  else return true
  return false
}

/** For their own strategies, users aren't asked again about the risk or the author. */
const passOwnGates = async ({ ensureJoined }: Attempt): Promise<boolean> =>
  (await ensureStrategyGuide()) && (await ensureExchangeConnected()) && ensureJoined()

function showUnprepared({ id }: StrategyCard, error: unknown): PreparedStart {
  // It may have been deleted on another phone: then its cards go.
  tellStrategyChange({ id })
  showFailure(error, 'strategy_index_pages_text87')
  return {}
}

/** What has come of a try. Neither of these if nothing runs, and the user knows why. */
interface Outcome {
  started?: StartSuccessSummary
  /** It wasn't as the user had seen it. */
  changed?: PreparedStart
}

async function confirmAndFinish(
  attempt: Attempt,
  { plan, ready }: PreparedStart,
): Promise<StartSuccessSummary | undefined> {
  // If the user has gone elsewhere in the meantime, no question follows.
  const isLeft = plan && !attempt.page.visible.value
  if (isLeft && plan.news) toast(plan.news)
  const { started, changed }: Outcome = ready
    ? await finish(attempt, ready)
    : plan && !isLeft
      ? await askUser(attempt, plan)
      : {}
  return changed ? confirmAndFinish(attempt, changed) : started
}

/**
 * Users confirm any settings that they haven't just chosen themselves. The confirmation stays open until the strategy
 * runs, so that they can go on from there after a refusal or an assessment.
 */
async function askUser(attempt: Attempt, plan: StartPlan) {
  const { id } = attempt.card
  const { confirmation } = attempt.page
  let outcome: Outcome = {}
  let choice = await confirmation.ask(plan)
  while (choice === 'start' && plan.start) {
    plan.agree?.()
    outcome = await finish(attempt, plan.start)
    if (outcome.started || outcome.changed || whereDeleted(id)) break
    choice = await confirmation.askAgain()
  }
  // Otherwise the new settings take the place of the old ones.
  if (!outcome.changed?.plan) confirmation.open = false
  if (choice === 'editor' && plan.editor) {
    if (plan.isShared) passOnSharedRisk(id)
    await open(plan.editor)
  }
  return outcome
}

/** The settings are final. What is left: the last gates, a last look, saving, and starting. */
async function finish({ page, card, ensureJoined }: Attempt, start: ReadyStart): Promise<Outcome> {
  async function send(): Promise<Outcome> {
    if (!(await passLastGates(start)) || !(await ensureJoined())) return {}
    const changed = await start.lookAgain?.()
    return changed ? { changed } : { started: (await start.send()) ?? undefined }
  }
  try {
    return (await page.access.withAccess(card, send)) ?? {}
  } catch (error) {
    showStrategySaveError(error, start.failure)
    // It was there at the first gates. The user is offered to connect it again.
    if (await hasLostAccount(error)) await ensureExchangeConnected()
    return {}
  }
}

/**
 * The user may have been away for an assessment, so the balance is checked again. All is read at once, because on a slow
 * line each reply takes seconds; questions follow one by one.
 */
async function passLastGates(start: ReadyStart): Promise<boolean> {
  const { strategyId, strategyName, symbol, leverage } = start
  const { findLeverageConflicts, confirmLeverageConflict } = await loadConflicts()
  const survey = fetchSurveyStatus()
  const balance = neededBalance(start)
  const [conflicts, ensureReady] = await Promise.all([
    findLeverageConflicts(strategyId, symbol, leverage),
    start.readGate?.(),
    survey,
    balance,
  ])
  return (
    (await ensureSurveyForStart({ strategyId, strategyName }, survey)) &&
    (await ensureTradableBalance(balance)) &&
    (await confirmLeverageConflict(symbol, conflicts)) &&
    (await ensureReady?.()) !== false
  )
}

/** Null if nobody knows it, or if it doesn't matter. */
async function neededBalance({ holdsPosition }: ReadyStart): Promise<WeexBalance | null> {
  const balance = await getTradableBalance().catch(() => null)
  return balance && (balance.available > 0 || !(await holdsPosition?.())) ? balance : null
}

function showSuccess(page: StartPopups, started: StartSuccessSummary, isOwn: boolean) {
  // A toast is enough, because its card shows the rest.
  if (isOwn) return toast('strategy_index_pages_text94')
  page.summary.value = started
  page.succeeded.value = true
  // If the user is looking at another tab, the popup is there on return.
  if (!page.visible.value) toast('strategy_start_success_title')
}
