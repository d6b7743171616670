import { readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import { readStrategyKind } from '@/strategy/record/strategyKind'
import { exitText, hasLateStop, isByPercent, isBySignal } from './exits'
import { readStrategy, type StrategyConfigForm } from './form'
import { EXIT_MODES, isListed } from './options'
import { recordedExits, type RunExits } from './startExits'

/** What closes a strategy's positions, as a text for the user. */
export interface ExitSentence {
  text: string
  /** Some are left for the user to close, or nothing stops their losses. */
  warns: boolean
}

/** For a strategy as its record has it. Martingales and range grids close by rules of their own. */
export function recordedExitSentence(row: object): ExitSentence | undefined {
  if (readStrategyKind(row) !== 'other') return undefined
  return exitSentence(readStrategy(row).form, recordedExits(row))
}

/** Undefined if the settings don't say. `exits` are those that apply, whatever the form shows. */
export function exitSentence(form: Partial<StrategyConfigForm>, exits: RunExits): ExitSentence | undefined {
  const { exitExecutionMode } = form
  const { takeProfit, stopLoss, tpSlMode } = exits
  if (!isListed(EXIT_MODES, exitExecutionMode)) return undefined
  if (!isByPercent(tpSlMode) && !isBySignal(tpSlMode)) return undefined
  const bySignal = exitExecutionMode !== 'exchange_tpsl' || isBySignal(tpSlMode)
  const [gain, loss] = [readNumber(takeProfit), readNumber(stopLoss)]
  if (!bySignal && (gain === undefined || loss === undefined)) return undefined
  if (!gain && !loss) {
    return { text: $tr(bySignal ? 'strategy_closes_by_signal' : 'strategy_closes_nothing'), warns: !bySignal }
  }

  const [first, second] = [gain && `+${exitText(takeProfit)}`, loss && `-${exitText(stopLoss)}`].filter(
    Boolean,
  )
  const at = second ? $tr('strategy_closes_at_either', { first, second }) : first
  const warnings = [
    ...(hasLateStop({ ...form, stopLoss }) ? ['strategy_closes_too_late'] : []),
    ...(bySignal || loss ? [] : ['strategy_closes_no_loss']),
    ...(bySignal || gain ? [] : ['strategy_closes_no_gain']),
  ]
  return {
    text: warnings.reduce(
      (sentence, warning) => $tr(warning, { sentence }),
      $tr(bySignal ? 'strategy_closes_at_or_by_signal' : 'strategy_closes_at', { at }),
    ),
    warns: warnings.length > 0,
  }
}
