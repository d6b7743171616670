import { fieldsOf, readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import { normalizeMarketPair } from '@/market/pair'
import type { PageUrl } from '@/platform/pageTable'
import type { AiStrategyDraft } from '@/strategy/ai/aiDraft'
import { buildDraftUrl } from '@/strategy/card/detailPage'
import { buildAiStartSettings, startAiStrategy } from '@/strategy/ai/aiStart'
import type { StrategyCard } from '@/strategy/card/card'
import { normalizeStrategyForm } from '@/strategy/settings/form'
import { formatOrderPercent, hasOrderPercent } from '@/strategy/settings/orderSize'
import { rangeGridSymbols } from '@/strategy/settings/rangeGrid'
import { formatCount } from '@/ui/format'
import { loadStartSettings, type StartSettings } from './loadStartSettings'
import { quickStartStrategy } from './quickStart'
import { isMartingale } from './startConfigUrl'
import type { StartSuccessSummary } from './startSave'
import {
  BATCH_COSTS,
  buildMartingaleSummary,
  buildStartSettingRows,
  orderAmountRow,
  type TradeSettingRow,
} from './startSettings'

/** A start as the user confirms it. It holds settings of its own: what is shown is what starts. */
export interface StartPlan {
  /** What happens with the strategy. */
  lead: string
  /** How much money goes in; missing where only the strategy's editor tells. */
  amount?: { label: string; value: string; notes: string[] }
  settings: TradeSettingRow[]
  /** The page where it is set up by hand. */
  editor: PageUrl | ''
  /** Missing where a start needs the editor. */
  start?: (succeed: (summary: StartSuccessSummary) => void) => Promise<unknown>
}

/** Nothing to confirm when the strategy runs already: then its success is told. */
export async function planLibraryStart(
  { id, title }: StrategyCard,
  succeed: (summary: StartSuccessSummary) => void,
): Promise<StartPlan | null> {
  const settings = await loadStartSettings(id, title)
  if (settings.running) {
    succeed(settings.running)
    return null
  }
  const { strategyName, engine, editor } = settings
  if (isMartingale(engine)) {
    return {
      lead: $tr('strategy_start_plan_editor', { title: strategyName }),
      ...describeMartingale(settings),
      editor,
    }
  }
  return {
    lead: leadOf(strategyName),
    ...describe(settings),
    editor,
    start: (onSuccessData) =>
      quickStartStrategy({
        strategyId: id,
        fallbackName: title,
        settings,
        checkLeverage: true,
        navigateToMine: false,
        onSuccessData,
      }),
  }
}

export async function planAiStart(draft: AiStrategyDraft): Promise<StartPlan> {
  const settings = await buildAiStartSettings(draft)
  return {
    lead: leadOf(draft.name),
    ...describe(settings),
    editor: buildDraftUrl(draft),
    start: (onSuccessData) =>
      startAiStrategy(draft, { source: 'ai_generated', settings, checkLeverage: true, onSuccessData }),
  }
}

type Description = Pick<StartPlan, 'amount' | 'settings'>

function describeMartingale({ row }: StartSettings): Description {
  const rows = buildMartingaleSummary(row)
  const costs = rows.find(({ label }) => label === BATCH_COSTS)
  if (costs) return { amount: { ...costs, notes: [] }, settings: rows.filter((other) => other !== costs) }

  // A range grid has no place for its own settings here: of the others, only what it says itself is shown.
  const symbols = rangeGridSymbols(fieldsOf(row).value('martingale_config')).map(normalizeMarketPair)
  const { form } = normalizeStrategyForm(row)
  return { settings: buildStartSettingRows({ ...form, symbol: symbols.join(' · ') || form.symbol }) }
}

const leadOf = (title: string) => $tr('strategy_index_pages_text37', { startConfirmTitle: title })

function describe({ form, problem }: Pick<StartSettings, 'form' | 'problem'>): Description {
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
