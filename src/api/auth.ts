/*
 * Turns loosely named form objects into requests to the account endpoints: sign-up, login, codes,
 * passwords, contact bindings and the profile. Most methods send their form through `body`, which
 * picks the keys an endpoint takes and finds values under their other names. Profile and venue
 * have builders of their own, because there an empty or null value carries a meaning and must not
 * be dropped. The options at the end of a call decide whether the login goes along; calls made
 * before there is one leave them out.
 */
import { $tr } from '@/locale'
import { client, type CallOptions } from './client'
import { CallError } from './failure'
import { bodyOf, fieldsOf, type Form } from './fields'
import { compactBody, firstDefined, unwrapData } from './reply'

interface Contact {
  email: string
  phone: string
  mobile: string
  phone_number: string
}

/** The code that the service has sent by e-mail or text message. */
interface Code {
  verification_code: string
  sms_code: string
  code: string
}

interface Credentials {
  /**
   * `username`, `email` and `jobNumber` are accepted too, and go out under this one name.
   */
  username_or_email: string
  username: string
  email: string
  jobNumber: string
  password: string
  remember_me: boolean
}

interface CarrierToken {
  login_token: string
  access_token: string
  token: string
  openid: string
  openId: string
}

/** What a code is for, such as "login", "register", "reset_password", "bind" or "bind_email". */
interface Purpose {
  action: string
  scene: string
}

interface NewPassword {
  password: string
  new_password: string
  confirm_password: string
}

interface Invitation {
  invite_code: string
}

/**
 * The keys are names that the service gets, the lists are names that a form may use instead.
 * `code` and `verification_code` name each other, because the endpoints differ: a form with code
 * '7' goes out as verification_code '7' on registration, but as code '7' on SMS login.
 */
const OTHER_NAMES = {
  username_or_email: ['username', 'email', 'jobNumber'],
  phone: ['mobile', 'phone_number'],
  verification_code: ['code'],
  code: ['sms_code', 'verification_code'],
  new_password: ['password'],
  login_token: ['access_token', 'token'],
  openid: ['openId'],
}

/**
 * Only the listed keys go out, whatever else the form holds. An empty text is left out but false
 * is kept, so a login with remember_me false still sends it.
 */
const body = (form: object, ...keys: string[]) => bodyOf(form, keys, OTHER_NAMES)

const signedIn: CallOptions = { auth: true }
/**
 * For calls that leave the same state behind when they run twice, such as clearing an address or
 * setting fields to given values.
 */
const repeatable: CallOptions = { auth: true, repeatable: true }

export const authApi = {
  register: (form: Form<Contact & Code & NewPassword & Invitation>) =>
    client.post(
      '/api/v1/auth/register',
      body(form, 'email', 'phone', 'password', 'verification_code', 'invite_code'),
    ),
  login: (form: Form<Credentials>) =>
    client.post('/api/v1/auth/login', body(form, 'username_or_email', 'password', 'remember_me')),
  smsLogin: (form: Form<Contact & Code>) =>
    client.post('/api/v1/auth/sms-login', body(form, 'phone', 'code')),
  oneClickLogin: (form: Form<CarrierToken>) =>
    client.post('/api/v1/auth/one-click-login', body(form, 'login_token', 'openid')),
  logout: (tokens: { refresh_token?: string } = {}) => client.post('/api/v1/auth/logout', tokens, signedIn),
  refreshToken: (refreshToken: string) =>
    client.post('/api/v1/auth/refresh-token', { refresh_token: refreshToken }),

  sendVerificationCode: (form: Form<Contact & Purpose>) =>
    client.post('/api/v1/auth/send-verification-code', { ...body(form, 'email'), ...purposeOf(form) }),
  // Without an action or a scene this asks for 'login', whereas the e-mail call above then sends
  // no action at all.
  sendSmsCode: (form: Form<Contact & Purpose>) =>
    client.post('/api/v1/auth/send-sms-code', { ...body(form, 'phone'), ...purposeOf(form, 'login') }),

  resetPassword: (form: Form<Contact & Code & NewPassword>) =>
    client.post(
      '/api/v1/auth/reset-password',
      body(form, 'email', 'phone', 'verification_code', 'new_password'),
    ),
  setPassword: (form: Form<NewPassword & Invitation>) =>
    client.post('/api/v1/auth/set-password', body(form, 'password', 'confirm_password', 'invite_code'), {
      auth: true,
    }),

  bindEmail: (form: Form<Contact & Code>) =>
    client.post('/api/v1/auth/bind-email', body(form, 'email', 'verification_code'), signedIn),
  bindPhone: (form: Form<Contact & Code>) =>
    client.post('/api/v1/auth/bind-phone', body(form, 'phone', 'code'), signedIn),
  // A bare address is wrapped in a form first, so that both kinds of argument take the same way
  // through `body`.
  sendNotifyEmailCode: (to: string | Form<Contact>) =>
    client.post(
      '/api/v1/auth/notify-email/code',
      body(typeof to === 'string' ? { email: to } : to, 'email'),
      signedIn,
    ),
  bindNotifyEmail: (form: Form<Contact & Code>) =>
    client.post('/api/v1/auth/notify-email', body(form, 'email', 'verification_code'), signedIn),
  clearNotifyEmail: () => client.delete('/api/v1/auth/notify-email', {}, repeatable),

  /** `token` belongs to a login that isn't stored yet. */
  me: (token?: string) => client.get('/api/v1/auth/me', token ? { token } : signedIn),
  /** Changes the given fields. An empty value clears what is stored. */
  updateMe: (changes: ProfileChanges = {}) => client.put('/api/v1/auth/me', profileBody(changes), repeatable),
  uploadAvatar,
  updateVenue: (form: Form<Venue> = {}) => client.put('/api/v1/auth/me/venue', venueBody(form), signedIn),
  completeStrategyGuide: () => client.post('/api/v1/auth/strategy-guide/complete', {}, { auth: true }),
}

/** The service has fixed words for two purposes; others go out as they are. */
function purposeOf({ action, scene }: Form<Purpose>, fallback = ''): { action?: string } {
  // `action` comes before `scene`, and the fallback last. The patterns ignore case, but other
  // names keep theirs: 'register' becomes 'verify', while ' Bind ' goes out as 'Bind'. A blank
  // name gives an empty object, which adds nothing when it is spread into the request.
  const name = String(firstDefined(action, scene, fallback) ?? '').trim()
  if (/^(verify|register|signup|sign_up)$/i.test(name)) return { action: 'verify' }
  if (/^(reset|reset_password|forgot|forgot_password)$/i.test(name)) return { action: 'reset' }
  return name ? { action: name } : {}
}

interface Venue {
  venue: string
  current_venue: string
  account_ref: string
}

/** A null venue tells the service that there is none. Leaving it out changes nothing. */
function venueBody(form: Form<Venue>): object {
  // The key is tested, not its value, so that an explicit null isn't replaced by `current_venue`.
  // { venue: null } sends venue null, and { currentVenue: 'weex' } sends venue 'weex'.
  const venue = 'venue' in form ? form.venue : fieldsOf(form).value('current_venue')
  return compactBody({ venue, ...body(form, 'account_ref') }, { preserveNullKeys: ['venue'] })
}

export type ProfileChanges = Form<{
  nickname: string
  nickName: string
  avatar_url: string
  wechat_id: string
  notify_trade_enabled: boolean
  notify_trade_email_open_enabled: boolean
  notify_trade_email_close_enabled: boolean
}>

/**
 * The first name is the one the service gets, the second a spelling that callers may use as well.
 * A new profile field has to be listed here, or `profileBody` leaves it out.
 */
const PROFILE_FIELDS: [key: string, otherName: string][] = [
  ['nickname', 'nickName'],
  ['avatar_url', 'avatarUrl'],
  ['wechat_id', 'wechatId'],
  ['notify_trade_enabled', 'notifyTradeEnabled'],
  ['notify_trade_email_open_enabled', 'notifyTradeEmailOpenEnabled'],
  ['notify_trade_email_close_enabled', 'notifyTradeEmailCloseEnabled'],
]

function profileBody(changes: Record<string, unknown>): Record<string, unknown> {
  const given = PROFILE_FIELDS.flatMap(([key, otherName]) => {
    // A field counts as given if its key is there, even with an empty or null value, since that is
    // how a stored value is cleared. { nickName: 'Ann', avatarUrl: '' } becomes nickname 'Ann' and
    // avatar_url ''. If both spellings are present, the first one wins.
    const name = [key, otherName].find((name) => Object.hasOwn(changes, name))
    return name ? [[key, changes[name]]] : []
  })
  return Object.fromEntries(given)
}

/** Resolves with the address of the stored picture. */
async function uploadAvatar(picture: Blob): Promise<string> {
  const form = new FormData()
  form.append('file', picture)
  const reply = await client.post('/api/v1/auth/avatar', form, { auth: 'optional' })
  // A reply without an address is treated as a failure, so the caller never receives an empty text
  // as the new picture.
  const url = fieldsOf(unwrapData(reply)).text('avatar_url')
  if (!url) throw new CallError($tr('api_index_api_text1'))
  return url
}
