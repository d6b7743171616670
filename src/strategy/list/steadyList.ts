import { computed, reactive, shallowRef, toRefs, watch } from 'vue'
import type { PagedList } from '@/ui/usePagedList'

/**
 * For a list that is searched while the user types. The previous rows stay until the new ones are there, or until it
 * is known that there are none. Until then, `loading` is "first".
 */
export function steadyList<Row>(list: PagedList<Row>): PagedList<Row> {
  const before = shallowRef<{ rows: Row[]; total: number | null }>({ rows: [], total: null })
  watch(
    () => [list.rows, list.view],
    () => {
      if (list.view !== 'loading') before.value = { rows: list.rows, total: list.total }
    },
    { immediate: true },
  )
  const shown = computed(() => (list.view === 'loading' ? before.value : list))
  const rows = computed(() => shown.value.rows)
  const total = computed(() => shown.value.total)
  const view = computed(() => (rows.value.length > 0 ? 'rows' : list.view))
  return reactive({ ...toRefs(list), rows, total, view }) as PagedList<Row>
}
