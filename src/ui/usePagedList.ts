import { computed, reactive, ref, shallowRef } from 'vue'
import { useLatest } from './useLatest'
import { useRenewal, type RenewalOptions } from './useRenewal'

interface PagedReply<Row> {
  /** Missing when the reply doesn't say whether there are any, which counts as a failure. */
  rows: Row[] | null | undefined
  total?: number | null
  /** Rows of the page as it came, where some are left out. */
  received?: number
  /** Rows of a full page, where the service gives another number than it was asked for. */
  size?: number
}

export interface PagedListOptions<Row> {
  /** Rows of a full page; a shorter one is the last. */
  size?: number
  /** `isWanted` turns false when a newer call has overtaken this one. */
  load: (page: number, size: number, isWanted: () => boolean) => Promise<PagedReply<Row>>
  /** Names a row. A row that has moved on to the next page meanwhile then shows once. */
  key?: (row: Row) => string | number
}

/** Rows that a quiet renewal asks for at most, in pages. */
const MOST_RENEWED = 4

/**
 * A list that comes page by page, loaded when its page shows and anew as `useRenewal` says. Who comes back to it
 * finds the rows that he left, unless `whenShown` is "always".
 */
export function usePagedList<Row>(options: PagedListOptions<Row> & RenewalOptions): PagedList<Row> {
  const list = createPagedList(options)
  useRenewal(list, { whenShown: 'missing', ...options })
  return list
}

/**
 * The list alone, for one that several pages share. A failed refresh keeps the rows on screen, a failed page is
 * asked for again by the next `more` or `retry`, and a reply that a newer `reload` has overtaken changes
 * nothing. No call here rejects.
 */
export function createPagedList<Row>({ size = 15, load, key }: PagedListOptions<Row>) {
  const rows = shallowRef<Row[]>([])
  const total = ref<number | null>(null)
  const ended = ref(false)
  const loading = ref<'first' | 'more' | null>(null)
  const failed = ref<'first' | 'more' | null>(null)
  /** The last page on screen; 0 before the first. */
  const page = ref(0)
  const latest = useLatest()
  let received = 0

  async function loadPage(number: number): Promise<void> {
    const wanted = latest()
    const kind = number === 1 ? 'first' : 'more'
    loading.value = kind
    failed.value = null
    try {
      const reply = await load(number, size, wanted)
      if (!wanted()) return
      const next = reply.rows
      if (!next) throw new Error('the reply has no list')
      page.value = number
      const count = reply.received ?? next.length
      received = count + (number === 1 ? 0 : received)
      rows.value = number === 1 ? next : [...rows.value, ...onlyNew(next)]
      total.value = reply.total ?? null
      ended.value = count < (reply.size ?? size) || received >= (reply.total ?? Infinity)
    } catch {
      if (wanted()) failed.value = kind
    } finally {
      if (wanted()) loading.value = null
    }
  }

  /** The rows on screen stay where they are and get their news; what is new to the list joins at its end. */
  async function renew(nameOf: (row: Row) => string | number): Promise<void> {
    const wanted = latest()
    const pages = Math.min(page.value, MOST_RENEWED)
    const reply = await load(1, size * pages, wanted).catch(() => null)
    const next = reply?.rows
    if (!wanted() || !next) return
    const news = new Map(next.map((row) => [nameOf(row), row]))
    const count = reply.received ?? next.length
    const isAll = page.value === 1 && count < size
    const stay = rows.value.flatMap((row) => news.get(nameOf(row)) ?? (isAll ? [] : [row]))
    rows.value = [...stay, ...onlyNew(next)]
    total.value = reply.total ?? null
    if (page.value === 1) ended.value = isAll || count >= (reply.total ?? Infinity)
    if (failed.value === 'first') failed.value = null
  }

  function onlyNew(next: Row[]): Row[] {
    if (!key) return next
    const known = new Set(rows.value.map(key))
    return next.filter((row) => !known.has(key(row)))
  }

  return reactive({
    rows,
    total,
    ended,
    loading,
    failed,
    /** What a screen shows in the list's place. */
    view: computed(() => {
      if (rows.value.length > 0) return 'rows'
      if (failed.value) return 'failed'
      return page.value > 0 ? 'empty' : 'loading'
    }),
    key,
    /**
     * Starts again at the first page; with `clear`, for another question than before, without the old rows. With
     * `quiet`, nothing moves and further pages stay.
     */
    reload({ clear = false, quiet = false } = {}): Promise<void> {
      if (quiet && key && rows.value.length > 0) return renew(key)
      if (clear) {
        rows.value = []
        page.value = 0
        total.value = null
        ended.value = false
      }
      return loadPage(1)
    },
    /** The next page, when there is one and nothing is under way. */
    async more(): Promise<void> {
      if (page.value > 0 && !ended.value && !loading.value) await loadPage(page.value + 1)
    },
    retry: (): Promise<void> => loadPage(failed.value === 'more' ? page.value + 1 : 1),
  })
}

export type PagedList<Row> = ReturnType<typeof createPagedList<Row>>
