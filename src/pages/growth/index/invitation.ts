import { fieldsOf } from '@/api/fields'
import { growthApi } from '@/api/growth'
import { isPlainObject, unwrapData } from '@/api/reply'

/** The user's code and link for inviting others, and how many have come. */
export interface Invitation {
  isPartner: boolean
  code: string
  link: string
  invited: number
  valid: number
  target: number
  /** For users who aren't partners: how to become one. */
  guide: string
}

export async function fetchInvitation(): Promise<Invitation | null> {
  const data = unwrapData(await growthApi.getInviteInfo())
  if (!isPlainObject(data)) return null
  const field = fieldsOf(data)
  return {
    isPartner: field.flag('is_partner'),
    code: field.line('weex_invite_code'),
    link: field.line('weex_register_url'),
    invited: field.number('invited_count') ?? 0,
    valid: field.number('valid_count') ?? 0,
    target: field.number('target_count') ?? 0,
    guide: field.line('guide_message'),
  }
}
