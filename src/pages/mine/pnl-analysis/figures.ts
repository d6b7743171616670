import { keptForUser } from '@/session/userState'
import { exchangeApi } from '@/api/exchange'
import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { daysToAsk, monthOf, type PnlRange } from './range'

/** What a day brought, or the worth of the account at its end. */
export interface DayFigure {
  date: string
  value: number
}

export interface Pnl {
  today: number | null
  last7: number | null
  last30: number | null
  /** As the service writes it. */
  updated: string
  /** The days of the range that the service knows, the oldest first. */
  days: DayFigure[]
}

/** What the user's strategies earned in a range; null if the service doesn't say. */
export async function fetchPnl(range: PnlRange): Promise<Pnl | null> {
  const field = fieldsOf(unwrapData(await strategyApi.getMyPnlAnalysis({ days: daysToAsk(range) })))
  if (field.value('summary', 'daily_pnls') === undefined) return null
  const summary = fieldsOf(field.record('summary'))
  return {
    today: summary.number('pnl_today'),
    last7: summary.number('pnl_in_last_7_days'),
    last30: summary.number('pnl_in_last_30_days'),
    updated: summary.line('last_update_time'),
    days: readDays(field.list('daily_pnls'), ['value'], range),
  }
}

const WORTH = ['value', 'asset', 'asset_usdt', 'total_usdt', 'account_balance', 'account_rights']

/** The worth of the account at WEEX at the end of each day; null if the service doesn't say. */
export async function fetchWorth(range: PnlRange): Promise<DayFigure[] | null> {
  const reply = unwrapData(
    await exchangeApi.getWeexAssets({
      include_contract_pnl: true,
      pnl_start_date: range.start,
      pnl_end_date: range.end,
      pnl_calendar_month: monthOf(range.end),
    }),
  )
  if (!isPlainObject(reply)) return null
  const field = fieldsOf(reply)
  const parts = [field.record('contract_pnl'), field.record('pnl')].map((part) => fieldsOf(part))
  const places: Fields[] = [field, ...parts.flatMap((part) => [part, fieldsOf(part.record('analysis'))])]
  const everyDay = { start: '', end: '9' }
  const rows = places
    .map((place) => place.list('daily_asset_stats'))
    .find((list) => readDays(list, WORTH, everyDay).length > 0)
  return readDays(rows ?? [], WORTH, range)
}

function readDays(rows: readonly unknown[], names: readonly string[], { start, end }: PnlRange): DayFigure[] {
  return rows
    .flatMap((row) => {
      const field = fieldsOf(row)
      const date = field.line('date')
      const value = field.number(...names)
      const isWanted = /^\d{4}-\d{2}-\d{2}$/.test(date) && date >= start && date <= end
      return isWanted && value !== null ? { date, value } : []
    })
    .sort((a, b) => (a.date < b.date ? -1 : 1))
}

/** What had been earned up to each day. */
export function runningSums(days: readonly DayFigure[]): DayFigure[] {
  let sum = 0
  return days.map(({ date, value }) => ({ date, value: (sum += value) }))
}

/** Null if no day is known, which isn't the same as 0. */
export const totalOf = (days: readonly DayFigure[]) => runningSums(days).at(-1)?.value ?? null

/** What the user has seen before shows at once. Months are kept as ranges like any other. */
export const keptPnl = keptForUser<Pnl>()
export const keptWorth = keptForUser<DayFigure[]>()
