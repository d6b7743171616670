import type { Call } from './call.ts'

const positive = (value: string | null, otherwise: number) => {
  const number = Number(value)
  return Number.isInteger(number) && number > 0 ? number : otherwise
}

export const limitOf = (call: Call, otherwise: number, most: number, name = 'limit') =>
  Math.min(positive(call.query.get(name), otherwise), most)

/** One page of a list, by the `page` and `size` (or `page_size`) of the request. */
export function pageOf<Row>(call: Call, rows: Row[], usualSize = 20) {
  const page = positive(call.query.get('page'), 1)
  const size = Math.min(positive(call.query.get('size') ?? call.query.get('page_size'), usualSize), 250)
  const items = rows.slice((page - 1) * size, page * size)
  return { items, total: rows.length, page, size, page_size: size, has_more: page * size < rows.length }
}

/** A page as WEEX asks for it in the body. The first page is 0 for positions and 1 for orders. */
export function bodyPage<Row>(call: Call, rows: Row[], firstPage: number): Row[] {
  const size = Math.min(Number(call.body.page_size ?? call.body.limit) || 50, 200)
  const page = Math.max(0, (Number(call.body.page_no) || firstPage) - firstPage)
  return rows.slice(page * size, (page + 1) * size)
}
