import { sharedAnswer } from '@/session/sharedAnswer'
import { strategyDeeds } from '@/session/strategyDeeds'
import { countUnpaidRewards } from '@/activity/unpaidRewards'
import { resolveAssetUrl } from '@/api/assets'
import { fieldsOf, type Fields } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { getToken } from '@/api/session'
import { taskActivityApi } from '@/api/taskActivity'
import { $tr, getCurrentLocale } from '@/locale'

/** The card that leads to the task activities. */
interface TaskEntryCard {
  title: string
  subtitle: string
  badge: string
  /** Rewards that haven't been paid out yet. */
  unpaid: number
  bgUrl: string
}

/** `expire` it when the user goes there, since tasks may be done on return. */
export const taskEntry = sharedAnswer(fetchTaskEntry, { fresh: 60_000, outdatedBy: strategyDeeds })

/**
 * Without an answer about the entry, it doesn't show; without one about the user's own activities, it is a general
 * one.
 */
async function fetchTaskEntry() {
  const config = unwrapData(await taskActivityApi.getEntryConfig().catch(() => null))
  const isOffered = buildTaskEntry(config, null) !== null
  const mine = isOffered && getToken() ? await taskActivityApi.getMine().catch(() => null) : null
  return { card: buildTaskEntry(config, unwrapData(mine)) }
}

export function buildTaskEntry(config: unknown, mine: unknown): TaskEntryCard | null {
  const field = fieldsOf(config)
  if (!field.flag('enabled') || field.number('active_activity_count') === 0) return null
  const bgUrl = resolveAssetUrl(
    getCurrentLocale() === 'en' ? field.line('bg_url_en', 'bg_url') : field.line('bg_url'),
  )
  const activities = fieldsOf(mine)
    .list('items')
    .map((row) => fieldsOf(row))
  const activity = activities.find((it) => countUnpaidRewards(it) > 0) ?? activities[0]
  if (!activity) {
    return { title: $tr('page.activity.tasks'), subtitle: $tr('完成任务领奖励'), badge: '', unpaid: 0, bgUrl }
  }
  const unpaid = countUnpaidRewards(activity)
  return { title: activity.line('name', 'code'), unpaid, bgUrl, ...progressOf(activity, unpaid) }
}

function progressOf(activity: Fields, count: number): Pick<TaskEntryCard, 'badge' | 'subtitle'> {
  if (count > 0) {
    return {
      badge: $tr('reward_activity_entry_badge_unpaid', { count }),
      subtitle: $tr('reward_activity_entry_subtitle_unpaid', { count }),
    }
  }
  const total = activity.number('total_count') ?? 0
  const done = activity.number('passed_count') ?? 0
  if (total <= 0) return { badge: '', subtitle: $tr('完成任务领奖励') }
  return { badge: `${done}/${total}`, subtitle: $tr('已完成 {done}/{total} 个任务', { done, total }) }
}
