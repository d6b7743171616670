import { fieldsOf } from '@/api/fields'
import { firstDefined, hasValue } from '@/api/reply'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import { periodText } from '@/strategy/header/scope'
import { DIRECTIONS, labelOf, readOption, TRADE_MODES } from '@/strategy/settings/options'
import { formatOrderPercent, orderInputModeLabel, readOrderSize } from '@/strategy/settings/orderSize'
import { orderAmountRow, readMartingaleSteps } from '@/strategy/start/startSettings'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatTrimmedNumber, withUnit } from '@/ui/format'

/** The settings that a strategy trades with unless its user changes them; none where the record has none. */
export function readTradeDefaults(row: object): Figure[] {
  const record = fieldsOf(row)
  const config = record.record('backtest_config')
  if (!Object.keys(config).length && !hasValue(record.value('take_profit_pct', 'stop_loss_pct'))) return []

  const valueOf = (name: string) => firstDefined(fieldsOf(config).value(name), record.value(name))
  const textOf = (name: string) => String(valueOf(name) ?? '').trim()
  const symbol = pairText(textOf('symbol'))
  const leverage = textOf('leverage').replace(/x$/i, '')
  const order = readOrderSize(row, config)
  const amount = order && orderAmountRow({ symbol, order }).value
  const market = [
    { label: 'strategy.detail.btcfg.symbol', value: symbol },
    { label: 'strategy.detail.btcfg.timeframe', value: periodText(textOf('timeframe')) },
    {
      label: 'strategy.detail.btcfg.leverage',
      value: leverage && $tr('strategy_leverage_times', { count: leverage }),
    },
    {
      label: 'strategy.detail.btcfg.tradeMode',
      value: modeText(valueOf('position_mode'), valueOf('trade_mode')),
    },
  ]
  const orders = [
    { label: 'strategy.detail.btcfg.orderMode', value: order ? orderInputModeLabel(order.mode, symbol) : '' },
    {
      label: 'strategy.detail.btcfg.entryCost',
      value: order?.mode === 'percent' ? formatOrderPercent(order.percent) : (amount ?? ''),
    },
    {
      label: 'strategy.detail.btcfg.takeProfit',
      value: withUnit(formatTrimmedNumber(valueOf('take_profit_pct')), '%'),
    },
    {
      label: 'strategy.detail.btcfg.stopLoss',
      value: withUnit(formatTrimmedNumber(valueOf('stop_loss_pct')), '%'),
    },
  ]
  // What a martingale puts in, and when it closes, its steps say.
  const settings = readMartingaleSteps(row).length ? market : [...market, ...orders]
  return settings.map((setting) => ({ ...setting, value: setting.value || '--' }))
}

const MARGIN_MODES: Record<string, string> = {
  cross: 'strategy_margin_cross',
  isolated: 'strategy_margin_isolated',
}

function modeText(positions: unknown, margins: unknown): string {
  const direction = readOption(DIRECTIONS, positions) ?? ''
  const margin = readOption(TRADE_MODES, margins) ?? ''
  return [labelOf(DIRECTIONS, direction), MARGIN_MODES[margin] ?? labelOf(TRADE_MODES, margin)]
    .filter(Boolean)
    .map((text) => $tr(text))
    .join(' · ')
}
