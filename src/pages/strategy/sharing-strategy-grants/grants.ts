import { resolveAssetUrl } from '@/api/assets'
import { fieldsOf } from '@/api/fields'
import { findList, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { formatCardDateTime } from '@/platform/time'

/** A user who got access to the strategy with a code. */
export interface Grant {
  /** For a list; set even if the grant has no id. */
  key: string
  id: string
  name: string
  avatar: string
  from: string
  until: string
  status: 'active' | 'paused' | 'revoked'
}

export interface GrantList {
  /** "" if the reply doesn't name it. */
  code: string
  label: string
  grants: Grant[]
}

function readGrant(row: unknown): Grant {
  const field = fieldsOf(row)
  const id = field.id('id', 'grant_id')
  const user = field.id('user_id')
  const status = field.line('status', 'grant_status')
  return {
    key: id || `${user}_${field.text('created_at')}`,
    id,
    name: field.line('nickname', 'username', 'user_name') || $tr('share_grants_user_prefix') + user,
    avatar: resolveAssetUrl(field.line('avatar')),
    from: formatCardDateTime(field.value('granted_at')),
    until: formatCardDateTime(field.value('expires_at')),
    status: status === 'revoked' || status === 'paused' ? status : 'active',
  }
}

/** Rejects if the service doesn't say who uses the code. */
export async function fetchGrants(strategyId: string, codeId: string): Promise<GrantList> {
  const data = unwrapData(await strategyApi.getGrantDetails(strategyId, codeId))
  const field = fieldsOf(data)
  const rows = findList(data) ?? findList(field.value('grants'))
  if (!rows) throw new Error('no list of grants')
  return {
    code: field.line('code', 'access_code'),
    label: field.line('code_label'),
    grants: rows.map(readGrant),
  }
}
