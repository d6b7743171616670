import { ref } from 'vue'
import { resolveAssetUrl } from '@/api/assets'
import { isPlainObject } from '@/api/reply'
import { getToken, isOvertaken } from '@/api/session'
import { $tr } from '@/locale'
import { storage } from '@/platform/storage'
import { belongsToUser, bringUserStateBack, putUserStateAway } from './userState'

/** The service's record of the signed-in user, as it came. */
export type Profile = Readonly<Record<string, unknown>>

/** What screens show if the profile doesn't have a value. */
export const EMPTY_PLACEHOLDER = '--'
export const DEFAULT_AVATAR = '/static/images/default-avatar.svg'

/** The service makes up addresses at this domain for users who registered with a phone number. */
const GENERATED_EMAIL_DOMAIN = import.meta.env.TORVANE_GENERATED_EMAIL_DOMAIN ?? 'phone.torvane.app'

const KEY = 'userInfor'
/** Goes up with every change, so that computed values which read the profile follow it. */
const changes = ref(0)

/** The profile of the signed-in user; empty when nobody is. */
export function getUserInfo(): Profile {
  void changes.value
  const profile = storage.get(KEY)
  return isPlainObject(profile) ? profile : {}
}

export function replaceUserInfo(profile: Profile): void {
  storage.set(KEY, profile)
  changes.value++
}

/** Changes some members of the profile and keeps the others. */
export const saveUserInfo = (members: Profile) => replaceUserInfo({ ...getUserInfo(), ...members })

belongsToUser(() => changes.value++, KEY)

export const getNickname = (profile = getUserInfo()) =>
  firstText(profile, 'nickName', 'nickname', 'name', 'username')

/** The name by which the app addresses the user. */
export const getShownName = () =>
  getToken() ? getNickname() || $tr('mine_index_pages_text48') : $tr('mine_index_pages_text47')

// prettier-ignore
const AVATAR_NAMES =
  ['avatar', 'avatarUrl', 'avatar_url', 'headImg', 'headimg', 'headImage', 'portrait', 'photo', 'face']

export const getAvatarUrl = (profile = getUserInfo()) =>
  resolveAssetUrl(firstText(profile, ...AVATAR_NAMES)) || DEFAULT_AVATAR

/** The picture around the avatar; empty if the user has none. */
export const getAvatarFrameUrl = (profile = getUserInfo()) =>
  resolveAssetUrl(firstText(profile, 'wearing_frame_url'))

export const getPhone = (profile = getUserInfo()) =>
  firstValue(profile, 'mobile', 'phone', 'phoneNumber', 'tel', 'telephone')

export const getUserId = (profile = getUserInfo()) => firstValue(profile, 'id')
export const getInviteCode = (profile = getUserInfo()) => firstValue(profile, 'invite_code')

/** The user's own address. One that the service made up doesn't count. */
export function getEmail(profile = getUserInfo()): string {
  const email = firstValue(profile, 'email', 'emailAddress', 'email_address', 'mail')
  const isGenerated = /^phone_\d+@/i.test(email) || email.toLowerCase().endsWith(`@${GENERATED_EMAIL_DOMAIN}`)
  return isGenerated ? '' : email
}

export const getNotifyEmailMasked = (profile = getUserInfo()) =>
  firstText(profile, 'notify_email_masked').trim()

export function getNotifyEmailState(profile = getUserInfo()): 'ready' | 'unverified' | 'unset' {
  if (!getNotifyEmailMasked(profile)) return 'unset'
  const verified = profile.notify_email_verified
  return verified === true || verified === 1 || verified === 'true' ? 'ready' : 'unverified'
}

export function maskEmail(address: string): string {
  const email = address.trim()
  const [name, domain] = email.split('@')
  if (!name || !domain) return email
  return name.length < 3 ? `${name[0]}***@${domain}` : `${name.slice(0, 2)}***${name.at(-1)}@${domain}`
}

export function maskPhone(number: string): string {
  const phone = number.replace(/\s/g, '')
  return phone.length < 7 ? phone : `${phone.slice(0, 3)}****${phone.slice(-4)}`
}

/** Only texts count: some of these members may hold a record instead. */
function firstText(profile: Profile, ...names: string[]): string {
  const found = names.map((name) => profile[name]).find((value) => typeof value === 'string' && value.trim())
  return typeof found === 'string' ? found : ''
}

function firstValue(profile: Profile, ...names: string[]): string {
  return names.map((name) => String(profile[name] ?? '').trim()).find(Boolean) ?? ''
}

/**
 * Whose things are on this phone, apart from the profile. The empty text means an unknown user, nothing at all means
 * nobody. When a login has run out, the things wait for the same user to return.
 */
const USER = 'user_id'

const storedUser = () => storage.get(USER) ?? (Object.keys(getUserInfo()).length ? getUserId() : undefined)
/** Whose things this window has in memory. Another one may have put away what is stored. */
let held: unknown = storedUser()
belongsToUser(() => (held = storedUser()), USER)
const lastUser = () => storedUser() ?? held

export function noteUser(id: string): void {
  storage.set(USER, id || storage.text(USER))
  held = storage.get(USER)
}

/** Whether nobody has signed in since the last log-out. */
export const isVisitor = () => lastUser() === undefined

/** Whether the user's login has run out, and he is on the way to a new one. */
export const isAbsent = () => getToken() === '' && !isOvertaken() && !isVisitor()

export function mayFindUserState(profile: Profile): boolean {
  const before = lastUser()
  return before === undefined || isSameUser(before, profile)
}

const isSameUser = (id: unknown, profile: Profile) => id !== '' && id === getUserId(profile)

/** For a login that has run out: from here on, whoever holds the phone is a visitor. */
export function hideUser(): void {
  if (storedUser() !== undefined) noteUser(String(storedUser()))
  putUserStateAway()
}

/** To be called for whoever signs in: he finds his own things again, and nobody else's. */
export const greetUser = (profile: Profile) =>
  bringUserStateBack((things) => isSameUser(things[USER], profile))
