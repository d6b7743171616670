import { normalizeMarketPair } from '@/market/pair'
import { decimalText } from '@/ui/decimal'
import type { StrategyConfigForm } from './form'
import { hasOrderPercent, type OrderSize } from './orderSize'

/** What a strategy trades by. Its code isn't compared, because not every record contains it. */
const COMPARED = [
  'symbol',
  'period',
  'openMode',
  'tradeMode',
  'order',
  'leverage',
  'takeProfit',
  'stopLoss',
  'maxPositions',
  'maxOrders',
  'maxLossStreak',
  'autoCancelOrder',
  'autoCloseOpposite',
  'reverseOpen',
  'exitExecutionMode',
  'runMode',
  'startTime',
  'endTime',
] as const satisfies (keyof StrategyConfigForm)[]
export type SettingName = (typeof COMPARED)[number]

type Settings = Partial<StrategyConfigForm>

/**
 * The settings in which two forms of a strategy differ, such as what the user saw and what the service has now.
 * Amounts count as they were entered: 10 % of the balance are the same tomorrow, whatever they come to then.
 */
export const differingSettings = (one: Settings, other: Settings): SettingName[] =>
  COMPARED.filter((name) => wordOf(name, one) !== wordOf(name, other))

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
