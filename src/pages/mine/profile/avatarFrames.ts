import { useLogin } from '@/account/login'
import { resolveAssetUrl } from '@/api/assets'
import type { Id } from '@/api/client'
import { fieldsOf, toWireId } from '@/api/fields'
import { growthApi } from '@/api/growth'
import { findList } from '@/api/reply'

/** A decoration around the user's picture, earned with a task. */
export interface AvatarFrame {
  id: string
  name: string
  picture: string
  owned: boolean
  worn: boolean
}

export async function fetchAvatarFrames(): Promise<AvatarFrame[] | undefined> {
  return findList(await growthApi.getAvatarFrames())?.map((row) => {
    const field = fieldsOf(row)
    return {
      id: field.id('id'),
      name: field.line('name'),
      picture: resolveAssetUrl(field.line('image_url')),
      owned: field.flag('owned'),
      worn: field.flag('is_wearing'),
    }
  })
}

/** Null takes off the current one. */
export async function wearFrame(frame: AvatarFrame | null): Promise<void> {
  const id = frame && (toWireId(frame.id) as Id)
  await useLogin().changeProfile(
    { wearing_frame_id: id, wearing_frame_url: frame?.picture ?? '' },
    // The reply is about the frame, not the user.
    async () => void (await growthApi.wearAvatarFrame(id)),
  )
}
