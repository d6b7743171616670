import type { PagedReply } from '@/ui/usePagedList'

const PAGE_SIZE = 50

type LoadPage<Row> = (page: number, size: number, isWanted: () => boolean) => Promise<PagedReply<Row>>

/**
 * For an order that the service doesn't know. Before the first page shows, all rows are loaded and sorted; every page
 * is then a part of them.
 */
export function wholeList<Row extends { id: string }>(loadPage: LoadPage<Row>, sort: (rows: Row[]) => Row[]) {
  let all: Row[] = []
  return async (page: number, size: number, isWanted: () => boolean): Promise<PagedReply<Row>> => {
    if (page === 1) {
      const rows = await loadAll(loadPage, isWanted)
      if (!rows) return { rows }
      if (isWanted()) all = sort(rows)
    }
    const end = page * size
    return { rows: all.slice(end - size, end), total: all.length, hasMore: end < all.length }
  }
}

/** Null if a reply has no list. */
async function loadAll<Row extends { id: string }>(loadPage: LoadPage<Row>, isWanted: () => boolean) {
  // By id: while the pages arrive, a row may move to the next one.
  const all = new Map<string, Row>()
  let seen = 0
  for (let page = 1; isWanted(); page++) {
    const { rows, total, received = rows?.length ?? 0 } = await loadPage(page, PAGE_SIZE, isWanted)
    if (!rows) return null
    for (const row of rows) all.set(row.id, row)
    seen += received
    if (received === 0 || (total == null ? received < PAGE_SIZE : seen >= total)) break
  }
  return [...all.values()]
}
