import type { Id } from '@/api/client'
import { normalizeMarketPair } from '@/market/pair'
import type { StrategyConfigForm, StrategyForm } from '@/strategy/settings/form'
import { gridRules, isGridName, settingsRules, type GridRange } from '@/strategy/settings/formRules'
import { pairRule } from '@/strategy/settings/openSymbols'
import type { StrategyToSave } from '@/strategy/settings/payload'

/** What the wizard edits. */
export interface WizardForm extends StrategyConfigForm, GridRange {
  name: string
  description: string
  categoryIds: Id[]
  labelIds: Id[]
  /** The current step. It is stored together with the texts. */
  step: number
}

export const emptyWizardForm = (): WizardForm => ({
  name: '',
  description: '',
  categoryIds: [],
  labelIds: [],
  symbol: 'BTC/USDT',
  period: '15m',
  openMode: 'both',
  tradeMode: 'isolated_separated',
  order: { mode: 'quote', amount: '', percent: '' },
  leverage: '',
  takeProfit: '',
  stopLoss: '',
  maxOrders: '',
  maxLossStreak: '',
  autoCancelOrder: false,
  autoCloseOpposite: false,
  reverseOpen: false,
  exitExecutionMode: 'exchange_tpsl',
  runMode: '[1,2,3,4,5,6,7]',
  startTime: '00:00',
  endTime: '23:59',
  upperPrice: '',
  lowerPrice: '',
  gridCount: '',
  step: 0,
})

/** The data of a strategy, a template or a draft, on top of the empty form. */
export function wizardFormOf(
  source: Partial<Pick<StrategyForm, 'name' | 'description' | 'categoryIds' | 'labelIds' | 'form'>>,
): WizardForm {
  const { name = '', description = '', categoryIds = [], labelIds = [], form = {} } = source
  const filled = { ...emptyWizardForm(), ...form, name, description, categoryIds, labelIds }
  // As in the list of pairs, because the service also writes BTCUSDT.
  return { ...filled, symbol: normalizeMarketPair(filled.symbol) || filled.symbol }
}

/** What is wrong with the form, as texts for its fields. */
export function wizardRules(form: WizardForm) {
  return {
    name: () => (form.name.trim() ? '' : 'strategy_create_name_required'),
    symbol: () => pairRule(form.symbol),
    ...settingsRules(form),
    ...gridRules(form, () => isGridName(form.name)),
  }
}

/** An edit sends only what was edited. */
export function editedSettings(form: WizardForm, changes: Partial<WizardForm>): StrategyToSave {
  const { takeProfit, stopLoss } = form
  return {
    ...changes,
    ...(changes.name !== undefined && { name: form.name.trim() }),
    // The service needs both to know which one applies.
    ...((changes.takeProfit ?? changes.stopLoss) !== undefined && { takeProfit, stopLoss }),
  }
}
