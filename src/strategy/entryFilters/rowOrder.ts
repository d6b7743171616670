/** The list with one row moved to another position. */
export function moveRow<Row>(rows: readonly Row[], from: number, to: number): Row[] {
  const left = rows.filter((_, at) => at !== from)
  return [...left.slice(0, to), ...rows.slice(from, from + 1), ...left.slice(to)]
}

/**
 * The new position of a row that has been dragged this far. It takes a position once it covers half of the row there.
 */
export function placeAfter(
  rows: readonly { top: number; height: number }[],
  from: number,
  distance: number,
): number {
  const dragged = rows[from]
  if (!dragged) return from
  const top = dragged.top + distance
  const bottom = top + dragged.height
  const middles = rows.map((row) => row.top + row.height / 2)
  const above = middles.filter((middle, at) => at < from && middle > top).length
  const below = middles.filter((middle, at) => at > from && middle < bottom).length
  return from - above + below
}
