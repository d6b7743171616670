import { getWeexEquity } from '@/account/weexBalance'
import { fieldsOf } from '@/api/fields'
import { compactBody } from '@/api/reply'
import { $tr } from '@/locale'
import { withLoading } from '@/platform/dialogs'
import type { PageUrl } from '@/platform/pageTable'
import type { AiStrategyDraft } from '@/strategy/ai/aiDraft'
import { buildDraftUrl, draftOfCard } from '@/strategy/ai/handedDrafts'
import { startNewsText } from '@/strategy/editing/newsText'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/record/card'
import { rangeGridLeverage } from '@/strategy/record/rangeGrid'
import { rangeGridBudget } from '@/strategy/record/rangeGridAmounts'
import { isMartingale } from '@/strategy/record/strategyKind'
import { cycleCost, readCycle, startSum } from '@/strategy/settings/cycleSum'
import { differingLabels } from '@/strategy/settings/differingFigures'
import { exitSentence, type ExitSentence } from '@/strategy/settings/exitSentence'
import { readStrategy, type StrategyConfigForm } from '@/strategy/settings/form'
import { NO_AMOUNT, type OrderSize } from '@/strategy/settings/orderSize'
import { buildStartUpdate } from '@/strategy/settings/payload'
import {
  buildMartingaleSummary,
  buildRangeGridSummary,
  buildStartSettingRows,
  GRID_BUDGET,
  leverageOf,
} from '@/strategy/settings/shownSettings'
import { exitsOnceSent, hiddenExits, newExits } from '@/strategy/settings/startExits'
import { buildStartFormFromDetail } from '@/strategy/settings/startForm'
import type { Figure } from '@/ui/FigureGrid.vue'
import { aiStart, buildAiStartSettings } from './aiStart'
import { followShare } from './balanceShare'
import { leadToRun } from './libraryRun'
import { libraryStart } from './libraryStart'
import { loadStartSettings, type StartSettings } from './loadStartSettings'
import { isByEarlierTap } from './startForSure'
import type { PreparedStart, ReadyStart } from './startStrategy'

/** What the user confirms before a start. The settings are a copy, so that exactly what is on screen will start. */
export interface StartPlan {
  /** Replaces the usual title if the user hasn't chosen these settings. */
  title?: string
  /** What will happen with the strategy. */
  lead: string
  /** Names the settings that another phone or the author has changed since the user saw them. */
  news?: string
  /** The size of its orders, from which the sheet calculates how much each one puts in. */
  form?: StrategyConfigForm
  /** The leverage behind its results, if they come from a test. */
  testedLeverage?: string
  /** The total amount, for strategies where a single order says little. */
  sum?: { label: string; sum: string; usdt: number | null; note?: string }
  settings: Figure[]
  /** What a signal must pass before a position opens, as a text for the user. */
  filters?: string
  /** Another user has created the strategy. The user must first tick a box to accept its risk. */
  isShared?: boolean
  /** The page where it can be set up by hand. */
  editor: PageUrl | ''
  /** What closes its positions. */
  exits?: ExitSentence
  /** What is missing in its settings, as a text for the user. */
  problem?: string
  /** The user has said yes to all of this. Before that, he has only seen it. */
  agree?: () => void
  /** Undefined if it can only start from the editor. */
  start?: ReadyStart
  /** For when the user has been away: the same with the amounts of now. Null if they haven't changed. */
  renew?: () => Promise<StartPlan | null>
}

/** What a tap on a card would start. */
export const prepareCardStart = (card: StrategyCard): Promise<PreparedStart> =>
  withLoading('strategy_index_pages_text86', () => {
    const draft = draftOfCard(card)
    return draft ? prepareAiStart(draft) : prepareLibraryStart(card.id, card.title)
  })

/** `changed` names what the author has changed since the user saw it. */
async function prepareLibraryStart(
  id: string,
  title: string,
  seen?: object,
  changed: string[] = [],
): Promise<PreparedStart> {
  const settings = await loadStartSettings(id, title)
  const { strategyName, hasOwnEditor, problem, run, row } = settings
  const canStart = !hasOwnEditor && problem === null
  const startWith = (form: StrategyConfigForm) =>
    libraryStart(id, { ...settings, form }, (labels) => prepareLibraryStart(id, title, row, labels))
  if (run) {
    // An empty account may have left an order without its amount.
    const isReady = canStart && settings.form.order.amount !== ''
    return isReady && isByEarlierTap(id, run) ? { ready: startWith(settings.form) } : leadToRun(id, run)
  }
  const lead = leadOf(strategyName, canStart)
  const news = startNewsText([
    ...new Set([...differingLabels(asStarted(row), asStarted(seen ?? row)), ...changed]),
  ])
  const plan = { ...(await describeStored(settings)), lead, news }
  return { plan: canStart ? followShare(plan, settings.form, startWith) : plan }
}

/** With the defaults that a start adds to the record, because the user has seen them too. */
const asStarted = (row: object) => ({
  ...buildStartUpdate(buildStartFormFromDetail(row).form, row),
  ...compactBody(row),
})

async function prepareAiStart(draft: AiStrategyDraft): Promise<PreparedStart> {
  const { form, problem } = await buildAiStartSettings(draft)
  const canStart = problem === null
  const about = { ...describe(form), lead: leadOf(draft.name, canStart), editor: buildDraftUrl(draft) }
  const startWith = (now: StrategyConfigForm) => aiStart(draft, now)
  return { plan: canStart ? followShare(about, form, startWith) : { ...about, problem } }
}

/** For one of the user's own strategies. `start` starts it without changing its settings. */
export async function planOwnRun(
  settings: StartSettings,
  start: ReadyStart,
  news: string[],
): Promise<StartPlan> {
  // The strategy is the user's own, and so is its status.
  const isFirst = normalizeStrategyCard(settings.row).runtime.status === 'draft'
  // This start saves nothing: the sheet shows only the strategy's own settings, not defaults, or a mode that a save would choose.
  const own = readStrategy(settings.row).form
  const symbol = own.symbol ? settings.form.symbol : ''
  const order = orderAsItIs(own.order, settings.form.order)
  const exits = hiddenExits(settings.row)
  const form = { ...settings.form, ...own, ...exits, symbol, leverage: own.leverage ?? '', order }
  const { opensNothing, ...description } = await describeStored({ ...settings, form })
  // A resume may be for the exits of a position that is still open.
  const canStart = !settings.problem && !(isFirst && opensNothing)
  const leads = isFirst ? 'strategy_start_plan_own' : 'strategy_start_plan_own_again'
  const plan = {
    ...description,
    title: 'strategy_start_plan_own_title',
    lead: $tr(canStart ? leads : 'strategy_start_plan_own_not', { title: settings.strategyName }),
    news: startNewsText(news),
  }
  if (!canStart) return plan
  // A resume may close a position without any money.
  return isFirst && description.form ? followShare(plan, description.form, () => start) : { ...plan, start }
}

/** The order trades the amount that a share came to when it was set, not what it comes to now. */
function orderAsItIs(own: OrderSize | undefined, now: OrderSize): OrderSize {
  if (!own) return NO_AMOUNT
  return own.amount ? { ...own, percent: '' } : now
}

const leadOf = (title: string, canStart: boolean) =>
  $tr(canStart ? 'strategy_index_pages_text37' : 'strategy_start_plan_editor', {
    startConfirmTitle: title,
    title,
  })

interface Description extends Pick<StartPlan, 'form' | 'sum' | 'settings' | 'exits'> {
  /** Its limits keep it from opening any position. */
  opensNothing?: boolean
}

/** A strategy that the service already has. */
async function describeStored(settings: StartSettings) {
  const { engine, editor, isShared, problem, row, testedLeverage } = settings
  const description = isMartingale(engine)
    ? await describeMartingale(settings)
    : describe(settings.form, exitsOnceSent(settings.form, row))
  return { ...description, testedLeverage, editor, isShared, problem: problem || undefined }
}

const describe = (form: StrategyConfigForm, exits = newExits(form)): Description => ({
  form,
  settings: buildStartSettingRows({ ...form, ...exits }, exits.tpSlMode),
  exits: exitSentence(form, exits),
})

/** Martingales and range grids have no single order size, and they close by limits of their own. */
async function describeMartingale({ row, testedLeverage }: StartSettings): Promise<Description> {
  const grid = buildRangeGridSummary(row)
  const budget = grid.find(({ label }) => label === GRID_BUDGET)
  if (budget) {
    const config = fieldsOf(row).value('martingale_config')
    const sum = [budget.value, rangeGridLeverage(config)].filter(Boolean).join(' · ')
    return {
      sum: { label: GRID_BUDGET, sum, usdt: rangeGridBudget(config) },
      settings: grid.filter((other) => other !== budget),
    }
  }
  const cycle = readCycle(fieldsOf(row).record('martingale_config'))
  const equity = cycle.isShare ? await getWeexEquity().catch(() => null) : null
  const leverage = { leverage: leverageOf(row), tested: testedLeverage }
  return {
    sum: startSum(cycle, equity, leverage),
    settings: buildMartingaleSummary(row),
    opensNothing: cycleCost(cycle, equity).isCapped,
  }
}
