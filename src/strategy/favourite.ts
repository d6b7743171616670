import { CallError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'

/** Whether the strategy is a favourite now: the service can only toggle that. Rejects unless it says so. */
export async function toggleFavourite(id: string): Promise<boolean> {
  const field = fieldsOf(unwrapData(await strategyApi.toggleFavorite(id)))
  if (field.value('is_favorited') === undefined) throw new CallError()
  return field.flag('is_favorited')
}
