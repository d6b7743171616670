import { readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import { withLoading } from '@/platform/dialogs'
import type { PageUrl } from '@/platform/pageTable'
import { aiStart, buildAiStartSettings } from '@/strategy/ai/aiStart'
import type { AiStrategyDraft } from '@/strategy/ai/aiDraft'
import { buildDraftUrl } from '@/strategy/card/detailPage'
import type { StrategyCard } from '@/strategy/card/card'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import { readStrategy } from '@/strategy/settings/form'
import { NOT_CHOSEN } from '@/strategy/settings/options'
import { formatOrderPercent, hasOrderPercent, NO_AMOUNT } from '@/strategy/settings/orderSize'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatCount } from '@/ui/format'
import { loadStartSettings, type StartSettings } from './loadStartSettings'
import { libraryStart } from './libraryStart'
import { isMartingale } from './startConfigUrl'
import {
  BATCH_COSTS,
  buildMartingaleSummary,
  buildRangeGridSummary,
  buildStartSettingRows,
  GRID_BUDGET,
  orderAmountRow,
} from './startSettings'
import type { PreparedStart, ReadyStart } from './startStrategy'

/** A start as the user confirms it. It holds settings of its own: what is shown is what starts. */
export interface StartPlan {
  /** Instead of that for settings that the user hasn't made himself. */
  title?: string
  /** What happens with the strategy. */
  lead: string
  /** How much money goes in; missing where only the strategy's editor tells. */
  amount?: { label: string; value: string; notes: string[] }
  settings: Figure[]
  /** Another user has made the strategy: first the user ticks that he bears its risk. */
  isShared?: boolean
  /** The page where it is set up by hand. */
  editor: PageUrl | ''
  /** What is missing in its settings, for the user. */
  problem?: string
  /** Missing where a start needs the editor. */
  start?: ReadyStart
}

/** What a tap on a card would start. */
export const prepareCardStart = ({
  id,
  title,
  _syntheticDraft: draft,
}: StrategyCard): Promise<PreparedStart> =>
  withLoading('strategy_index_pages_text86', () =>
    draft ? prepareAiStart(draft) : prepareLibraryStart(id, title),
  )

async function prepareLibraryStart(id: string, title: string): Promise<PreparedStart> {
  const settings = await loadStartSettings(id, title)
  const { strategyName, problem, running } = settings
  if (running) {
    tellStrategyChange({ id, status: 'active' })
    return { running }
  }
  const start = problem === null ? libraryStart(id, settings) : undefined
  return { plan: { ...describeStored(settings), lead: leadOf(strategyName, start), start } }
}

async function prepareAiStart(draft: AiStrategyDraft): Promise<PreparedStart> {
  const settings = await buildAiStartSettings(draft)
  const start = settings.problem === null ? aiStart(draft, settings.form) : undefined
  const lead = leadOf(draft.name, start)
  const problem = settings.problem ?? undefined
  return { plan: { ...describe(settings), lead, problem, editor: buildDraftUrl(draft), start } }
}

/** A strategy of the user's own that has never run; what starts it leaves its settings as they are. */
export function planFirstRun(settings: StartSettings, start: ReadyStart): StartPlan {
  const lead = $tr('strategy_start_plan_own', { title: settings.strategyName })
  // Nor does a default, or a mode that the app would save, stand in their place.
  const { order, leverage = '', tradeMode = NOT_CHOSEN } = readStrategy(settings.row).form
  const form = { ...settings.form, leverage, tradeMode, ...(!order && { order: NO_AMOUNT }) }
  return {
    ...describeStored({ ...settings, form }),
    title: 'strategy_start_plan_own_title',
    lead,
    start: settings.problem ? undefined : start,
  }
}

const leadOf = (title: string, start: ReadyStart | undefined) =>
  $tr(start ? 'strategy_index_pages_text37' : 'strategy_start_plan_editor', {
    startConfirmTitle: title,
    title,
  })

type Description = Pick<StartPlan, 'amount' | 'settings'>

/** A strategy that the service has. */
function describeStored(settings: StartSettings) {
  const { engine, editor, isShared, problem } = settings
  const description = isMartingale(engine) ? describeMartingale(settings) : describe(settings)
  return { ...description, editor, isShared, problem: problem || undefined }
}

/** Neither a martingale nor a range grid has one order size, and each closes by limits of its own. */
function describeMartingale({ row }: StartSettings): Description {
  const rows = [...buildMartingaleSummary(row), ...buildRangeGridSummary(row)]
  const amount = rows.find(({ label }) => label === BATCH_COSTS || label === GRID_BUDGET)
  return { amount: amount && { ...amount, notes: [] }, settings: rows.filter((other) => other !== amount) }
}

type PlannedSettings = Pick<StartSettings, 'form' | 'problem'>

function describe({ form, problem }: PlannedSettings): Description {
  const { leverage, order } = form
  const share = hasOrderPercent(order.percent)
    ? $tr('strategy_start_plan_share', { percent: formatOrderPercent(order.percent) })
    : ''
  const label = 'strategy_start_plan_amount'
  const settings = buildStartSettingRows(form)
  // Without a balance the share is all that is known; an amount beside it is an old one.
  if (share && problem !== null) return { amount: { label, value: share, notes: [] }, settings }

  const isMargin = order.mode !== 'base' && order.mode !== 'contracts'
  const position = isMargin ? (readNumber(order.amount) ?? 0) * (readNumber(leverage) ?? 0) : 0
  const traded = position
    ? $tr('strategy_start_plan_position', { leverage, position: formatCount(position) })
    : ''
  const notes = [share, traded].filter((note) => note !== '')
  const amount = orderAmountRow(form)
  // A number of contracts under "puts in" would read as money.
  return { amount: { ...amount, label: order.mode === 'contracts' ? amount.label : label, notes }, settings }
}
