/*
 * Registers and signs in users, resets passwords, binds contact addresses and keeps profiles and
 * avatars, for the accounts held in the call's world. A handler reads and checks its body fields
 * first, throws a Refusal at the first that fails, and changes the account last. Codes tie two
 * calls together: one call sends a code under a purpose and an address, and a later one must pass
 * the same pair to useCode. The ways to sign in all end in loginReply, while most changes to the
 * signed-in user answer with profileOf.
 */
import {
  createAccount,
  endSessions,
  findAccount,
  findInviter,
  hashPassword,
  openSession,
  passwordFits,
  readPhone,
  refreshSession,
  sendCode,
  useCode,
} from '../accounts.ts'
import { accountsOf } from '../bitget/accounts.ts'
import { RawReply, Refusal, type Account, type Call, type Text } from '../call.ts'
import { need, textOf } from '../fields.ts'
import { del, get, post, put } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'
import { connectedAccount } from '../strategies/wallet.ts'
import { worldState } from '../world.ts'

const NO_PHONE: Text = ['请输入正确的手机号', 'Please enter a valid phone number']
const NO_EMAIL: Text = ['请输入正确的邮箱', 'Please enter a valid e-mail address']
const NO_CODE: Text = ['请输入验证码', 'Please enter the verification code']
const WEAK_PASSWORD: Text = ['密码须为6-32位', 'The password must have 6 to 32 characters']
const TAKEN: Text = ['该账号已注册', 'This account is already registered']
const UNKNOWN: Text = ['账号不存在', 'There is no such account']
const WRONG_LOGIN: Text = ['邮箱/手机号或密码错误', 'Wrong username or password']
const NO_INVITER: Text = ['邀请码无效', 'Invalid invite code']

/**
 * Returns what readPhone made of the text, not the raw input, so sending a code and using it later
 * work with the same form of the number.
 */
function phoneOf(call: Call): string {
  const phone = readPhone(textOf(call.body, 'phone'))
  if (!phone) throw new Refusal(NO_PHONE)
  return phone
}

function emailOf(call: Call): string {
  const email = textOf(call.body, 'email').toLowerCase()
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) throw new Refusal(NO_EMAIL)
  return email
}

/**
 * Anything but a string counts as empty and fails the length check; 6 and 32 themselves pass. The
 * Refusal is thrown at once, before a promise exists, and becomes a rejection only because the
 * callers are async.
 */
function newPassword(call: Call, name: string): Promise<string> {
  const password = typeof call.body[name] === 'string' ? call.body[name] : ''
  if (password.length < 6 || password.length > 32) throw new Refusal(WEAK_PASSWORD)
  return hashPassword(password)
}

/**
 * Without a code the result is empty and the call goes on. A code that finds nobody is refused,
 * not dropped, so a mistyped invitation doesn't go unnoticed.
 */
function inviterOf(call: Call): string {
  const code = textOf(call.body, 'invite_code')
  if (!code) return ''
  const inviter = findInviter(call.world, code)
  if (!inviter) throw new Refusal(NO_INVITER)
  return inviter.id
}

/** The user as the service shows it: never with the password, and with a masked notification address. */
function profileOf(call: Call, account = call.user) {
  const { password, invited_by, notify_email, ...open } = account
  return {
    ...open,
    mobile: account.phone,
    username: account.phone || account.email,
    ...(scenarioOf(call.world).profile !== 'terse' && { has_password: Boolean(password) }),
    is_invited: Boolean(invited_by),
    notify_email_masked: notify_email.replace(/^(.{1,2}).*(@.*)$/, '$1***$2'),
    notify_email_verified: Boolean(notify_email),
  }
}

/**
 * The account is passed on to profileOf because call.user isn't the one signing in here. The
 * scenario's profile decides the shape: "terse" leaves out need_set_password, and only "sent" adds
 * the user.
 */
function loginReply(call: Call, account: Account, isNew = false) {
  const { profile } = scenarioOf(call.world)
  return {
    ...openSession(call.world, account),
    is_new_user: isNew,
    ...(profile !== 'terse' && { need_set_password: !account.password }),
    ...(profile === 'sent' && { user: profileOf(call, account) }),
  }
}

/** What a code sent by text message or e-mail is for, by the action that asked for it. */
const purposeOf = (call: Call, otherwise: string) => textOf(call.body, 'action') || otherwise

async function signUp(call: Call) {
  // An e-mail address wins over a phone number when both are sent; the phone is then neither
  // checked nor stored.
  const email = textOf(call.body, 'email') ? emailOf(call) : ''
  const phone = email ? '' : phoneOf(call)
  if (findAccount(call.world, email || phone)) throw new Refusal(TAKEN)
  const password = await newPassword(call, 'password')
  const invited_by = inviterOf(call)
  // Comes after the checks of password and inviter, so a refusal there happens before the code is
  // touched. The purpose is "verify", which sendSmsCode uses only if the action asks for it.
  useCode(call.world, 'verify', email || phone, need(textOf(call.body, 'verification_code'), NO_CODE))
  return loginReply(call, createAccount(call.world, { email, phone, password, invited_by }), true)
}

async function signIn(call: Call) {
  const account = findAccount(call.world, textOf(call.body, 'username_or_email'))
  const password = typeof call.body.password === 'string' ? call.body.password : ''
  // An unknown account and a wrong password get the same answer, so the reply doesn't tell which
  // it was. The order matters: passwordFits needs an account.
  if (!account || !(await passwordFits(account, password))) throw new Refusal(WRONG_LOGIN, { code: 426 })
  return loginReply(call, account)
}

/**
 * The code is checked before the lookup, so a phone number gets an account only once its code was
 * accepted. An unknown number is registered on the spot and reported as new.
 */
function signInBySms(call: Call) {
  const phone = phoneOf(call)
  useCode(call.world, 'login', phone, need(textOf(call.body, 'code'), NO_CODE))
  const known = findAccount(call.world, phone)
  return loginReply(call, known ?? createAccount(call.world, { phone }), !known)
}

/** The carrier's token says which phone is calling. Here it is simply "carrier-" and the phone number. */
function signInByCarrier(call: Call) {
  // A token without the prefix gives readPhone an empty text, and so ends in the same refusal as a
  // bad number.
  const phone = readPhone(/^carrier-(.+)$/.exec(textOf(call.body, 'login_token'))?.[1] ?? '')
  if (!phone)
    throw new Refusal(['一键登录失败，请使用验证码登录', 'One-click login failed. Please use a code.'])
  const known = findAccount(call.world, phone)
  return loginReply(call, known ?? createAccount(call.world, { phone }), !known)
}

function sendEmailCode(call: Call) {
  const email = emailOf(call)
  const purpose = purposeOf(call, 'verify')
  // "verify" needs a free address and "reset" a known one. Other purposes, such as "bind_email",
  // skip both checks here; bind looks at the owner itself.
  if (purpose === 'verify' && findAccount(call.world, email)) throw new Refusal(TAKEN)
  if (purpose === 'reset' && !findAccount(call.world, email)) throw new Refusal(UNKNOWN)
  sendCode(call.world, purpose, email)
  return { sent: true, expires_in: 300 }
}

function sendSmsCode(call: Call) {
  const phone = phoneOf(call)
  // The default suits signInBySms, and no account is looked up for it, because that call also
  // takes numbers it doesn't know.
  const purpose = purposeOf(call, 'login')
  if (purpose === 'verify' && findAccount(call.world, phone)) throw new Refusal(TAKEN)
  if (purpose === 'reset' && !findAccount(call.world, phone)) throw new Refusal(UNKNOWN)
  sendCode(call.world, purpose, phone)
  return { sent: true, expires_in: 300 }
}

/**
 * The account is found and the new password hashed before useCode runs; the hash is stored only
 * after the code was accepted.
 */
async function resetPassword(call: Call) {
  const address = textOf(call.body, 'email') ? emailOf(call) : phoneOf(call)
  const account = findAccount(call.world, address)
  if (!account) throw new Refusal(UNKNOWN)
  const password = await newPassword(call, 'new_password')
  useCode(call.world, 'reset', address, need(textOf(call.body, 'verification_code'), NO_CODE))
  account.password = password
  return { success: true }
}

async function setPassword(call: Call) {
  // Two missing fields are equal and pass this test; newPassword then refuses them as too short.
  if (call.body.password !== call.body.confirm_password) {
    throw new Refusal(['两次输入的密码不一致', 'The two passwords differ'])
  }
  const password = await newPassword(call, 'password')
  const inviter = inviterOf(call)
  call.user.password = password
  // The first inviter stays: a code sent later is still checked, but changes nothing once
  // invited_by is filled.
  call.user.invited_by ||= inviter
  return profileOf(call)
}

/**
 * Builds the handler for either field. The purpose must be the one the code was sent under:
 * "bind_email" for e-mail, "bind" for a phone.
 */
function bind(field: 'email' | 'phone', purpose: string, codeField: string) {
  return (call: Call) => {
    const address = field === 'email' ? emailOf(call) : phoneOf(call)
    const owner = findAccount(call.world, address)
    // Binding one's own address again is allowed. The comparison is by identity, so it relies on
    // findAccount and call.user giving the same object.
    if (owner && owner !== call.user) throw new Refusal(TAKEN)
    useCode(call.world, purpose, address, need(textOf(call.body, codeField), NO_CODE))
    call.user[field] = address
    return profileOf(call)
  }
}

/**
 * Unlike bind, this doesn't ask who owns the address, so several accounts can be notified at the
 * same one.
 */
function bindNotifyEmail(call: Call) {
  const email = emailOf(call)
  useCode(call.world, 'notify', email, need(textOf(call.body, 'verification_code'), NO_CODE))
  call.user.notify_email = email
  return profileOf(call)
}

/**
 * The fields a user may change, each with the typeof its value must have. updateMe silently
 * ignores any other field in the body.
 */
const EDITABLE = {
  nickname: 'string',
  avatar_url: 'string',
  wechat_id: 'string',
  notify_trade_enabled: 'boolean',
  notify_trade_email_open_enabled: 'boolean',
  notify_trade_email_close_enabled: 'boolean',
} as const

function updateMe(call: Call) {
  // Changes are collected here and applied together at the end, so one bad field leaves the whole
  // account as it was.
  const changes: Record<string, unknown> = {}
  for (const [name, type] of Object.entries(EDITABLE)) {
    if (!(name in call.body)) continue
    // A null clears the field: text becomes empty and a switch turns off. For the nickname that
    // ends in the refusal below, while a nickname that wasn't sent passes.
    const value = call.body[name] ?? (type === 'string' ? '' : false)
    if (typeof value !== type) throw new Refusal(['参数格式错误', `${name} must be a ${type}`])
    changes[name] = value
  }
  if (changes.nickname === '' || String(changes.nickname ?? '').length > 30) {
    throw new Refusal(['昵称须为1-30个字符', 'The nickname must have 1 to 30 characters'])
  }
  Object.assign(call.user, changes)
  return profileOf(call)
}

/** The account that the user trades with at the current venue. */
function accountRow(call: Call) {
  const bitget = call.user.current_venue === 'bitget'
  // The two kinds of account name themselves differently, which is why the label below depends on
  // whether the object has a label field.
  const account = bitget ? accountsOf(call)[0] : connectedAccount(call)
  return {
    current_account_ref: account ? String(account.id) : null,
    current_account_label: account ? ('label' in account ? account.label : account.name) : '',
    current_account_state: account ? 'connected' : 'missing',
    current_account_available: Boolean(account),
  }
}

const meRow = (call: Call) => ({ ...profileOf(call), ...accountRow(call) })

function updateVenue(call: Call) {
  // A missing venue keeps the current one, while an explicit null is accepted and clears it.
  const venue = call.body.venue === undefined ? call.user.current_venue : call.body.venue
  if (venue !== null && venue !== 'weex' && venue !== 'bitget') {
    throw new Refusal(['不支持的交易所', 'Unknown venue'])
  }
  call.user.current_venue = venue
  return meRow(call)
}

const avatars = worldState(() => new Map<string, { type: string; bytes: Buffer }>())

async function uploadAvatar(call: Call) {
  const { body = '', headers = {} } = call.request
  // Response is used for its multipart parser, which needs the request's own content type because
  // the boundary stands in it. A body that can't be parsed becomes null and is refused like a
  // missing file.
  const form = await new Response(Buffer.from(body), {
    headers: { 'content-type': headers['content-type'] ?? '' },
  })
    .formData()
    .catch(() => null)
  const file = form?.get('file')
  if (!(file instanceof Blob) || !/^image\/(png|jpeg|webp|gif)$/.test(file.type)) {
    throw new Refusal(['请上传图片文件', 'Please upload a picture'])
  }
  const pictures = avatars(call.world)
  // The number counts the pictures of the whole world, not the user's: with two stored, user 7
  // gets "7-3". The profile isn't changed here; avatar_url has to be set through updateMe.
  const name = `${call.user.id}-${pictures.size + 1}`
  pictures.set(name, { type: file.type, bytes: Buffer.from(await file.arrayBuffer()) })
  return { avatar_url: `/api/pictures/avatars/${name}` }
}

function showAvatar(call: Call) {
  const picture = avatars(call.world).get(call.params.name)
  if (!picture) throw new Refusal(['图片不存在', 'No such picture'], { status: 404, code: 404 })
  return new RawReply(picture.type, picture.bytes)
}

/**
 * Handlers that read call.user stand under "required"; those under "none" must work without it.
 */
export const authCalls = [
  post('/api/v1/auth/register', 'none', signUp),
  post('/api/v1/auth/login', 'none', signIn),
  post('/api/v1/auth/send-verification-code', 'none', sendEmailCode),
  post('/api/v1/auth/reset-password', 'none', resetPassword),
  post('/api/v1/auth/send-sms-code', 'none', sendSmsCode),
  post('/api/v1/auth/sms-login', 'none', signInBySms),
  post('/api/v1/auth/one-click-login', 'none', signInByCarrier),
  post('/api/v1/auth/refresh-token', 'none', (call) =>
    refreshSession(call.world, textOf(call.body, 'refresh_token')),
  ),
  post('/api/v1/auth/set-password', 'required', setPassword),
  post('/api/v1/auth/bind-email', 'required', bind('email', 'bind_email', 'verification_code')),
  post('/api/v1/auth/bind-phone', 'required', bind('phone', 'bind', 'code')),
  post('/api/v1/auth/notify-email/code', 'required', (call) => {
    sendCode(call.world, 'notify', emailOf(call))
    return { sent: true, expires_in: 300 }
  }),
  post('/api/v1/auth/notify-email', 'required', bindNotifyEmail),
  del('/api/v1/auth/notify-email', 'required', (call) => {
    // Without an address the two e-mail switches go off as well; notify_trade_enabled stays as it
    // is.
    const off = { notify_trade_email_open_enabled: false, notify_trade_email_close_enabled: false }
    Object.assign(call.user, { notify_email: '', ...off })
    return profileOf(call)
  }),
  get('/api/v1/auth/me', 'required', meRow),
  put('/api/v1/auth/me', 'required', updateMe),
  put('/api/v1/auth/me/venue', 'required', updateVenue),
  post('/api/v1/auth/strategy-guide/complete', 'required', (call) => {
    call.user.strategy_guide_completed = true
    return profileOf(call)
  }),
  post('/api/v1/auth/avatar', 'required', uploadAvatar),
  get('/api/pictures/avatars/{name}', 'none', showAvatar),
  post('/api/v1/auth/logout', 'required', (call) => {
    // With a refresh token only that session ends, without one all of the user's do. The user's id
    // is compared in both cases, so a token of somebody else ends nothing.
    const refresh = textOf(call.body, 'refresh_token')
    endSessions(
      call.world,
      (session) => session.userId === call.user.id && (!refresh || session.refresh === refresh),
    )
    return { success: true }
  }),
]
