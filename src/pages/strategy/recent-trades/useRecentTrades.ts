import { computed, reactive, ref } from 'vue'
import { tradeResult } from '@/account/records/tradeResult'
import { currentToken } from '@/api/session'
import { usePage } from '@/platform/pages'
import { resultsNote } from '@/strategy/card/cardFigures'
import { findStrategyCard } from '@/strategy/record/fetchStrategy'
import { readStrategyId, strategyRefOf } from '@/strategy/record/strategyRef'
import type { StrategyOrder } from '@/strategy/trades/orders'
import { useLoaded } from '@/ui/useLoaded'
import { usePagedList, type PagedList } from '@/ui/usePagedList'
import {
  averageHold,
  fetchOwnTrades,
  fetchPublicTrades,
  keptTrades,
  matches,
  readDays,
  sumOfResults,
  type TradeFilter,
} from './trades'

const UNKNOWN_RESULT = tradeResult(null, null)
const STEP = 50

/** The trades of the strategy in the page's address, with the user's filter. */
export function useRecentTrades() {
  const { query } = usePage()
  const isMine = query.mode === 'mine'
  const { name = '', symbol = '', period = '' } = query
  const strategy = strategyRefOf(readStrategyId(query), { title: name, symbol, period })
  const filter = reactive<TradeFilter>({ days: readDays(query.days), side: 'all', result: 'all' })

  const list = usePagedList({
    size: 20,
    key: (order: StrategyOrder) => order.id,
    newestFirst: true,
    // For the user's own run, all trades arrive at once.
    whenShown: isMine ? 'always' : 'quietly',
    when: () => !isMine || currentToken.value !== '',
    about: () => [isMine, strategy.id, filter.days, ...(isMine ? [] : [filter.side, filter.result])].join(),
    kept: keptTrades,
    load: async (page, size) => {
      if (!strategy.id) return { rows: [] }
      return isMine
        ? fetchOwnTrades(strategy, filter.days)
        : fetchPublicTrades(strategy.id, filter, { page, size })
    },
  })

  const orders = computed(() => (isMine ? list.rows.filter((order) => matches(order, filter)) : list.rows))
  /** The user's own trades are all there, but thousands of rows at once would hold up the page. */
  const room = ref(STEP)
  const shown = computed((): PagedList<StrategyOrder> => {
    if (!isMine || list.view !== 'rows') return list
    const total = orders.value.length
    return {
      ...list,
      rows: orders.value.slice(0, room.value),
      total,
      view: total ? 'rows' : 'empty',
      ended: room.value >= total,
      more: async () => void (room.value += STEP),
    }
  })

  const figures = computed(() => {
    const { summary } = list
    const closed = orders.value.filter(({ status }) => status !== 'open')
    const isSummedUp = isMine || list.ended
    return {
      /** How many of the trades are still open. */
      open: orders.value.length - closed.length,
      winRate: summary?.winRate ?? null,
      payoff: summary?.payoff ?? null,
      won: summary?.won ?? null,
      lost: summary?.lost ?? null,
      holdMinutes: summary && averageHold(closed),
      profit: summary?.profit ?? (summary && !isMine ? sumOfResults(closed) : UNKNOWN_RESULT),
      /** If the profit and the holding time are only those of some trades, of how many. */
      loaded: summary && !isSummedUp ? closed.length : null,
    }
  })

  // What the strategy of somebody else did is a test, which only its record says.
  const record = useLoaded(() => findStrategyCard(strategy.id), { when: () => !isMine })
  const scope = computed(() => {
    const [newest] = list.rows
    return {
      pair: strategy.symbol || newest?.pair || '',
      period: strategy.period || newest?.period || '',
      runningDays: list.summary?.runningDays ?? null,
      test: record.data ? resultsNote(record.data) : '',
    }
  })

  return { isMine, strategy, filter, shown, figures, scope }
}
