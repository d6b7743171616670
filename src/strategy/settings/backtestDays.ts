import { fieldsOf, readNumber } from '@/api/fields'
import { readTime } from '@/platform/time'

const DAY = 1440
/** In minutes. */
const UNITS = { m: 1, h: 60, d: DAY, w: 7 * DAY }

interface BacktestSpan {
  start?: unknown
  end?: unknown
  klineCount?: unknown
  /** The length of a candle, such as "15m". */
  timeframe?: unknown
}

/** How many days a backtest covers, by its dates or else by its candles. Null if neither is known. */
export function backtestDays({ start, end, klineCount, timeframe }: BacktestSpan): number | null {
  const [first, last] = [dayOf(start), dayOf(end)]
  if (first !== null && last !== null) return atLeastOne(Math.abs(last - first))
  const minutes = (readNumber(klineCount) ?? 0) * candleMinutes(timeframe)
  return minutes > 0 ? atLeastOne(minutes / DAY) : null
}

/** The same for the test behind the figures of a strategy, by its record. */
export function testDays(record: unknown): number | null {
  const field = fieldsOf(record)
  const test = fieldsOf(field.record('backtest_config'))
  return backtestDays({
    start: test.value('start_time'),
    end: test.value('end_time'),
    klineCount: test.value('kline_count'),
    timeframe: test.value('timeframe') ?? field.value('timeframe'),
  })
}

const atLeastOne = (days: number) => Math.max(1, Math.round(days))

function candleMinutes(timeframe: unknown): number {
  const [, count, unit] = /^(\d+)([mhdw])$/.exec(String(timeframe).trim().toLowerCase()) ?? []
  return Number(count ?? 0) * (UNITS[unit as keyof typeof UNITS] ?? 0)
}

/** The number of a calendar day. The service also writes 2024年1月1日 and 2024.1.1. */
function dayOf(value: unknown): number | null {
  const [, year, month, day] = /(\d{4})\D+(\d{1,2})\D+(\d{1,2})/.exec(String(value ?? '')) ?? []
  const time = day ? Date.UTC(Number(year), Number(month) - 1, Number(day)) : readTime(value)
  return time === null ? null : time / 60_000 / DAY
}
