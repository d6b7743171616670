import { reactive, ref, toRefs, watch } from 'vue'
import { fieldsOf } from '@/api/fields'
import { findList, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { preparePage } from '@/platform/pages'
import { serviceNow } from '@/platform/serviceTime'
import { strategyDeeds } from '@/session/strategyDeeds'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/record/card'
import { noteFirstSeen } from '@/strategy/record/seenSettings'
import { expectCards, followStrategyChanges, withChange } from '@/strategy/record/strategyChanges'
import { usePagedList, type PagedList, type PagedReply } from '@/ui/usePagedList'
import { askedAhead } from './askedAhead'
import { askPatiently } from './patiently'
import { fetchFirstRanking } from './rankings'
import { useSettledRows } from './settledRows'
import type { SortKey, SortOrder } from './sorting'
import { wholeList } from './wholeList'

export type ListedCategory = 'recommend' | 'selected' | 'official' | 'mine'

/** Fields that are "all" or empty aren't sent. */
export interface StrategyQuery {
  keyword?: string
  /** The code of a category of the Square. */
  categoryCode?: string
  sort?: SortKey
  order?: SortOrder
  /** Only for the user's own strategies. */
  status?: string
  source?: string
}

export type StrategyList = PagedList<StrategyCard> & {
  /** Changes one strategy on screen, for example after a start. */
  patch(id: string, change: (card: StrategyCard) => StrategyCard): void
  /** When the service last sent the first page; null before that. */
  readonly updatedAt: number | null
}

/** Cards of a page. */
export const PAGE_SIZE = 15
/** Few users have more strategies of their own. */
const MOST_OWN = 50

const TABS = { recommend: 'recommended', selected: 'star', official: 'square' }

/** The service can sort by these, and has an order of its own. For any other, all strategies are loaded first. */
const SORTS = { monthlyReturn: 'monthly_return', winRate: 'win_rate', trades: 'total_trades' } as const
const isSortedHere = ({ sort = 'comprehensive' }: StrategyQuery) =>
  sort !== 'comprehensive' && !(sort in SORTS)

/**
 * The strategies of a category, page by page. When their pane shows again, all loaded pages are still there and are
 * renewed quietly. Another keyword or category removes the old cards first; another order keeps them until the sorted
 * ones are there. `arrange` puts the cards of each page in order, so that none moves when the next page arrives.
 */
export function useStrategyList(
  category: ListedCategory,
  query: () => StrategyQuery = () => ({}),
  arrange: (cards: StrategyCard[], page: number) => StrategyCard[] = (cards) => cards,
): StrategyList {
  preparePage(category === 'mine' ? '/pages/strategy/my-strategy-detail' : '/pages/strategy/detail')
  const updatedAt = ref<number | null>(null)

  async function loadPage(page: number, size: number, isWanted: () => boolean, question = query()) {
    const upToDate = expectCards()
    const reply = await ask(category, question, { page, size }, isWanted)
    const rows = findList(reply)
    if (rows && page === 1 && isWanted()) updatedAt.value = serviceNow()
    const cards = rows && upToDate(rows.map((row) => normalizeStrategyCard(row, category)))
    if (cards && category === 'mine' && isWanted()) noteFirstSeen(cards)
    return {
      rows: cards,
      received: rows?.length,
      total: fieldsOf(unwrapData(reply)).number('total'),
    }
  }
  const loadSorted = wholeList(loadPage, (cards) => arrange(cards, 1))

  const settled = useSettledRows(
    query,
    async (question) => (await loadPage(1, MOST_OWN, () => false, question)).rows,
  )
  const list = usePagedList<StrategyCard>({
    size: PAGE_SIZE,
    key: (card) => card.id,
    whenShown: 'quietly',
    about: () => JSON.stringify(questionOf(query())),
    outdatedBy: strategyDeeds,
    async load(page, size, isWanted): Promise<PagedReply<StrategyCard>> {
      if (isSortedHere(query())) return loadSorted(page, size, isWanted)
      const reply = await loadPage(page, size, isWanted)
      const rows = reply.rows && arrange(reply.rows, page)
      return { ...reply, rows: rows && page === 1 ? await settled.join(rows, list.rows) : rows }
    },
  })

  watch(
    () => [query().sort, query().order].join(),
    () => list.reload(),
  )

  function patch(id: string, change: (card: StrategyCard) => StrategyCard) {
    if (list.rows.some((card) => card.id === id)) {
      list.rows = list.rows.map((card) => (card.id === id ? change(card) : card))
    }
  }

  followStrategyChanges((change) => {
    const { id, status } = change
    library.forget()
    settled.add(id)
    if (status === 'deleted') void list.remove(id)
    else patch(id, (card) => withChange(card, change))
  })

  return reactive({ ...toRefs(list), patch, updatedAt })
}

const wish = (value = '') => (value === 'all' ? undefined : value.trim() || undefined)

const questionOf = ({ keyword, categoryCode, status, source }: StrategyQuery) => ({
  keyword: wish(keyword),
  category: wish(categoryCode),
  status: wish(status),
  source: wish(source),
})

const sortOf = ({ sort = 'comprehensive', order = 'desc' }: StrategyQuery) => ({
  sort_by: SORTS[sort as keyof typeof SORTS],
  sort_order: order,
})

interface Paging {
  page: number
  size: number
}

const libraryQuestion = (category: keyof typeof TABS, query: StrategyQuery, paging: Paging) => ({
  tab: TABS[category],
  ...paging,
  ...questionOf(query),
  ...sortOf(query),
})

const FIRST_PAGE = { page: 1, size: PAGE_SIZE }

const library = askedAhead(
  (question: ReturnType<typeof libraryQuestion>) => strategyApi.getLibrary(question),
  {
    recommend: libraryQuestion('recommend', {}, FIRST_PAGE),
    selected: libraryQuestion('selected', {}, FIRST_PAGE),
    official: libraryQuestion('official', {}, FIRST_PAGE),
  },
  fetchFirstRanking,
)

const ask = (
  category: ListedCategory,
  query: StrategyQuery,
  paging: Paging,
  isWanted: () => boolean,
): Promise<unknown> =>
  category === 'mine'
    ? askPatiently(() => strategyApi.getMine({ ...paging, ...questionOf(query) }), isWanted)
    : library.ask(category, libraryQuestion(category, query, paging), isWanted)
