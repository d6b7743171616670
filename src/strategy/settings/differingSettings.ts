import { normalizeMarketPair } from '@/market/pair'
import { decimalText } from '@/ui/decimal'
import type { StrategyConfigForm } from './form'
import { hasOrderPercent, type OrderSize } from './orderSize'

/** What a strategy trades by, and its name for users. Its code isn't compared, because not every record contains it. */
const COMPARED = {
  symbol: 'strategy_index_pages_text123',
  period: 'strategy_index_pages_text124',
  openMode: 'strategy_detail_pages_text68',
  tradeMode: 'strategy_trade_mode_label',
  order: 'strategy_order_quantity_label',
  leverage: 'strategy_index_pages_text125',
  takeProfit: 'strategy_detail_pages_text106',
  stopLoss: 'strategy_detail_pages_text107',
  maxPositions: 'strategy_detail_pages_text108',
  maxOrders: 'strategy_detail_pages_text70',
  maxLossStreak: 'strategy_backtest_pages_text24',
  autoCancelOrder: 'strategy_backtest_pages_text26',
  autoCloseOpposite: 'strategy_backtest_pages_text27',
  reverseOpen: 'strategy_backtest_pages_text28',
  exitExecutionMode: 'strategy_exit_mode_title_edit',
  runMode: 'strategy_index_pages_text134',
  startTime: 'strategy_index_pages_text135',
  endTime: 'strategy_index_pages_text135',
} as const satisfies Partial<Record<keyof StrategyConfigForm, string>>
export type SettingName = keyof typeof COMPARED
export const SETTING_NAMES = Object.keys(COMPARED) as SettingName[]

type Settings = Partial<StrategyConfigForm>

/**
 * The settings in which two forms of a strategy differ, such as what the user saw and what the service has now.
 * Amounts count as they were entered: 10 % of the balance are the same tomorrow, whatever they come to then.
 */
export const differingSettings = (one: Settings, other: Settings): SettingName[] =>
  SETTING_NAMES.filter((name) => wordOf(name, one) !== wordOf(name, other))

/** For a sentence about these settings. */
export const settingLabels = (names: readonly SettingName[]): string[] => [
  ...new Set(names.map((name) => COMPARED[name])),
]

function wordOf(name: SettingName, form: Settings): string {
  if (name === 'order') return form.order ? enteredText(form.order) : ''
  const text = name === 'symbol' ? normalizeMarketPair(form.symbol) : plainText(form[name])
  return isNothing(text) ? '' : text
}

/** An exit or a limit of 0 is none, and a switch that nobody has touched is off. */
const isNothing = (text: string) => text === '0' || text === 'false'

const plainText = (value: unknown) => decimalText(value) ?? String(value ?? '')

const enteredText = ({ mode, amount, percent }: OrderSize) =>
  `${mode} ${hasOrderPercent(percent) ? `${plainText(percent)}%` : plainText(amount)}`
