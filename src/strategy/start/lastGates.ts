import { ensureSurveyForStart, ensureTradableBalance } from '@/account/gates'
import { fetchSurveyStatus } from '@/account/survey'
import { getTradableBalance, type WeexBalance } from '@/account/weexBalance'
import { confirmLeverageConflict, findLeverageConflicts } from './leverageConflict'
import type { ReadyStart } from './startStrategy'

/**
 * What must be in order right before a start. The user may have been away for an assessment, so the balance is checked
 * again. All is read at once, because on a slow line each reply takes seconds. Questions follow one by one, unless the
 * start isn't `isWanted` any more.
 */
export async function passLastGates(start: ReadyStart, isWanted: () => boolean): Promise<boolean> {
  const { strategyId, strategyName, symbol, leverage } = start
  const survey = fetchSurveyStatus()
  const balance = neededBalance(start)
  const [conflicts, ensureReady] = await Promise.all([
    findLeverageConflicts(strategyId, symbol, leverage),
    start.readGate?.(),
    survey,
    balance,
  ])
  return (
    isWanted() &&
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
