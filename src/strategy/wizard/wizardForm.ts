import type { Id } from '@/api/client'
import { normalizeMarketPair } from '@/market/pair'
import type { StrategyConfigForm, StrategyForm } from '@/strategy/settings/form'
import { gridRules, isGridName, settingsRules, type GridRange } from '@/strategy/settings/formRules'
import type { StrategyToSave } from '@/strategy/settings/payload'

/** What the wizard edits. */
export interface WizardForm extends StrategyConfigForm, GridRange {
  name: string
  description: string
  categoryIds: Id[]
  labelIds: Id[]
  /** How far the user is: kept with what he has typed. */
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

/** What a strategy, a template or a draft says, over the empty form. */
export function wizardFormOf(
  source: Partial<Pick<StrategyForm, 'name' | 'description' | 'categoryIds' | 'labelIds' | 'form'>>,
): WizardForm {
  const { name = '', description = '', categoryIds = [], labelIds = [], form = {} } = source
  const filled = { ...emptyWizardForm(), ...form, name, description, categoryIds, labelIds }
  // As in the list of pairs: the service also writes BTCUSDT.
  return { ...filled, symbol: normalizeMarketPair(filled.symbol) || filled.symbol }
}

/** What speaks against the form, as texts at its fields. */
export function wizardRules(form: WizardForm) {
  return {
    name: () => (form.name.trim() ? '' : 'strategy_create_name_required'),
    ...settingsRules(form),
    ...gridRules(form, () => isGridName(form.name)),
  }
}

/** What an edit sends: nothing but what was edited. */
export function editedSettings(form: WizardForm, changes: Partial<WizardForm>): StrategyToSave {
  const { takeProfit, stopLoss } = form
  return {
    ...changes,
    ...(changes.name !== undefined && { name: form.name.trim() }),
    // The two together tell the service which of them holds.
    ...((changes.takeProfit ?? changes.stopLoss) !== undefined && { takeProfit, stopLoss }),
  }
}
