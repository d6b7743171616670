/*
 * Describes to a client which settings and position actions an instance can have. Both handlers
 * turn tables from the data module into rows, with labels put through call.say. Only two things
 * depend on more than the tables: the scenario limits the sizing modes, and the equity at the
 * start of the day comes from the user's trades.
 */
import { accountsOf } from '../bitget/accounts.ts'
import { allTrades } from '../bitget/instances.ts'
import type { Call, Text } from '../call.ts'
import {
  DYNAMIC_RULES,
  EXIT_FIELDS,
  INSTANCE_FIELDS,
  OPPOSITE_ACTIONS,
  POSITION_MODES,
  REVERSE_MODES,
  SIZING_MODES,
} from '../data/bitgetCatalogue.ts'
import { nowSeconds } from '../market/coins.ts'
import { get } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'
import { dayStart } from '../strategies/wallet.ts'
import { decimal, pnlOf } from '../trading/figures.ts'

/** Of the user's first account. */
function dayStartEquity(call: Call): string | null {
  const [account] = accountsOf(call)
  if (!account) return null
  const today = dayStart(nowSeconds())
  // Trades that end today are left out, so the figure stays put during the day. A deposit of 1000
  // and earlier results of 25.5 give 1025.5.
  const before = allTrades(call).filter(
    ({ credentialId, exitTime }) => credentialId === account.id && exitTime < today,
  )
  return decimal(account.deposit + pnlOf(before), 2)
}

/**
 * Outside the "full" scenario only the first two modes are offered, so their order in the table
 * matters.
 */
const offeredSizes = (call: Call) =>
  scenarioOf(call.world).catalogues === 'full' ? SIZING_MODES : SIZING_MODES.slice(0, 2)

function settings(call: Call) {
  // The rows of INSTANCE_FIELDS are spread into these parameters, so their columns must keep this
  // order. Exit fields come without a unit or an advanced flag and get "ratio" and false below.
  const field = (key: string, label: Text, unit: string, about: Text, advanced: boolean) => ({
    key,
    label: call.say(label),
    unit,
    type: key === 'note' ? 'text' : 'decimal',
    description: call.say(about),
    default: null,
    advanced,
    default_hidden: false,
  })
  return {
    instance_fields: INSTANCE_FIELDS.map((row) => field(...row)),
    exit_fields: EXIT_FIELDS.map(([key, label, about]) => field(key, label, 'ratio', about, false)),
    sizing_modes: offeredSizes(call).map(([mode, name, label, unit]) => ({
      mode,
      field: name,
      label: call.say(label),
      unit,
      description: '',
      example: '',
      slider: mode === 'equity_percent',
      ...(mode === 'equity_percent' && { slider_min: '0.01', slider_max: '1', slider_step: '0.01' }),
    })),
    number_format: { note: '', examples: ['0.1', '100'] },
    equity_bases: { day_start_equity_usdt: dayStartEquity(call) },
  }
}

function actions(call: Call) {
  // The three lists of actions share this shape. Only "partial" and "reduce_to_ratio" ask the
  // client for a ratio as well.
  const options = (rows: [string, Text][]) =>
    rows.map(([mode, label]) => ({
      mode,
      label: call.say(label),
      state: 'supported',
      warnings: [],
      ratio_required: mode === 'partial' || mode === 'reduce_to_ratio',
    }))
  // The rule "atr_trailing" is listed like the others but marked as not selectable, so a client
  // can show it without offering it.
  return {
    position: { mode_options: options(POSITION_MODES) },
    reverse: { mode_options: options(REVERSE_MODES) },
    opposite_signal_action_options: options(OPPOSITE_ACTIONS),
    exit: {
      rule_options: DYNAMIC_RULES.map(([rule, label, about]) => ({
        rule,
        label: call.say(label),
        description: call.say(about),
        selectable: rule !== 'atr_trailing',
      })),
    },
    opening_policy: { available: true },
    partial_reverse: { requires_position_mode: ['hedge_independent', 'hedge_limited'] },
    hedge: { available: true, unavailable_reason: '' },
  }
}

export const bitgetCatalogueCalls = [
  get('/api/bg/v1/instances/config-catalog', 'required', settings),
  get('/api/bg/v1/instances/position-actions/catalog', 'required', actions),
]
