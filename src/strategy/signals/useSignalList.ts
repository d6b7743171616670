/*
 * Loads a strategy's signals page by page for either of two lists, and keeps the filters, counts
 * and open groups that go with them. The entry in LISTS decides which API method is called, which
 * counts are read and which status chips exist. Choosing a chip changes the filter, the filter
 * changes what usePagedList is about, and load then sends it along. Each wanted reply also updates
 * the counts from which the figures are computed.
 */
import { computed, reactive, shallowRef } from 'vue'
import { fieldsOf } from '@/api/fields'
import { compactBody, findList, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { usePage } from '@/platform/pages'
import { readStrategyId } from '@/strategy/record/strategyRef'
import { formatCount } from '@/ui/format'
import { usePagedList } from '@/ui/usePagedList'
import { mergeHoldingSignalRecords, type SignalRecord } from './signals'

/** The two lists: how the keys of their texts begin, what the service counts, and which signals it can leave out. */
const LISTS = {
  live: {
    call: 'getSignalComparisons',
    title: 'page.strategy.signalRecords',
    texts: 'signalRecords',
    counts: {
      total_signals: 'statAll',
      live_opened: 'statLiveOpened',
      matched: 'statMatched',
      differences: 'statDifferences',
    },
    statuses: { skipped: 'filterSkipped', abnormal: 'filterAbnormal' },
  },
  backtest: {
    call: 'getBacktestSignals',
    title: 'page.strategy.backtestSignals',
    texts: 'page.backtestSignals',
    counts: {
      total_signals: 'statAll',
      backtest_executed: 'statBacktestExecuted',
      holding_skipped: 'statHoldingSkipped',
      other_skipped: 'statOtherSkipped',
    },
    statuses: { executed: 'filterExecuted', holding_position: 'filterHoldingSkipped' },
  },
} as const

/** All signals of the strategy in the page's address, with the user's filters. */
export function useSignalList(name: keyof typeof LISTS) {
  const { call, title, texts, counts, statuses } = LISTS[name]
  const { query } = usePage()
  const id = readStrategyId(query)
  // Text that isn't a positive number, such as "x", becomes undefined instead of NaN.
  const backtestId = Number(query.backtestId) > 0 ? Number(query.backtestId) : undefined
  const textOf = (word: string) => `${texts}.${word}`

  const filter = reactive({ direction: '', status: '' })
  // Shallow, so the figures follow when the whole object is replaced, not when one count in it is
  // set.
  const known = shallowRef<Record<string, unknown>>({})

  const list = usePagedList({
    size: 10,
    key: (signal: SignalRecord) => signal.id,
    // Changes with either filter: "," without any, "short,holding_position" with both.
    about: () => Object.values(filter).join(),
    async load(page, size, isWanted) {
      // Without a strategy there is nothing to ask for; the list is simply empty.
      if (!id) return { rows: [] }
      const reply = await strategyApi[call](id, { page, size, ...filter, backtestId })
      const data = fieldsOf(unwrapData(reply))
      const summary = fieldsOf(data.record('summary'))
      const counted = Object.keys(counts).map((count) => [count, summary.number(count)])
      // Under a filter the total covers just the matches, so it is dropped rather than shown as
      // the count of all signals.
      const total = filter.direction || filter.status ? null : data.number('total')
      // An outdated reply must not change the counts. The summary's total_signals is spread last
      // and wins over the total. The inner compactBody takes out missing counts first, or they
      // would overwrite that total.
      if (isWanted())
        // A count that this reply leaves out stays.
        known.value = {
          ...known.value,
          ...compactBody({ total_signals: total, ...compactBody(Object.fromEntries(counted)) }),
        }
      // received is the number of rows before folding. Ten signals may become 8 rows, and counting
      // those would make a full page look like the last one.
      const rows = findList(reply)
      // Anything but a real boolean is passed on as undefined, which means that the service hasn't
      // said.
      const hasMore = data.value('has_more')
      return {
        rows: rows && mergeHoldingSignalRecords(rows),
        received: rows?.length,
        hasMore: typeof hasMore === 'boolean' ? hasMore : undefined,
      }
    },
  })

  // The values are also what the filter holds and the service receives, so they can't be renamed
  // freely.
  const chips = [
    { value: '', label: textOf('filterAll') },
    { value: 'long', label: textOf('filterLong') },
    { value: 'short', label: textOf('filterShort') },
    ...Object.entries(statuses).map(([value, word]) => ({ value, label: textOf(word) })),
  ]
  // With no filter set the result is [''], which is the value of the chip for all signals.
  const chosen = computed(() => {
    const narrowing = Object.values(filter).filter(Boolean)
    return narrowing.length ? narrowing : ['']
  })

  /** The filters for side and status work together. */
  function choose(chip: string): void {
    // Choosing an active chip again wouldn't change the filter, so it reloads explicitly. A new
    // side replaces the old one and leaves the status alone, and the other way round.
    if (chosen.value.includes(chip)) void list.reload()
    else if (!chip) Object.assign(filter, { direction: '', status: '' })
    else filter[chip in statuses ? 'status' : 'direction'] = chip
  }

  const figures = computed(() =>
    Object.entries(counts).map(([count, word]) => ({
      label: textOf(word),
      value: formatCount(known.value[count]),
    })),
  )

  /** The groups that are open. */
  const unfolded = reactive(new Set<string>())
  // delete returns true if the group was open, and then add isn't reached.
  const toggle = (group: string) => unfolded.delete(group) || unfolded.add(group)

  return {
    title,
    textOf,
    strategy: { name: query.name, scope: [query.symbol, query.period].filter(Boolean).join(' · ') || '--' },
    list,
    figures,
    chips,
    chosen,
    choose,
    unfolded,
    toggle,
  }
}
