import { watch } from 'vue'
import { failureText } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { findList, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/card/card'
import { followStrategyChanges, withRunStatus } from '@/strategy/card/strategyChanges'
import { usePagedList, type PagedList } from '@/ui/usePagedList'
import { askPatiently } from './patiently'
import type { SortKey, SortOrder } from './sorting'

export type ListedCategory = 'recommend' | 'selected' | 'official' | 'mine'

/** What "all" or nothing is given for isn't asked for. */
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
  /** Changes one strategy on screen, such as after a start. */
  patch(id: string, change: (card: StrategyCard) => StrategyCard): void
}

const TABS = { recommend: 'recommended', selected: 'star', official: 'square' }

/** The service sorts by these; by others a list sorts itself. */
const SORTS = { monthlyReturn: 'monthly_return', winRate: 'win_rate', trades: 'total_trades' } as const

/**
 * The strategies of a category, page by page. They stay with their further pages when their pane shows again, and
 * are renewed quietly. Another keyword or category asks anew, without the old cards; another sort keeps them until
 * the sorted ones are there. A failure that leaves cards on screen is told by a toast.
 */
export function useStrategyList(
  category: ListedCategory,
  query: () => StrategyQuery = () => ({}),
): StrategyList {
  const list = usePagedList<StrategyCard>({
    key: (card) => card.id,
    whenShown: 'quietly',
    about: () => JSON.stringify(questionOf(query())),
    async load(page, size, isWanted) {
      try {
        const reply = await askPatiently(() => ask(category, query(), { page, size }), isWanted)
        const rows = findList(reply)
        return {
          rows: rows?.map((row) => normalizeStrategyCard(row, category)),
          total: fieldsOf(unwrapData(reply)).number('total'),
        }
      } catch (error) {
        if (page === 1 && isWanted() && list.rows.length > 0) toast(failureText(error))
        throw error
      }
    },
  })

  watch(
    () => JSON.stringify(sortOf(query())),
    () => list.reload(),
  )

  function patch(id: string, change: (card: StrategyCard) => StrategyCard) {
    if (list.rows.some((card) => card.id === id)) {
      list.rows = list.rows.map((card) => (card.id === id ? change(card) : card))
    }
  }

  const { visible } = usePage()
  followStrategyChanges(({ id, status }) => {
    if (status === 'deleted') list.rows = list.rows.filter((card) => card.id !== id)
    else if (status) patch(id, (card) => withRunStatus(card, status))
    // A start may have made a strategy; a pane out of sight learns of it when it shows.
    if (visible.value && !list.loading) void list.reload({ quiet: true })
  })

  return Object.assign(list, { patch })
}

const wish = (value?: string) => (value === 'all' ? undefined : value?.trim())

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

function ask(category: ListedCategory, query: StrategyQuery, paging: { page: number; size: number }) {
  const { category: code, status, source, keyword } = questionOf(query)
  // Told by the list itself, after the second attempt.
  const options = { silent: true }
  if (category === 'mine') return strategyApi.getMine({ ...paging, keyword, status, source }, options)
  const tab = TABS[category]
  return strategyApi.getLibrary({ tab, ...paging, keyword, category: code, ...sortOf(query) }, options)
}
