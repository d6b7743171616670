import { isDecimalText } from '@/ui/decimal'
import { COUNT_KEYS, LIMIT_KEYS } from './form'
import {
  dynamicParams,
  HEDGE_POSITION_MODES,
  modeParams,
  OPEN_HEDGE_POSITION_MODES,
  parseDynamicRules,
} from './positionActions'
import { isSameSetting, type InstanceForm } from './record'
import type { RunOptions } from './runOptions'
import { resolveSizingMode, SIZING_FIELD_BY_MODE } from './sizing'

export type SectionKey = 'execution' | 'protection' | 'actions'

/** A reason not to send a form: the wrong setting, and what is wrong with it. */
export interface Mistake {
  section: SectionKey
  key: string
  text: string
}

interface Rules {
  /** In a launch, empty settings use the strategy's own values. */
  isLaunch?: boolean
  /** Position modes that allow reversing a part. */
  partialModes?: readonly string[]
  /** The values of the strategy or the instance. */
  own?: InstanceForm
  /** What can be traded now; missing if that isn't known. */
  options?: RunOptions | null
}

/** In the order of the sections. */
export function findMistakes(form: InstanceForm, rules: Rules = {}): Mistake[] {
  const mistakes: Mistake[] = []
  const values = Object.fromEntries(Object.entries(form).map(([key, value]) => [key, value.trim()]))
  const value = (key: string) => values[key] ?? ''
  const inSection = (section: SectionKey) => (key: string, isRight: boolean, text: string) => {
    if (!isRight) mistakes.push({ section, key, text })
  }

  let check = inSection('execution')
  const { own = {}, options, isLaunch = false } = rules
  for (const [key, offered, text] of [
    ['symbol', options?.symbols, 'mine_index_pages_bitgetFormErrorSymbol'],
    ['timeframe', options?.timeframes, 'mine_index_pages_bitgetFormErrorTimeframe'],
  ] as const) {
    // An instance may keep something that new ones can't have.
    const isKept = !isLaunch && value(key) === own[key]
    const isOffered = !offered || isKept || offered.includes(value(key))
    check(key, isOffered, value(key) ? 'strategy_field_pair_gone' : text)
  }

  const mode = resolveSizingMode(values)
  const size = SIZING_FIELD_BY_MODE[mode]
  // If the size were missing in another mode than the strategy's own, the strategy would trade its own size.
  const maySizeBeEmpty = mode === resolveSizingMode(own) && (isLaunch || !own[size])
  if (size === 'sizing_percent')
    check(
      size,
      value(size) ? isPositive(value(size)) && Number(value(size)) <= 1 : maySizeBeEmpty,
      'mine_index_pages_bitgetFormErrorPercentRange',
    )
  else check(size, value(size) ? isPositive(value(size)) : maySizeBeEmpty, 'bg_form_error_amount')
  for (const key of COUNT_KEYS) check(key, !value(key) || isCount(value(key)), 'bg_form_error_count')
  // Without a leverage, an instance would use the strategy's own, which the form doesn't know.
  check('leverage', isLaunch || !own.leverage || value('leverage') !== '', 'bg_form_error_count')
  const { min, max } = options?.leverage ?? { min: 0, max: Infinity }
  const leverage = Number(value('leverage'))
  check('leverage', !leverage || (leverage >= min && leverage <= max), 'bg_form_error_leverage')
  for (const key of LIMIT_KEYS) check(key, !value(key) || isPositive(value(key)), 'bg_form_error_amount')
  check(
    'position_mode',
    hasPlaceToReverse(values, rules),
    'mine_index_pages_bitgetFormErrorPartialNeedsHedge',
  )
  check(
    'entry_direction',
    !value('entry_direction') || ['both', 'long_only', 'short_only'].includes(value('entry_direction')),
    'bg_form_choose',
  )
  check('opening_start', isTimeSpan(value('opening_start'), value('opening_end')), 'bg_form_error_hours')
  // The parameters of a position mode stand below it.
  for (const key of modeParams({ position_mode: value('position_mode') }))
    check(key, isRightParam(key, values), paramError(key))

  check = inSection('protection')
  const ratios = [
    ['take_profit_margin_ratio', 'mine_index_pages_bitgetFormErrorTakeProfit'],
    ['stop_loss_margin_ratio', 'mine_index_pages_bitgetFormErrorStopLoss'],
  ] as const
  // An instance may have none, or only one, if it is a martingale.
  const isLeft = ratios.every(([key]) => isSameSetting(key, value(key), isLaunch ? '' : own[key]))
  for (const [key, text] of ratios)
    check(
      key,
      isLeft || isPositive(value(key)),
      isLaunch && !value(key) ? 'mine_index_pages_bitgetFormErrorProtectionPair' : text,
    )
  for (const key of dynamicParams(parseDynamicRules(values.dynamic_protection_rule)))
    check(key, isRightParam(key, values), paramError(key))

  check = inSection('actions')
  const position_mode = value('position_mode') || (own.position_mode ?? '')
  check('opposite_signal_action', doModesAgree({ ...values, position_mode }), 'bg_form_error_modes')
  for (const key of modeParams({ ...values, position_mode: '' }))
    check(key, isRightParam(key, values), paramError(key))
  return mistakes
}

function paramError(key: string): string {
  if (key === 'reverse_ratio') return 'mine_index_pages_bitgetFormErrorReverseRatio'
  if (key === 'reduce_first_ratio') return 'mine_index_pages_bitgetFormErrorReduceRatio'
  if (key === 'break_even_offset_ratio') return 'bg_form_error_offset'
  if (key === 'max_lots') return 'bg_form_error_lots'
  return key.endsWith('_ratio') || key.endsWith('_usdt') ? 'bg_form_error_amount' : 'bg_form_error_count'
}

const isPositive = (text: string) => isDecimalText(text) && Number(text) > 0
const isCount = (text: string) => isPositive(text) && Number.isSafeInteger(Number(text))

/** These may be empty: then there is no such limit. */
const OPTIONAL_PARAMS = [
  'max_long_lots',
  'max_short_lots',
  'max_gross_exposure_usdt',
  'leg_exposure_limit_usdt',
]

function isRightParam(key: string, values: InstanceForm): boolean {
  const value = values[key] ?? ''
  if (!value && OPTIONAL_PARAMS.includes(key)) return true
  if (!value && key === 'max_net_exposure_usdt') return values.position_mode !== 'hedge_limited'
  if (key === 'break_even_offset_ratio') return isDecimalText(value)
  if (key === 'reverse_ratio' || key === 'reduce_first_ratio') return isPositive(value) && Number(value) < 1
  if (key.endsWith('_ratio') || key.endsWith('_usdt')) return isPositive(value)
  return isCount(value) && (key !== 'max_lots' || Number(value) >= 2)
}

function hasPlaceToReverse({ reverse_mode, position_mode }: InstanceForm, rules: Rules): boolean {
  const { partialModes = HEDGE_POSITION_MODES, own } = rules
  return reverse_mode !== 'partial' || partialModes.includes(position_mode || (own?.position_mode ?? ''))
}

const TIME = /^([01]\d|2[0-3]):[0-5]\d$/
const isTimeSpan = (start: string, end: string) =>
  (!start && !end) || (TIME.test(start) && TIME.test(end) && start !== end)

/** An opposite signal closes, reverses or does nothing. Both settings must say the same. */
function doModesAgree(values: InstanceForm): boolean {
  const {
    reverse_mode: reverse = '',
    opposite_signal_action: action = '',
    position_mode: position = '',
  } = values
  if (action === 'open_hedge')
    return OPEN_HEDGE_POSITION_MODES.includes(position) && (!reverse || reverse === 'none')
  if (!reverse || !action) return true
  if (reverse === 'none') return action !== 'close_and_reverse'
  return action === (reverse === 'close_only' ? 'close_all' : 'close_and_reverse')
}
