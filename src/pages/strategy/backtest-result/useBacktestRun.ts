import { reactive, watch } from 'vue'
import { usePage } from '@/platform/pages'
import { fetchBacktest } from '@/strategy/backtest/fetchBacktest'
import { keptBacktest } from '@/strategy/backtest/keptBacktest'
import { BACKTEST_POLL_MS, isUnderWay } from '@/strategy/backtest/record'
import { usePageSubject } from '@/ui/usePageSubject'
import { usePoll } from '@/ui/usePoll'
import { findRun } from './findRun'

/**
 * The run that the page's address names. While the service is working on it, the page keeps asking as long as it
 * shows.
 */
export function useBacktestRun() {
  const page = usePage()
  const { named, kept } = findRun(page.query, keptBacktest())
  const subject = reactive(named)

  const { item: run, isGone } = usePageSubject(() => fetchBacktest(subject), {
    id: subject.strategyId,
    initial: kept,
  })
  watch(
    () => run.data,
    (data) => {
      if (data) subject.backtestId ||= data.id
    },
  )

  const isPolled = () => !run.loading && run.data !== null && isUnderWay(run.data)
  usePoll(() => run.reload(), { every: BACKTEST_POLL_MS, when: isPolled })
  page.onShow(() => isPolled() && void run.reload())
  return { run, subject, isGone }
}
