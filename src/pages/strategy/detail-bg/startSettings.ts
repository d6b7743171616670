/*
 * Asks for a strategy's runtime options and turns their defaults into the figures and the exit
 * description for a start. Leverage and exit ratios come from the form that is read from these
 * defaults, the size and the exit description from the defaults directly. The strategy's tested
 * leverage serves only for a note beside the proposed one.
 */
import { bitgetApi } from '@/api/bitget'
import { exitSentence } from '@/bitget/config/exitSentence'
import { readInstanceForm } from '@/bitget/config/form'
import { readRunOptions } from '@/bitget/config/runOptions'
import { isStopTooLate, priceShare } from '@/bitget/config/sections'
import { formatDecimalText, formatRatioPercent } from '@/bitget/format'
import { sizeInPlay } from '@/bitget/instanceSize'
import type { PlazaStrategy } from '@/bitget/plaza/plazaStrategy'
import { $tr } from '@/locale'
import { higherLeverageNote } from '@/strategy/card/cardFigures'
import type { ExitSentence } from '@/strategy/settings/exitSentence'
import type { Figure } from '@/ui/FigureGrid.vue'
import { onlyKnown, withUnit } from '@/ui/format'

interface StartSettings {
  figures: Figure[]
  exits?: ExitSentence
}

/**
 * The settings that a start of the strategy proposes, from the same source as the start itself. Its backtest may have
 * used others.
 */
export async function fetchStartSettings(strategy: PlazaStrategy): Promise<StartSettings> {
  const { id, symbol, isMartingale, testedLeverage } = strategy
  const settings = readRunOptions(await bitgetApi.getStrategyRuntimeOptions(id, { symbol }))?.defaults
  // A reply without defaults makes the call fail, so that it can't pass for a strategy with no
  // settings.
  if (!settings) throw new Error('the reply has no settings')
  const { leverage = '', ...form } = readInstanceForm(settings)
  // The ratio is a share of the margin, and the price move follows from the leverage: 0.8 at 10x
  // shows as 80% with a note of 8%. A warning that liquidation comes first may join that note,
  // after a dot; without either, the note is undefined.
  const exit = (key: string) => {
    const ratio = form[key] ?? ''
    const price = priceShare(ratio, leverage)
    const notes = [
      price && $tr('mine_index_pages_bitgetFormPricePercent', { percent: price }),
      isStopTooLate(key, ratio, leverage) && $tr('strategy_liquidation_first'),
    ]
    return { value: formatRatioPercent(ratio), note: notes.filter(Boolean).join(' · ') || undefined }
  }
  const figures = onlyKnown<Figure>([
    {
      label: 'mine_index_pages_bitgetDetailLeverage',
      value: withUnit(formatDecimalText(leverage), 'x'),
      note: higherLeverageNote(leverage, testedLeverage) || undefined,
    },
    sizeInPlay(settings, null),
    { label: 'mine_index_pages_bitgetDetailTakeProfitRoe', tone: 'up', ...exit('take_profit_margin_ratio') },
    { label: 'mine_index_pages_bitgetDetailStopLossRoe', tone: 'down', ...exit('stop_loss_margin_ratio') },
  ])
  return { figures, exits: exitSentence(settings, isMartingale) }
}
