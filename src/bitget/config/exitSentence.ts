import { $tr } from '@/locale'
import type { ExitSentence } from '@/strategy/settings/exitSentence'
import { movePoint } from '@/ui/decimal'
import { changedActions, positionActionsOf } from './form'
import { FIXED_EXIT_RULES, parseDynamicRules, readActionValue, readExitRules } from './positionActions'
import { textOf, type InstanceForm, type ServiceRecord } from './record'
import { isStopTooLate } from './sections'

/** What an opposite signal does to a position, as the end of the sentence. */
const BY_SIGNAL: Record<string, string> = {
  close_all: 'bg_exit_signal_closes',
  close_and_reverse: 'bg_exit_signal_reverses',
  reduce_to_ratio: 'bg_exit_signal_reduces',
  close_half: 'bg_exit_signal_reduces',
  open_hedge: 'bg_exit_signal_hedges',
  ignore: 'bg_exit_signal_ignored',
}
/** Where only one direction may open. */
const ONE_WAY: Record<string, string> = { close_and_reverse: 'close_all', open_hedge: 'ignore' }
const CLOSING = ['close_all', 'close_and_reverse']

const percent = (ratio: string | false) => `${movePoint(ratio || '', 2)}%`

/**
 * What closes the positions of an instance, or of a strategy with these settings, as a text for the user. Undefined if
 * the settings leave that to the service, or name something that the app doesn't know. Martingales also close by rules
 * of their own; if they have no others, their parameters say all.
 */
export function exitSentence(settings: ServiceRecord, isMartingale: boolean): ExitSentence | undefined {
  const actions = positionActionsOf(settings)
  const signal = signalExit(actions)
  const fixed = fixedExits(actions)
  if (!fixed || (!signal && !isMartingale)) return undefined

  const { gain, loss } = fixed
  const at = gain && loss ? 'either' : gain ? 'gain' : loss ? 'loss' : 'none'
  if (isMartingale && at === 'none') return undefined
  const early = at === 'none' ? '' : $tr('bg_exit_early')
  const moves = parseDynamicRules(readActionValue(actions, 'dynamic_protection_rule')).length > 0
  const sentence = [
    $tr(`bg_exit_at_${at}`, { gain: percent(gain), loss: percent(loss) }),
    moves ? $tr('bg_exit_moving', { early }) : '',
    isMartingale ? $tr('bg_exit_martingale') : '',
    signal ? $tr(signal.text, { early, share: percent(signal.share) }) : $tr('bg_exit_end'),
  ].join('')
  if (loss && isStopTooLate('stop_loss_margin_ratio', loss, textOf(settings.leverage)))
    return { text: $tr('strategy_closes_too_late', { sentence }), warns: true }
  const warns = !loss && !isMartingale && !signal?.closes
  return { text: warns && gain ? $tr('strategy_closes_no_loss', { sentence }) : sentence, warns }
}

/** The same for a form. `own` has the settings that apply where the user leaves them alone. */
export const formExitSentence = (values: InstanceForm, own: ServiceRecord, isMartingale: boolean) =>
  exitSentence(
    { leverage: values.leverage, position_actions: changedActions(values, own) ?? positionActionsOf(own) },
    isMartingale,
  )

function signalExit(actions: ServiceRecord) {
  const chosen = readActionValue(actions, 'opposite_signal_action')
  const isOneWay = readActionValue(actions, 'entry_direction') !== 'both'
  const action = (isOneWay && ONE_WAY[chosen]) || chosen
  const text = Object.hasOwn(BY_SIGNAL, action) ? BY_SIGNAL[action]! : ''
  const share = readActionValue(actions, action === 'close_half' ? 'reverse_ratio' : 'reduce_first_ratio')
  if (!text || (text === 'bg_exit_signal_reduces' && !(Number(share) > 0))) return undefined
  return { text, share, closes: CLOSING.includes(action) }
}

/** The shares of the margin at which a position closes, or false for none. A rule and its share count only together. */
function fixedExits(actions: ServiceRecord) {
  const rules = readExitRules(actions)
  if (!rules) return undefined
  const [gain, loss] = FIXED_EXIT_RULES.map((rule) => {
    const ratio = readActionValue(actions, `${rule}_ratio`)
    const isSet = Number(ratio) > 0
    return rules.includes(rule) === isSet ? isSet && ratio : undefined
  })
  return gain === undefined || loss === undefined ? undefined : { gain, loss }
}
