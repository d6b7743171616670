import { computed, reactive, ref, shallowRef } from 'vue'
import { ignoreDoubleTap } from '@/platform/taps'
import { useIsLeft, useLatest } from './useLatest'
import { useRenewal, type RenewalOptions } from './useRenewal'

export interface PagedReply<Row, Summary = unknown> {
  /** Missing if the reply doesn't say whether there are any, which counts as a failure. */
  rows: Row[] | null | undefined
  total?: number | null
  /** How many rows the page had, if some of them are left out here. */
  received?: number
  /** How many rows a full page has, if the service gives another number than it was asked for. */
  size?: number
  /** Whether another page follows, if the service says so. Otherwise every full page is followed by another. */
  hasMore?: boolean
  /** What it says of the whole list, such as a sum. */
  summary?: Summary
}

export interface PagedListOptions<Row, Summary = unknown> {
  /** Rows of a full page; a shorter one is the last. */
  size?: number
  /** `isWanted` turns false when a newer call has overtaken this one. */
  load: (page: number, size: number, isWanted: () => boolean) => Promise<PagedReply<Row, Summary>>
  /** Identifies a row. If a row moves to the next page between two calls, it still shows only once. */
  key?: (row: Row) => string | number
  /** The latest row comes first. A quiet renewal then puts new rows there, and drops those that have left the list. */
  newestFirst?: boolean
  /** Keeps each first page under what it is `about`, as `useLoaded` does. */
  kept?: Map<unknown, PagedReply<Row, Summary>>
  about?: () => unknown
}

/** How many rows a quiet renewal asks for at most, unless a single page has more. */
const MOST_RENEWED = 50
/** After so many pages without a new row, the next one comes only if the user asks for it. */
const MOST_BARREN = 3

/**
 * A list that comes page by page. It is loaded when its page shows, and again as `useRenewal` says. Users who come
 * back find the rows where they left them, unless `whenShown` is "always".
 */
export function usePagedList<Row, Summary = unknown>(
  options: PagedListOptions<Row, Summary> & RenewalOptions,
): OwnList<Row, Summary> {
  const list = createPagedList(options)
  useRenewal(list, { whenShown: 'missing', ...options })
  return list
}

/**
 * Just the list, for one that several pages share. After a failed refresh the rows stay on screen, the next `more` or
 * `retry` asks for a failed page again, and a reply that a newer `reload` has overtaken changes nothing. No call here
 * rejects.
 */
export function createPagedList<Row, Summary = unknown>({
  size = 15,
  load,
  key,
  newestFirst = false,
  kept,
  about = () => undefined,
}: PagedListOptions<Row, Summary>) {
  const rows = shallowRef<Row[]>([])
  const total = ref<number | null>(null)
  const ended = ref(false)
  const loading = ref<'first' | 'more' | null>(null)
  const failed = ref<'first' | 'more' | null>(null)
  /** What has failed, for `ErrorState`: it may say why. */
  const error = shallowRef<unknown>(null)
  /** The last page on screen; 0 before the first. */
  const page = ref(0)
  const summary = shallowRef<Summary | null>(null)
  /** What is on screen is from before. */
  const old = ref(false)
  const latest = useLatest()
  const isLeft = useIsLeft()
  /** Rows taken out since their page came. Everything after them has moved up by this many places. */
  let removed = 0
  /** How many pages in a row have brought nothing new: what they had is known already, or isn't wanted here. */
  const barren = ref(0)
  const paused = computed(() => barren.value >= MOST_BARREN && !ended.value)

  async function loadPage(kind: 'first' | 'more'): Promise<void> {
    const wanted = latest()
    const before = kind === 'first' ? 0 : removed
    const number = kind === 'first' ? 1 : page.value + 1 - Math.ceil(before / size)
    const subject = about()
    loading.value = kind
    failed.value = null
    try {
      const reply = await load(number, size, wanted)
      if (kind === 'first') keep(subject, reply)
      if (!wanted()) return
      if (!reply.rows) throw new Error('the reply has no list')
      removed = kind === 'first' ? 0 : removed - before
      take(number, reply, kind === 'first' ? reply.rows : [...rows.value, ...onlyNew(reply.rows)])
      old.value = false
    } catch (problem) {
      if (!wanted()) return
      failed.value = kind
      error.value = problem
    } finally {
      if (wanted()) loading.value = null
    }
  }

  function take(number: number, reply: PagedReply<Row, Summary>, all: Row[]) {
    const count = reply.received ?? reply.rows?.length ?? 0
    page.value = number
    total.value = reply.total ?? null
    summary.value = reply.summary ?? null
    barren.value = all.length > rows.value.length || number === 1 ? 0 : barren.value + 1
    rows.value = all
    const full = reply.size ?? size
    const isLast = count < full || (number - 1) * full + count >= (reply.total ?? Infinity)
    ended.value = count === 0 || !(reply.hasMore ?? !isLast)
  }

  function keep(subject: unknown, reply: PagedReply<Row, Summary>) {
    if (reply.rows && !isLeft()) kept?.set(subject, reply)
  }

  /** Begins with what is known about the question, or with nothing. */
  function begin() {
    const reply = kept?.get(about())
    removed = 0
    take(1, reply ?? { rows: [] }, reply?.rows ?? [])
    old.value = reply !== undefined
    if (reply) return
    page.value = 0
    ended.value = false
  }
  begin()

  /** The rows on screen are updated where they are. New ones join at the end, unless the newest come first. */
  async function renew(nameOf: (row: Row) => string | number): Promise<void> {
    const wanted = latest()
    // The page that was on its way is asked for again after this.
    const wantsMore = loading.value === 'more'
    loading.value = null
    const pages = Math.min(page.value, Math.max(1, Math.floor(MOST_RENEWED / size)))
    const subject = about()
    let problem: unknown = null
    const reply = await load(1, size * pages, wanted).catch((reason: unknown) => {
      problem = reason
      return null
    })
    const next = reply?.rows
    if (next && pages === 1) keep(subject, reply)
    if (!wanted()) return
    failed.value = next ? null : 'first'
    error.value = problem
    if (!next) return
    const news = new Map(next.map((row) => [nameOf(row), row]))
    const count = reply.received ?? next.length
    const isAll = page.value === 1 && count < size
    if (newestFirst) {
      const last = rows.value.map((row) => news.has(nameOf(row))).lastIndexOf(true)
      rows.value = [...next, ...(isAll || last < 0 ? [] : rows.value.slice(last + 1))]
      if (last < 0) ended.value = false
      if (last < 0 || pages === page.value) {
        page.value = pages
        removed = 0
      }
    } else {
      const stay = rows.value.flatMap((row) => news.get(nameOf(row)) ?? (isAll ? [] : [row]))
      rows.value = [...stay, ...onlyNew(next)]
    }
    total.value = reply.total ?? null
    summary.value = reply.summary ?? null
    old.value = false
    if (page.value === 1) ended.value = !(reply.hasMore ?? (!isAll && count < (reply.total ?? Infinity)))
    if (wantsMore && !ended.value) await loadPage('more')
  }

  function onlyNew(next: Row[]): Row[] {
    if (!key) return next
    const known = new Set(rows.value.map(key))
    return next.filter((row) => !known.has(key(row)))
  }

  return reactive({
    rows,
    total,
    summary,
    old,
    ended,
    loading,
    failed,
    error,
    /** What a screen shows in the list's place. */
    view: computed(() => {
      if (rows.value.length > 0) return 'rows'
      if (failed.value) return 'failed'
      return ended.value || paused.value ? 'empty' : 'loading'
    }),
    /** There may be more, but the last pages have brought nothing new. `goOn` looks further. */
    paused,
    key,
    /**
     * Starts over with the first page. With `clear`, the old rows go first: they were for another question. With
     * `quiet`, nothing moves and further pages stay.
     */
    reload({ clear = false, quiet = false } = {}): Promise<void> {
      // Who has asked for the first page gets it in the service's order, even if something has changed since.
      if (quiet && key && rows.value.length > 0 && loading.value !== 'first') return renew(key)
      if (clear) begin()
      return loadPage('first')
    },
    /** Loads the next page, if there is one and nothing is on its way. */
    async more(): Promise<void> {
      if (page.value > 0 && !ended.value && !loading.value && !paused.value) await loadPage('more')
    },
    /** From here on, pages may be without a new row until one has some. */
    goOn(): Promise<void> {
      barren.value = -Infinity
      return loadPage('more')
    },
    /** Takes out a row that has left the list. The next page skips none because of it: see `removed`. */
    async remove(name: string | number): Promise<void> {
      const rest = rows.value.filter((row) => key?.(row) !== name)
      removed += rows.value.length - rest.length
      if (total.value !== null) total.value -= rows.value.length - rest.length
      rows.value = rest
      // Another row is now under the finger.
      ignoreDoubleTap()
      if (rest.length === 0 && !ended.value && !loading.value) await loadPage('first')
    },
    retry: (): Promise<void> =>
      failed.value === 'first' && page.value > 1 && key ? renew(key) : loadPage(failed.value ?? 'first'),
  })
}

type OwnList<Row, Summary = unknown> = ReturnType<typeof createPagedList<Row, Summary>>
/** What a screen shows. Some lists are made from others with rows taken out. */
export type PagedList<Row> = Omit<OwnList<Row>, 'remove' | 'summary' | 'old' | 'paused' | 'goOn'> &
  Partial<Pick<OwnList<Row>, 'paused' | 'goOn'>>
