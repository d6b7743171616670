import { parseTimestamp } from '@/platform/time'

interface Row {
  id: string
  /** In the service's own form. */
  createdAt: string
}

/** Rows without a time come last. At the same moment, the larger id comes first. */
export const latestFirst = <Given extends Row>(rows: Given[]): Given[] =>
  rows.sort(
    (a, b) =>
      parseTimestamp(b.createdAt) - parseTimestamp(a.createdAt) || (Number(b.id) || 0) - (Number(a.id) || 0),
  )
