import { computed, reactive, toRefs } from 'vue'
import type { PagedList } from '@/ui/usePagedList'

/** For a pane that shows a list's rows in its own order or selection, or together with others. */
export function arrangedList<Row>(
  list: PagedList<Row>,
  arrange: (rows: readonly Row[]) => Row[],
): PagedList<Row> {
  const rows = computed(() => arrange(list.rows))
  const view = computed(() => {
    if (rows.value.length > 0) return 'rows'
    // None of the rows so far is shown.
    return list.view === 'rows' ? (list.ended ? 'empty' : 'loading') : list.view
  })
  return reactive({ ...toRefs(list), rows, view }) as PagedList<Row>
}
