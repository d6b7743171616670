import { reactive, watch } from 'vue'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { fetchBacktest } from '@/strategy/backtest/fetchBacktest'
import { keptBacktest } from '@/strategy/backtest/keptBacktest'
import { BACKTEST_POLL_MS, isUnderWay } from '@/strategy/backtest/record'
import { useLoaded } from '@/ui/useLoaded'
import { usePoll } from '@/ui/usePoll'
import { findRun } from './findRun'

/** The run that the page's address names. While the service works on it, the page asks anew as long as it shows. */
export function useBacktestRun() {
  const page = usePage()
  const { named, kept } = findRun(page.query, keptBacktest())
  const subject = reactive(named)

  const run = useLoaded(() => fetchBacktest(subject), {
    initial: kept,
    when: () => subject.strategyId !== '',
    whenShown: 'missing',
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

  // One toast for a connection that stays away: what was known stays on screen.
  let isTold = false
  watch(
    () => run.loading,
    (loading) => {
      if (loading) return
      if (run.failed && run.data && !isTold) toast('strategy_backtest_result_pages_text38')
      isTold = run.failed
    },
  )
  return { run, subject }
}
