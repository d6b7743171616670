import { bitgetApi } from '@/api/bitget'
import { envConfig } from '@/api/environment'
import { fieldsOf } from '@/api/fields'
import { compactBody, isPlainObject, unwrapData } from '@/api/reply'
import type { BitgetAccount } from '@/bitget/account'
import {
  bitgetAccounts,
  chooseBitgetAccount,
  renewBitgetAuthorizations,
  useBitgetAccounts,
} from '@/bitget/accounts'
import { obstacleOn } from '@/bitget/obstacles'
import { $tr } from '@/locale'
import { storage } from '@/platform/storage'
import { getOrigin } from '@/platform/system'
import { sendOnce } from '@/session/sendOnce'
import { storeForUser } from '@/session/userState'

/** What the user has created at Bitget. It is sent once and stored nowhere. */
export interface BitgetKeys {
  label: string
  api_key: string
  secret: string
  passphrase: string
}

/** What the exchange allows a key to do; "" if it doesn't say. */
export interface KeyPermissions {
  type: string
  accountMode: string
  holdMode: string
  scopes: string[]
  ips: number | null
}

/** This computer, or one on the same network: a service there is for development. */
const NEARBY = /^(localhost|\[::1\]|(127|10)(\.\d+){3}|192\.168(\.\d+){2}|172\.(1[6-9]|2\d|3[01])(\.\d+){2})$/

/** Whether nobody else can read what is sent to the service. */
export function isPrivate(service: string, origin: string): boolean {
  const { protocol, hostname } = new URL(service, origin)
  return protocol === 'https:' || NEARBY.test(hostname)
}

/** The account that was last bound with a key that may not trade. */
const USELESS = 'bgUselessCredentialId'

/** If so, the next one takes its place. Otherwise, the app goes on with the account that it has. */
const isUseless = ({ credentialId }: BitgetAccount) =>
  credentialId === storage.get(USELESS) && obstacleOn(credentialId) !== null

async function fetchActiveIds(): Promise<string[]> {
  bitgetAccounts.expire()
  const active = (await bitgetAccounts.get()).filter(({ isActive }) => isActive)
  return active.map(({ credentialId }) => credentialId)
}

/**
 * Binds an account. If the answer is lost, any account that has appeared since then is the new one. Nobody knows its
 * permissions in that case, so the result is null.
 */
export async function bindAccount(keys: BitgetKeys): Promise<KeyPermissions | null> {
  if (!isPrivate(envConfig.baseURL, getOrigin())) throw new Error('bitget_key_unsafe')
  const { accounts: former, account: current } = useBitgetAccounts()
  const { permissions } = await sendOnce<{ permissions: KeyPermissions | null }, string[]>({
    // The end of a key identifies it without giving anything away.
    what: ['bitget-account', keys.api_key.slice(-4)],
    look: fetchActiveIds,
    send: async () => ({ permissions: readKeyPermissions(await bitgetApi.createAccount(keys)) }),
    find: async (before) =>
      (await fetchActiveIds()).some((id) => !before.includes(id)) ? { permissions: null } : null,
  })
  // This comes first, so that the new account doesn't show without its authorisation.
  await renewBitgetAuthorizations()
  bitgetAccounts.expire()
  const accounts = await bitgetAccounts.get().catch(() => null)
  const made = accounts?.find((it) => !former?.some((known) => known.credentialId === it.credentialId))
  if (current && made && isUseless(current)) chooseBitgetAccount(made.credentialId)
  if (made && permissions && mayTrade(permissions) === false) storeForUser(USELESS, made.credentialId)
  return permissions
}

const TRADES = 'uta_trade'
/** The exchange's codes in words. Any other code shows as it is. */
const WORDS: Record<string, string> = {
  read_only: 'bg_key_read_only',
  read_write: 'bg_key_read_write',
  uta_mgt: 'bg_key_manage',
  [TRADES]: 'bg_key_trade',
  unified: 'bg_key_unified',
  hedge_mode: 'bg_key_hedge',
  one_way_mode: 'mine_index_pages_bitgetModeOneWay',
}
export const permissionText = (code: string) => $tr(WORDS[code.toLowerCase()] ?? code)

/** Whether strategies can trade with a key; null if its permissions leave that open. */
export function mayTrade({ type, scopes }: KeyPermissions): boolean | null {
  if (type.toLowerCase() === 'read_only') return false
  const codes = scopes.map((scope) => scope.toLowerCase())
  if (codes.includes(TRADES)) return true
  // A permission that the app doesn't know might allow it.
  return codes.length > 0 && codes.every((code) => code in WORDS) ? false : null
}

/** The service may put them one level deeper, and the list into a single text. */
export function readKeyPermissions(reply: unknown): KeyPermissions {
  const data = unwrapData(reply)
  const field = fieldsOf({ ...fieldsOf(data).record('data'), ...(isPlainObject(data) && compactBody(data)) })
  const scopes = [field.value('permissions', 'perm_list')].flat().join(',').split(',')
  return {
    type: field.line('perm_type'),
    accountMode: field.line('account_mode'),
    holdMode: field.line('hold_mode'),
    scopes: scopes.map((scope) => scope.trim()).filter(Boolean),
    ips: field.number('ips_count'),
  }
}
