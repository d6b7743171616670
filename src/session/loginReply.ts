import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import type { Profile } from './userInfo'

/** The ways of signing in reply in different shapes: the data is at the top, or one level down. */
function placesOf(reply: unknown) {
  const top = fieldsOf(unwrapData(reply))
  return { top, nested: [fieldsOf(top.record('result')), fieldsOf(top.record('data'))] }
}

export function extractAccessToken(reply: unknown): string {
  const { top, nested } = placesOf(reply)
  const tokens = [top, ...nested].map((field) => field.line('access_token', 'token', 'jwt'))
  return tokens.find(Boolean) ?? top.line('result')
}

export function extractRefreshToken(reply: unknown): string {
  const { top, nested } = placesOf(reply)
  return [top, ...nested].map((field) => field.line('refresh_token')).find(Boolean) ?? ''
}

/** The user in a reply: a member of it, or the reply itself. */
export function extractProfile(reply: unknown): Profile {
  const data = unwrapData(reply)
  const members = ['user_info', 'profile', 'user'].map((name) => fieldsOf(data).value(name))
  return [...members, data].find(isPlainObject) ?? {}
}

/**
 * Whether the user has no password yet. Being new doesn't say so: new users may have registered with one, and a profile
 * may call them new for days.
 */
export const lacksPassword = (reply: unknown) => saysPassword(reply) === false

/** Whether the reply says that the user has a password, or that he has none; undefined if it says neither. */
export function saysPassword(reply: unknown): boolean | undefined {
  const places = userPlacesOf(reply)
  const has = places.map((field) => field.value('has_password'))
  // A stored profile may still contain what the login said before there was one.
  if (has.includes(true)) return true
  const isMissing =
    has.includes(false) || places.some((field) => field.flag('need_set_password', 'requires_set_password'))
  return isMissing ? false : undefined
}

/** Whether the user's account was made by this login. */
export const isNewUser = (reply: unknown) =>
  userPlacesOf(reply).some((field) => field.flag('is_new_user', 'is_new', 'new_user'))

function userPlacesOf(reply: unknown) {
  const { top, nested } = placesOf(reply)
  return [top, ...nested, fieldsOf(extractProfile(reply))]
}
