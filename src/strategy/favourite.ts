import { CallError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { sendOrFind } from '@/api/lostAnswer'
import { findList, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'

export const fetchFavouriteIds = async () => findList(await strategyApi.getFavoriteIds())?.map(String)

/** Makes the strategy a favourite, or no longer one. Rejects unless the service says that it is so. */
export async function setFavourite(id: string, wanted: boolean): Promise<void> {
  await sendOrFind<unknown>(
    () => toggleTo(id, wanted),
    async () => (await fetchFavouriteIds())?.includes(id) === wanted || null,
  )
}

/**
 * The service can only toggle: if another phone has done the same before, the first call undoes it, and a second one
 * sets it right.
 */
async function toggleTo(id: string, wanted: boolean): Promise<void> {
  if ((await toggle(id)) !== wanted && (await toggle(id)) !== wanted) throw new CallError()
}

async function toggle(id: string): Promise<boolean> {
  const field = fieldsOf(unwrapData(await strategyApi.toggleFavorite(id)))
  if (field.value('is_favorited') === undefined) throw new CallError()
  return field.flag('is_favorited')
}
