import { storeForUser } from '@/session/userState'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { storage } from '@/platform/storage'
import { readBacktest, type BacktestRecord } from './record'

const KEY = 'strategy-backtest-result-cache'

export interface BacktestRef {
  strategyId: string
  strategyName: string
  backtestId: string
}

/**
 * Reads a run, and stores it so that the page of its result shows it at once. Anything that the reply leaves out is
 * taken from `known`. Undefined if the reply contains no run.
 */
export function keepBacktest(reply: unknown, known: Partial<BacktestRef> = {}): BacktestRecord | undefined {
  const row = unwrapData(reply)
  if (!isPlainObject(row)) return undefined
  const field = fieldsOf(row)
  const named = {
    ...row,
    id: field.value('id', 'backtest_id') ?? known.backtestId,
    strategy_id: field.value('strategy_id') ?? known.strategyId,
    strategy_name: field.value('strategy_name') ?? known.strategyName,
  }
  storeForUser(KEY, named)
  return readBacktest(named)
}

/** The run that was last started or shown. */
export const keptBacktest = () => readBacktest(storage.get(KEY))

export const forgetBacktest = () => storage.remove(KEY)
