import { watch } from 'vue'
import { preparePage } from '@/platform/pages'
import { arrangedList } from '@/strategy/list/arrangedList'
import { askedAhead } from '@/strategy/list/askedAhead'
import { usePagedList } from '@/ui/usePagedList'
import { fetchPlazaPage, type PlazaQuery, type PlazaStrategy } from './plazaStrategy'
import { isUnlisted } from './unlisted'

type Order = Pick<PlazaQuery, 'sort_by' | 'sort_order'>
type Question = Omit<PlazaQuery, keyof Order | 'page' | 'page_size'>

const PAGE_SIZE = 20

const FIRST_PAGE = { page: 1, page_size: PAGE_SIZE }

const boards = askedAhead(fetchPlazaPage, {
  recommended: { board: 'recommended', ...FIRST_PAGE },
  featured: { board: 'featured', ...FIRST_PAGE },
  all: { board: 'all', sort_by: 'default', sort_order: 'desc', ...FIRST_PAGE },
})

/**
 * Strategies of the plaza, page by page. When their pane shows again, they are still there and are renewed quietly.
 * Another order keeps them until the sorted ones are there.
 */
export function usePlazaList(question: () => Question, order: () => Order = () => ({})) {
  preparePage('/pages/strategy/detail-bg')
  const list = usePagedList<PlazaStrategy>({
    size: PAGE_SIZE,
    key: ({ id }) => id,
    whenShown: 'quietly',
    about: () => JSON.stringify(question()),
    load(page, size, isWanted) {
      const query = { ...question(), ...order(), page, page_size: size }
      return boards.ask(query.board ?? '', query, isWanted)
    },
  })
  watch(
    () => JSON.stringify(order()),
    () => list.reload(),
  )
  return arrangedList(list, (rows) => rows.filter(({ id }) => !isUnlisted(id)))
}
