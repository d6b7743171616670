import { fieldsOf } from '@/api/fields'
import { growthApi } from '@/api/growth'
import { isPlainObject, unwrapData } from '@/api/reply'

/** The volume that the pioneer challenge asks for, if the service names none. */
export const DEFAULT_TARGET_VOLUME = 10_000_000

/** Who has traded the most with strategies, and how far this user is. */
export interface PioneerBoard {
  targetVolume: number | null
  myVolume: number | null
  /** Null for users who aren't ranked yet. */
  myRank: number | null
  status: string
  startDate: string
  endDate: string
  entries: { rank: number | null; name: string; volume: number | null }[]
}

export async function fetchPioneerBoard(): Promise<PioneerBoard | null> {
  const data = unwrapData(await growthApi.getLeaderboard({ limit: 10 }))
  if (!isPlainObject(data) || !Object.keys(data).length) return null
  const board = fieldsOf(data)
  const target = board.number('target_volume') ?? 0
  return {
    targetVolume: target > 0 ? target : null,
    myVolume: board.number('my_volume'),
    myRank: board.number('my_rank') || null,
    status: board.line('activity_status'),
    startDate: board.line('start_date'),
    endDate: board.line('end_date'),
    entries: board.list('entries').map((row) => {
      const entry = fieldsOf(row)
      return {
        rank: entry.number('rank'),
        name: entry.line('nickname') || `ID${entry.id('user_id')}`,
        volume: entry.number('volume'),
      }
    }),
  }
}
