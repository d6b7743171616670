import { fieldsOf, readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import { normalizeMarketPair } from '@/market/pair'
import type { PageUrl } from '@/platform/pageTable'
import { buildDraftUrl, type AiStrategyDraft } from '@/strategy/ai/aiDraft'
import { buildAiStartSettings, startAiStrategy } from '@/strategy/ai/aiStart'
import type { StrategyCard } from '@/strategy/card/card'
import { normalizeStrategyForm } from '@/strategy/settings/form'
import { formatOrderPercent, hasOrderPercent } from '@/strategy/settings/orderSize'
import { rangeGridSymbols } from '@/strategy/settings/rangeGrid'
import { formatCount } from '@/ui/format'
import { loadStartSettings, quickStartStrategy, type StartSettings } from './quickStart'
import { isMartingale } from './startConfigUrl'
import type { StartSuccessSummary } from './startSave'
import {
  buildMartingaleSummary,
  buildStartSettingRows,
  orderAmountRow,
  type TradeSettingRow,
} from './startSettings'

/** A start as the user confirms it. It holds settings of its own: what is shown is what starts. */
export interface StartPlan {
  /** What happens with the strategy. */
  lead: string
  /** What each order puts in. Missing where the strategy's editor sets it. */
  amount?: { value: string; notes: string[] }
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
    const lead = $tr('strategy_start_plan_editor', { title: strategyName })
    return { lead, settings: martingaleRows(settings), editor }
  }
  return {
    ...describe(strategyName, settings),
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
    ...describe(draft.name, settings),
    editor: buildDraftUrl(draft),
    start: (onSuccessData) =>
      startAiStrategy(draft, { source: 'ai_generated', settings, checkLeverage: true, onSuccessData }),
  }
}

/** A range grid has no place for its own settings here: of the others, only what it says itself is shown. */
function martingaleRows({ row }: StartSettings): TradeSettingRow[] {
  const rows = buildMartingaleSummary(row)
  if (rows.length) return rows
  const symbols = rangeGridSymbols(fieldsOf(row).value('martingale_config')).map(normalizeMarketPair)
  const { form } = normalizeStrategyForm(row)
  return buildStartSettingRows({ ...form, symbol: symbols.join(' · ') || form.symbol })
}

function describe(
  title: string,
  { form, problem }: Pick<StartSettings, 'form' | 'problem'>,
): Pick<StartPlan, 'lead' | 'amount' | 'settings'> {
  const { mode, amount, percent } = form.order
  const isMargin = mode !== 'base' && mode !== 'contracts'
  const position = (readNumber(amount) ?? 0) * (readNumber(form.leverage) ?? 0)
  // Without a balance the share is all that is known; the amount beside it is an old one.
  const isOpen = problem !== null && hasOrderPercent(percent)
  return {
    lead: $tr('strategy_index_pages_text37', { startConfirmTitle: title }),
    amount: {
      value: isOpen ? formatOrderPercent(percent) : orderAmountRow(form).value,
      notes: [
        hasOrderPercent(percent) &&
          $tr('strategy_start_plan_share', { percent: formatOrderPercent(percent) }),
        !isOpen &&
          isMargin &&
          position > 0 &&
          $tr('strategy_start_plan_position', {
            leverage: form.leverage,
            position: formatCount(position),
          }),
      ].filter((note) => note !== false),
    },
    settings: buildStartSettingRows(form),
  }
}
