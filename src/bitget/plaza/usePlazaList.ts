import { watch } from 'vue'
import { preparePage } from '@/platform/pages'
import { usePagedList } from '@/ui/usePagedList'
import { fetchPlazaPage, type PlazaQuery, type PlazaStrategy } from './plazaStrategy'

type Order = Pick<PlazaQuery, 'sort_by' | 'sort_order'>

/**
 * Strategies of the plaza, page by page. They stay where they are when their pane shows again, and are renewed
 * quietly. Another order keeps them until the sorted ones are there.
 */
export function usePlazaList(
  question: () => Omit<PlazaQuery, 'page' | 'page_size' | keyof Order>,
  order: () => Order = () => ({}),
) {
  preparePage('/pages/strategy/detail-bg')
  const list = usePagedList<PlazaStrategy>({
    size: 20,
    key: ({ id }) => id,
    whenShown: 'quietly',
    about: () => JSON.stringify(question()),
    load: (page, size) => fetchPlazaPage({ ...question(), ...order(), page, page_size: size }),
  })
  watch(
    () => JSON.stringify(order()),
    () => list.reload(),
  )
  return list
}
