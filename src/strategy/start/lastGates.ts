import {
  ensureStrategyGuide,
  ensureSurveyForStart,
  ensureTradableBalance,
  hasSeenGuide,
} from '@/account/gates'
import { fetchSurveyStatus } from '@/account/survey'
import { getTradableBalance, type WeexBalance } from '@/account/weexBalance'
import { confirmLeverageConflict, findLeverageConflicts } from './leverageConflict'
import type { ReadyStart } from './startStrategy'

export type LastAnswers = ReturnType<typeof readForLastGates>

/** All at once, because on a slow line each reply takes seconds. None of these rejects. */
export const readForLastGates = (start: ReadyStart) => ({
  guide: hasSeenGuide(),
  survey: fetchSurveyStatus(),
  balance: neededBalance(start),
  conflicts: findLeverageConflicts(start.strategyId, start.symbol, start.leverage),
  gate: start.readGate?.(),
})

/**
 * What must be in order right before a start. The user may have been away for an assessment, so the balance is checked
 * again. Questions follow one by one, unless the start isn't `isWanted` any more.
 */
export async function passLastGates(start: ReadyStart, isWanted: () => boolean): Promise<boolean> {
  const { strategyId, strategyName, symbol } = start
  const { guide, survey, balance, ...answers } = start.answers ?? readForLastGates(start)
  const [conflicts, ensureReady] = await Promise.all([
    answers.conflicts,
    answers.gate,
    guide,
    survey,
    balance,
  ])
  return (
    isWanted() &&
    (await ensureStrategyGuide(guide)) &&
    (await ensureSurveyForStart({ strategyId, strategyName }, survey)) &&
    (await ensureTradableBalance(balance)) &&
    (await confirmLeverageConflict(symbol, conflicts)) &&
    (await ensureReady?.()) !== false
  )
}

/** Null if nobody knows it, or if it doesn't matter. */
async function neededBalance({ holdsPosition }: ReadyStart): Promise<WeexBalance | null> {
  const balance = await getTradableBalance().catch(() => null)
  return balance && (balance.available > 0 || !(await holdsPosition?.())) ? balance : null
}
