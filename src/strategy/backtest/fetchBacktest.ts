import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { keepBacktest, type BacktestRef } from './keptBacktest'
import { readBacktest, type BacktestRecord } from './record'

/** The strategy's latest run, as lists tell it; nothing when there is none. Rejects where the service doesn't say. */
export async function fetchLatestBacktest(strategyId: string): Promise<unknown> {
  const rows = findList(await strategyApi.getBacktestList(strategyId, { page: 1, size: 1 }))
  if (!rows) throw new Error('no list of backtests')
  return rows[0]
}

/** A run with its trades; the strategy's latest where the id isn't known. */
export async function fetchBacktest(run: BacktestRef): Promise<BacktestRecord | undefined> {
  const { strategyId } = run
  const backtestId = run.backtestId || fieldsOf(await fetchLatestBacktest(strategyId)).id('id', 'backtest_id')
  const reply = await strategyApi.getBacktestDetail(strategyId, backtestId)
  return keepBacktest(reply, { ...run, backtestId })
}

/** A run of a list with all that the service knows of it; null where it gives none. */
export const fetchWholeBacktest = async ({ strategyId, id }: BacktestRecord) =>
  readBacktest(await strategyApi.getBacktestDetail(strategyId, id)) ?? null

/** A page of a strategy's runs, or of all that the user has made; their trades aren't there. */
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
