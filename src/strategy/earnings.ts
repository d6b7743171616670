import { belongsToUser } from '@/session/userState'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'

/** What the user's strategies do and have earned; null where nobody knows. */
export interface Earnings {
  running: number | null
  yesterdayTrades: number | null
  today: number | null
  total: number | null
}

let last: Earnings | null = null
belongsToUser(() => (last = null))

/** What another screen has learned already. */
export const lastEarnings = () => last

/** Null when the service says nothing of it. */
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
