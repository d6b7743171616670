import { parseTimestamp } from '@/platform/time'

interface Row {
  id: string
  /** As the service has written it. */
  createdAt: string
}

/** What has no time comes last; of the same moment the larger id first. */
export const latestFirst = <Given extends Row>(rows: Given[]): Given[] =>
  rows.sort(
    (a, b) =>
      parseTimestamp(b.createdAt) - parseTimestamp(a.createdAt) || (Number(b.id) || 0) - (Number(a.id) || 0),
  )
