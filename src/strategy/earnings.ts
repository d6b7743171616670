import { belongsToUser } from '@/session/userState'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'

/** What the user's strategies do and have earned. Null is unknown. */
export interface Earnings {
  running: number | null
  yesterdayTrades: number | null
  today: number | null
  total: number | null
}

let last: Earnings | null = null
belongsToUser(() => (last = null))

/** The last answer that any screen has got. */
export const lastEarnings = () => last

/** Null if the service doesn't say. */
export async function fetchEarnings(): Promise<Earnings | null> {
  const field = fieldsOf(unwrapData(await strategyApi.getMyStrategyOverview()))
  const earnings = {
    running: field.number('running_strategy_count'),
    yesterdayTrades: field.number('yesterday_trade_order_count'),
    today: field.number('today_pnl'),
    total: field.number('total_pnl'),
  }
  if (Object.values(earnings).every((value) => value === null)) return null
  last = earnings
  return earnings
}
