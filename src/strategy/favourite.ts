import { CallError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'

/**
 * Makes the strategy a favourite, or no longer one. The service can only toggle that: if another phone has done the
 * same before, the first call undoes it, and a second one sets it right. Rejects unless the service says that it is so.
 */
export async function setFavourite(id: string, wanted: boolean): Promise<void> {
  if ((await toggle(id)) !== wanted && (await toggle(id)) !== wanted) throw new CallError()
}

async function toggle(id: string): Promise<boolean> {
  const field = fieldsOf(unwrapData(await strategyApi.toggleFavorite(id)))
  if (field.value('is_favorited') === undefined) throw new CallError()
  return field.flag('is_favorited')
}
