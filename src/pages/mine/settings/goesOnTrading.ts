import { getWeexUsdtAvailable } from '@/account/weexBalance'
import { useWeexConnection } from '@/account/weexConnection'
import { lookAtAccounts } from '@/bitget/accounts'
import { runningInstances } from '@/bitget/instances/listedInstances'
import { obstacleOn } from '@/bitget/obstacles'
import { $tr } from '@/locale'
import { VENUE_OPTIONS, type Venue } from '@/session/venue'
import { inTime } from '@/api/inTime'
import { fetchRunningNames } from '@/strategy/own/runningStrategies'

/** In ms. The user is waiting for the question. */
const PATIENCE = 3000

/** How many strategies run at an exchange, without those that can't trade. */
const COUNT: Record<Venue, () => Promise<number>> = {
  async weex() {
    const weex = useWeexConnection()
    // Only WEEX itself knows whether it still accepts the authorisation.
    const looks = Promise.allSettled([weex.load(), getWeexUsdtAvailable()])
    const [running] = await Promise.all([fetchRunningNames(), looks])
    return weex.lacksAccount ? 0 : running.length
  },
  async bitget() {
    const [running] = await Promise.all([runningInstances.get({ force: true }), lookAtAccounts()])
    return running.filter(({ credentialId }) => !obstacleOn(credentialId)).length
  },
}

/** What users should know before they log out. If something can't be found out in a moment, it says so. */
export async function describeTrading(): Promise<string> {
  const found = await Promise.all(
    VENUE_OPTIONS.map(async ({ value, label }) => ({
      exchange: label,
      count: await inTime(COUNT[value](), PATIENCE).catch(() => null),
    })),
  )
  const unknown = found.filter(({ count }) => count === null).map(({ exchange }) => exchange)
  return [
    ...found.flatMap(({ exchange, count }) => (count ? $tr('logout_running', { exchange, count }) : [])),
    ...(unknown.length ? [$tr('logout_running_unknown', { exchange: unknown.join(' / ') })] : []),
  ].join('\n')
}
