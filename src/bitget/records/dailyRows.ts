import { fieldsOf, type Fields } from '@/api/fields'
import { sumDecimals } from '@/ui/decimal'

/** One day of an instance, with both sides together. Null is unknown. */
export interface BgDailyRow {
  /** By the service's days, such as "2024-05-01". */
  day: string
  trades: number | null
  wins: number | null
  losses: number | null
  /** In percent of the trades that were won or lost. */
  winRate: number | null
  /** Decimals, in USDT. */
  netPnl: string | null
  volume: string | null
  /** The service doesn't know everything about this day. `missing` says what it lacks. */
  partial: boolean
  missing: string[]
}

/** The service sends one row for each side of a day. The newest day comes first. */
export function aggregateBgDaily(rows: unknown): BgDailyRow[] {
  const days = new Map<string, Fields[]>()
  for (const row of Array.isArray(rows) ? rows : []) {
    const field = fieldsOf(row)
    const day = field.line('day')
    if (day) days.set(day, [...(days.get(day) ?? []), field])
  }
  return [...days]
    .map(([day, parts]) => readDay(day, parts))
    .sort((a, b) => (a.day < b.day ? 1 : a.day > b.day ? -1 : 0))
}

function readDay(day: string, parts: Fields[]): BgDailyRow {
  const sum = (name: string) => sumDecimals(parts.map((part) => part.value(name)))
  const count = (name: string) => {
    const total = sum(name)
    return total === null ? null : Number(total)
  }
  const partial = parts.some((part) => part.value('partial') === true)
  const [wins, losses] = [count('wins'), count('losses')]
  const decided = (wins ?? 0) + (losses ?? 0)
  return {
    day,
    trades: count('trades'),
    wins,
    losses,
    winRate: partial || wins === null || losses === null || !decided ? null : (wins / decided) * 100,
    netPnl: partial ? null : sum('net_pnl'),
    volume: partial ? null : sum('volume_usdt'),
    partial,
    missing: [...new Set(parts.flatMap((part) => part.list('missing').map(String)))],
  }
}
