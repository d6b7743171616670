import { watch } from 'vue'
import { currentSession } from '@/api/session'
import { preparePage } from '@/platform/pages'
import { soon } from '@/platform/system'
import { askAhead, takeAskedAhead } from '@/strategy/list/askedAhead'
import { askPatiently } from '@/strategy/list/patiently'
import { usePagedList, type PagedReply } from '@/ui/usePagedList'
import { fetchPlazaPage, type PlazaQuery, type PlazaStrategy } from './plazaStrategy'

type Order = Pick<PlazaQuery, 'sort_by' | 'sort_order'>
type Question = Omit<PlazaQuery, keyof Order | 'page' | 'page_size'>

const PAGE_SIZE = 20

/** What each board asks for when it first shows. */
const BOARDS: PlazaQuery[] = [
  { board: 'recommended' },
  { board: 'featured' },
  { board: 'all', sort_by: 'default', sort_order: 'desc' },
]

/**
 * Strategies of the plaza, page by page. They stay where they are when their pane shows again, and are renewed
 * quietly. Another order keeps them until the sorted ones are there.
 */
export function usePlazaList(question: () => Question, order: () => Order = () => ({})) {
  preparePage('/pages/strategy/detail-bg')
  const list = usePagedList<PlazaStrategy>({
    size: PAGE_SIZE,
    key: ({ id }) => id,
    whenShown: 'quietly',
    about: () => JSON.stringify(question()),
    async load(page, size, isWanted) {
      const query = { ...question(), ...order(), page, page_size: size }
      const reply = await askPatiently(
        () => (takeAskedAhead(nameOf(query)) as Answer | undefined) ?? fetchPlazaPage(query),
        isWanted,
      )
      soon(() => askForOthers(query.board))
      return reply
    },
  })
  watch(
    () => JSON.stringify(order()),
    () => list.reload(),
  )
  return list
}

type Answer = Promise<PagedReply<PlazaStrategy>>

/** In whatever order its members stand. */
const nameOf = (query: PlazaQuery) =>
  `plaza ${JSON.stringify(
    Object.entries(query)
      .filter(([, value]) => value)
      .sort(),
  )}`

let areOthersAsked = false
watch(currentSession, () => (areOthersAsked = false), { flush: 'sync' })

/** Asks for the other boards ahead, so that their cards show at once. */
function askForOthers(shown = '') {
  if (areOthersAsked) return
  areOthersAsked = true
  for (const board of BOARDS) {
    const query = { ...board, page: 1, page_size: PAGE_SIZE }
    if (board.board !== shown) askAhead(nameOf(query), () => fetchPlazaPage(query))
  }
}
