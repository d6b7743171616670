import { ensureExchangeConnected, ensureStrategyGuide, ensureTradableBalance } from '@/account/gates'
import { hasLostAccount } from '@/account/weexConnection'
import type { EnsureJoined } from '@/activity/campaignJoin'
import { showFailure } from '@/api/failure'
import { wasRefused } from '@/api/lostAnswer'
import { UnansweredError } from '@/api/sendForSure'
import { getToken } from '@/api/session'
import { $tr } from '@/locale'
import { toast, withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { steadyNow } from '@/platform/steadyClock'
import { beginAttempt } from '@/session/attempt'
import { useExchangeStore } from '@/session/venue'
import { passOnSharedRisk } from '@/strategy/access/sharedRisk'
import { fetchMade } from '@/strategy/ai/renewMade'
import { showStrategySaveError } from '@/strategy/editing/saveFailure'
import { isByUser } from '@/strategy/record/accessCode'
import type { StrategyCard } from '@/strategy/record/card'
import { whereDeleted } from '@/strategy/record/deletions'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { wasSentSince } from '@/strategy/record/urgentCalls'
import { goToMyStrategies } from '@/strategy/tabRequests'
import { PATIENCE } from '@/ui/useIsSlow'
import { leadToRun } from './libraryRun'
import type { LastAnswers } from './lastGates'
import type { StartPlan } from './startPlan'
import type { StartPopups } from './startPopups'
import type { StartSuccessSummary } from './startSummary'
import type { StartTurn } from './useStartTurns'

/**
 * Starts a library strategy or a draft by the AI, from its card. The user sees its settings before he needs money, the
 * guide or an assessment, and confirms them. Like all of these, it returns false if nothing runs: then a message has
 * said why, or the user has cancelled.
 */
export const startFromCard = (page: StartPopups, card: StrategyCard) =>
  startStrategy(page, card, async () => (await loadStartPlan()).prepareCardStart(card))

/** The same from its own page, which has shown how it trades: there, what is missing comes first. */
export const startFromDetail = (page: StartPopups, card: StrategyCard) =>
  startStrategy(page, card, async () => (await loadStartPlan()).prepareCardStart(card), 'detail')

/** Starts a strategy that the user has just set up on a page. */
export async function startFromPage(
  page: StartPopups,
  card: StrategyCard,
  ready: ReadyStart,
): Promise<boolean> {
  // Its settings are final, so the last gates can ask while the first ones do.
  const steps = getToken() ? await loadLastSteps().catch(() => null) : null
  const answers = steps?.readForLastGates(ready)
  return startStrategy(page, card, async () => ({ ready: { ...ready, answers } }), 'page')
}

/** Starts one of the user's own strategies, with the settings that it has. */
export const startOwn = (page: StartPopups, card: StrategyCard) =>
  startStrategy(page, card, async () => (await import('./ownStart')).prepareOwnStart(card), 'own')

export const loadStartPlan = () => import('./startPlan')
const loadLastSteps = () => import('./lastSteps')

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
  /** What its last gates have asked already. */
  answers?: LastAnswers
  /** Reads what only this kind of start needs, and gives its gate. */
  readGate?: () => Promise<() => Promise<boolean>>
  /** Then it may start without money: its signals have to close what is open. */
  holdsPosition?: () => Promise<boolean>
  /**
   * Reads the strategy again, right before it starts: another phone or its author may have changed what the user has
   * seen. Null if all is the same. Otherwise nothing starts, and the user goes on from there, unless it isn't `isWanted`
   * any more. Rejects if nobody knows.
   */
  lookAgain?: (isWanted: () => boolean) => Promise<PreparedStart | null>
  /** Saves the settings and starts the strategy. Null if nothing has started and the user knows why. */
  send: () => Promise<StartSuccessSummary | null>
  /** If nobody knows what has come of that: what runs by now, or null. Rejects if the service doesn't say. */
  find: () => Promise<StartSuccessSummary | null>
  /** The text for the user if `send` fails without a reason. */
  failure: string
}

/** Where the user starts it: from its card, from its own page, from the page where he has set it up, or as his own. */
type Kind = 'card' | 'detail' | 'page' | 'own'

/** A start on its way. */
interface Course {
  page: StartPopups
  card: StrategyCard
  kind: Kind
  turn: StartTurn
  /** Whether the user has closed all that the strategy holds since his tap. */
  hasClosed: () => boolean
  /** Lets users join the campaign first if the start would cost them that. */
  ensureJoined: EnsureJoined
}

/** What has come of a try. None of these if nothing runs, and the user knows why. */
interface Outcome {
  started?: StartSuccessSummary
  /** It wasn't as the user had seen it. */
  changed?: PreparedStart
  /** Nobody knows whether it runs. The user has been told where to look. */
  lost?: ReadyStart
}

async function startStrategy(
  page: StartPopups,
  card: StrategyCard,
  prepare: () => Promise<PreparedStart>,
  kind: Kind = 'card',
): Promise<boolean> {
  const since = steadyNow()
  const hasClosed = () => wasSentSince(card, 'close', since)
  const outcome = await page.turns.oneAtATime(card, (turn) => {
    const pass = () => passAllSteps({ page, card, kind, turn, hasClosed }, prepare)
    return kind === 'page' ? page.turns.whileAwaited(turn, pass) : pass()
  })
  const { started, lost } = outcome ?? {}
  if (lost) void (await loadLastSteps()).followLost(card, lost, hasClosed)
  if (started && hasClosed()) void (await loadLastSteps()).tellAfterClosing(started)
  return started !== undefined
}

/** All steps of every start, in order, from the tap to the success. */
async function passAllSteps(
  tap: Omit<Course, 'ensureJoined'>,
  prepare: () => Promise<PreparedStart>,
): Promise<Outcome> {
  const { page, card, kind } = tap
  // After a link, the app may not know yet that the user trades at Bitget. The popups say where this strategy does.
  void useExchangeStore().ensureProfileSynced()
  // Of the own strategies, only a first run can cost users the campaign.
  const isResumed = kind === 'own' && card.runtime.status !== 'draft'
  const ensureJoined = isResumed ? async () => true : page.campaign.expectCampaign(card)
  const course = { ...tap, ensureJoined }
  if (!(await (kind === 'own' ? passOwnGates : passFirstGates)(course))) return {}
  const prepared = await page.access
    // Once the user has agreed, no more code is needed: the line may be down by then.
    .withAccess(card, async () => (await Promise.all([prepare(), loadLastSteps()]))[0])
    .catch((error) => showUnprepared(card, error))
  const outcome = await confirmAndFinish(course, prepared ?? {})
  if (outcome.started) {
    page.campaign.noteStart()
    if (!tap.hasClosed()) showSuccess(course, outcome.started)
  }
  return outcome
}

/**
 * What must be in order before a start is set up. Each gate tells the user what is missing, and never repeats a
 * question that has been answered.
 */
async function passFirstGates({ page, card, kind, ensureJoined }: Course): Promise<boolean> {
  const isCard = kind === 'card'
  const gates = [
    () => ensureStartable(card),
    () => isCard || ensureStrategyGuide(),
    () => ensureExchangeConnected(),
    () => isCard || ensureTradableBalance(),
    () => isCard || ensureJoined(),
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
const passOwnGates = async ({ ensureJoined }: Course): Promise<boolean> =>
  (await ensureStrategyGuide()) && (await ensureExchangeConnected()) && ensureJoined()

function showUnprepared({ id }: StrategyCard, error: unknown): PreparedStart {
  // It may have been deleted on another phone: then its cards go.
  tellStrategyChange({ id })
  showFailure(error, 'strategy_index_pages_text87')
  return {}
}

async function confirmAndFinish(course: Course, { plan, ready }: PreparedStart): Promise<Outcome> {
  if (!course.turn.attempt.isOpen()) return {}
  // If the user has gone elsewhere in the meantime, no question follows.
  const isLeft = plan && !course.page.visible.value
  if (isLeft && plan.news) toast(plan.news)
  const outcome: Outcome = ready
    ? await finish(course, ready)
    : plan && !isLeft
      ? await askUser(course, plan)
      : {}
  return outcome.changed ? confirmAndFinish(course, outcome.changed) : outcome
}

/**
 * Users confirm any settings that they haven't just chosen themselves. The confirmation stays open until the strategy
 * runs, or may be running, so that they can go on from there after a refusal or an assessment. If that takes long, they
 * can close it.
 */
async function askUser(course: Course, plan: StartPlan): Promise<Outcome> {
  const { id } = course.card
  const { confirmation, turns } = course.page
  let outcome: Outcome = {}
  let choice = await confirmation.ask(plan)
  // Its amounts may be newer by now.
  let shown = confirmation.plan ?? plan
  while (choice === 'start' && shown.start) {
    const { start, agree } = shown
    agree?.()
    outcome = await turns.whileAwaited(course.turn, () => finish(course, start))
    // By now, it may be asking about another strategy.
    if (course.turn.isLeft) return outcome
    if (outcome.started || outcome.changed || outcome.lost || whereDeleted(id)) break
    choice = await confirmation.askAgain()
    shown = confirmation.plan ?? plan
  }
  // Otherwise the new settings take the place of the old ones.
  if (!outcome.changed?.plan) confirmation.open = false
  if (choice === 'editor' && plan.editor) {
    if (plan.isShared) passOnSharedRisk(id)
    await open(plan.editor)
  }
  return outcome
}

/**
 * The settings are final. What is left: the last gates, a last look, saving, and starting. Without an answer, a gate lets
 * the user pass, because the service decides; the last look ends the start, and he reads why. What is sent after that is
 * looked for: he hears that it was done, that it wasn't, or that nobody knows yet, and then the result later.
 */
async function finish(course: Course, start: ReadyStart): Promise<Outcome> {
  const { page, card, turn } = course
  const attempt = (turn.attempt = beginAttempt())
  const isSlow = new Promise<void>((resolve) => setTimeout(resolve, PATIENCE))

  const { isOpen } = attempt

  async function send(): Promise<Outcome> {
    const { passLastGates, leaveLost } = await loadLastSteps()
    leaveLost(card)
    if (!(await passLastGates(start, isOpen)) || !(await course.ensureJoined(isOpen))) return {}
    const changed = await start.lookAgain?.(isOpen)
    if (changed) return { changed }
    if (!page.turns.maySend(turn)) return {}
    const sent = start.send()
    // The card of an own strategy says it.
    if (course.kind !== 'own') void showStarting(Promise.race([sent, isSlow]))
    return { started: (await sent) ?? undefined }
  }
  /** Who has called it off isn't asked for a new code. */
  const sendIfWanted = () =>
    send().catch((error): Outcome => {
      if (isOpen()) throw error
      return {}
    })
  try {
    return (await attempt.run(page.access.withAccess(card, sendIfWanted))) ?? {}
  } catch (error) {
    // Who has closed everything since doesn't want it any more.
    if (course.hasClosed() && wasRefused(error)) return {}
    showStrategySaveError(error, start.failure, page.turns.isLate(turn) ? start.strategyName : '')
    if (error instanceof UnansweredError && !error.isTold) return { lost: start }
    // It was there at the first gates. The user is offered to connect it again.
    if (!turn.isLeft && (await hasLostAccount(error))) await ensureExchangeConnected()
    return {}
  }
}

const showStarting = (work: Promise<unknown>) =>
  withLoading('strategy_start_strategy_pages_text12', () => work.catch(() => {}))

function showSuccess({ page, kind, turn }: Course, started: StartSuccessSummary) {
  const late = $tr('strategy_start_late', { title: started.strategy_name })
  // A toast is enough, because its card shows the rest.
  if (kind === 'own') return toast(page.turns.isLate(turn) ? late : 'strategy_index_pages_text94')
  // Other settings than the user's last ones take more than a message.
  if (turn.isLeft && !started.earlier?.length) return toast(late)
  page.summary.value = started
  page.succeeded.value = true
  // If the user is looking at another tab, the popup is there on return.
  if (!page.visible.value) toast('strategy_start_success_title')
}
