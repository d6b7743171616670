import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { keepBacktest, type BacktestRef } from './keptBacktest'
import { readBacktest, type BacktestRecord } from './record'

/** The strategy's latest run, as lists have it; undefined if there is none. Rejects if the service doesn't say. */
export async function fetchLatestBacktest(strategyId: string): Promise<unknown> {
  const rows = findList(await strategyApi.getBacktestList(strategyId, { page: 1, size: 1 }))
  if (!rows) throw new Error('no list of backtests')
  return rows[0]
}

/** A run with its trades. If the id isn't known, the strategy's latest. */
export async function fetchBacktest(run: BacktestRef): Promise<BacktestRecord | undefined> {
  const { strategyId } = run
  const backtestId = run.backtestId || fieldsOf(await fetchLatestBacktest(strategyId)).id('id', 'backtest_id')
  const reply = await strategyApi.getBacktestDetail(strategyId, backtestId)
  return keepBacktest(reply, { ...run, backtestId })
}

/** Completes a run from a list with everything that the service has about it; null if that is nothing. */
export const fetchWholeBacktest = async ({ strategyId, id }: BacktestRecord) =>
  readBacktest(await strategyApi.getBacktestDetail(strategyId, id)) ?? null

/** A page of a strategy's runs, or of all the user's runs, without their trades. */
export async function fetchBacktests(strategyId: string | null, page: number, size: number) {
  const reply = await (strategyId === null
    ? strategyApi.getGlobalBacktestList({ page, size })
    : strategyApi.getBacktestList(strategyId, { page, size }))
  const rows = findList(reply)?.filter(isPlainObject)
  return {
    rows: rows
      ?.flatMap((row) => readBacktest({ data: row }) ?? [])
      .map((run) => ({ ...run, strategyId: run.strategyId || strategyId || '' })),
    total: fieldsOf(unwrapData(reply)).number('total'),
  }
}
