import { computed, reactive, toRefs } from 'vue'
import type { PagedList } from '@/ui/usePagedList'

/** A list whose rows a pane shows in an order or a choice of its own, or among others. */
export function arrangedList<Row>(
  list: PagedList<Row>,
  arrange: (rows: readonly Row[]) => Row[],
): PagedList<Row> {
  const rows = computed(() => arrange(list.rows))
  const view = computed(() => (rows.value.length > 0 ? 'rows' : list.view))
  return reactive({ ...toRefs(list), rows, view }) as PagedList<Row>
}
