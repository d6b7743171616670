import { fieldsOf, type Fields } from '@/api/fields'

/** How many rewards of a task activity haven't been paid out yet. */
export function countUnpaidRewards(activity: Fields): number {
  const count = activity.number('unpaid_count') ?? 0
  if (count > 0) return count
  const waiting = activity
    .list('grants')
    .filter((grant) => ['pending', 'claimed'].includes(fieldsOf(grant).line('status')))
  return waiting.length || (activity.number('claimable') ?? 0)
}
