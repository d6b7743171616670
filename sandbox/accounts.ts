/*
 * Keeps the sandbox's accounts, login sessions and verification codes, separately for each world
 * and in memory. Signing in opens a session with an access and a refresh token, requests are
 * matched to an account by the first, and the second is traded for a new pair. The `login`
 * scenario can make these steps fail on demand, and some of its values turn back to `valid` after
 * a successful login or refresh. Codes are independent of sessions: sending stores one, and using
 * it up removes it.
 */
import { randomBytes, randomInt, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { Refusal, type Account, type Text } from './call.ts'
import { scenarioOf } from './scenarios.ts'
import { worldState, type World } from './world.ts'

const ACCESS_LIFE = 2 * 3600_000
const SHORT_ACCESS_LIFE = 20_000
const REFRESH_LIFE = 30 * 86400_000
const CODE_LIFE = 5 * 60_000
const CODE_PAUSE = 60_000
const CODE_TRIES = 5

interface Session {
  userId: string
  /**
   * Links the session to its refresh token, so that ending it can remove both.
   */
  refresh: string
  expires: number
}

interface Code {
  value: string
  sentAt: number
  tries: number
}

interface Register {
  accounts: Map<string, Account>
  /** By access token. */
  sessions: Map<string, Session>
  /** By refresh token. */
  refreshes: Map<string, { userId: string; expires: number }>
  /** By purpose and address. */
  codes: Map<string, Code>
  lastId: number
}

/**
 * The type arguments select the form of `scrypt` that takes no options.
 */
const derive = promisify<string, Buffer, number, Buffer>(scrypt)

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  const hash = await derive(password, salt, 32)
  // Hex digits never contain a colon, so the text can be split again without doubt.
  return `${salt.toString('hex')}:${hash.toString('hex')}`
}

export async function passwordFits(account: Account, password: string): Promise<boolean> {
  const [salt, hash] = account.password.split(':')
  // A blank account has an empty password, which ends here: no input fits it.
  if (!salt || !hash) return false
  return timingSafeEqual(await derive(password, Buffer.from(salt, 'hex'), 32), Buffer.from(hash, 'hex'))
}

export const DEMO_ID = '10001'
/** Shares one strategy, and uses one of the demo user's. */
export const MIKA_ID = '20004'
/**
 * Computed once on loading, because the function that sets up a world is synchronous and can't
 * wait for it. Both accounts share it.
 */
const demoPassword = await hashPassword('torvane123')

const register = worldState<Register>(() => {
  const demo = {
    ...blankAccount(DEMO_ID),
    phone: '+8613800138000',
    email: 'demo@torvane.app',
    nickname: 'Torvane Demo',
  }
  demo.password = demoPassword
  demo.invite_code = 'TORVANE8'
  demo.strategy_guide_completed = true
  demo.notify_email = demo.email
  const mika = {
    ...blankAccount(MIKA_ID),
    email: 'mika@torvane.app',
    nickname: 'Mika',
    password: demoPassword,
    strategy_guide_completed: true,
  }
  return {
    accounts: new Map([demo, mika].map((account) => [account.id, account])),
    sessions: new Map(),
    refreshes: new Map(),
    codes: new Map(),
    lastId: Number(DEMO_ID),
  }
})

function blankAccount(id: string): Account {
  return {
    id,
    phone: '',
    email: '',
    password: '',
    nickname: `Torvane ${id}`,
    avatar_url: '',
    wechat_id: '',
    invite_code: randomBytes(4).toString('hex').toUpperCase(),
    invited_by: '',
    notify_email: '',
    notify_trade_enabled: true,
    notify_trade_email_open_enabled: true,
    notify_trade_email_close_enabled: true,
    strategy_guide_completed: false,
    wearing_frame_id: null,
    wearing_frame_url: '',
    current_venue: 'weex',
    created_at: new Date().toISOString(),
  }
}

/**
 * A phone number with its country code, which may be missing for mainland China; empty if the text isn't a phone
 * number.
 */
export function readPhone(text: string): string {
  // Puts the country code before a bare mainland number: `13800138000` becomes `+8613800138000`.
  // Other text stays as it is, apart from the trimming.
  const phone = text.trim().replace(/^(?=1[3-9]\d{9}$)/, '+86')
  // After +86 only a mainland mobile number will do. Any other number needs 6 to 18 digits after
  // the plus. Spaces or dashes inside make the result empty.
  return /^\+(861[3-9]\d{9}|(?!86)\d{6,18})$/.test(phone) ? phone : ''
}

export const accountById = (world: World, id: string) => register(world).accounts.get(id)

export function findAccount(world: World, name: string): Account | undefined {
  // What isn't a phone number is looked up as an email in lower case, so stored emails must be in
  // lower case to be found.
  const wanted = readPhone(name) || name.trim().toLowerCase()
  // Needed because accounts without a phone or an email hold empty text there, which an empty name
  // would match.
  if (!wanted) return undefined
  return [...register(world).accounts.values()].find((it) => it.phone === wanted || it.email === wanted)
}

export const findInviter = (world: World, code: string) =>
  [...register(world).accounts.values()].find((it) => it.invite_code === code.trim().toUpperCase())

export const invitedBy = (world: World, id: string) =>
  [...register(world).accounts.values()].filter((it) => it.invited_by === id)

export function createAccount(world: World, given: Partial<Account>): Account {
  const state = register(world)
  // Counts on from the demo user, so the first new account gets 10002.
  state.lastId += 1
  // Given values win over the blank ones, even an `id`, which is why the map uses the id of the
  // finished account.
  const account = { ...blankAccount(String(state.lastId)), ...given }
  state.accounts.set(account.id, account)
  return account
}

export function openSession(world: World, account: Account) {
  const state = register(world)
  const access = randomBytes(24).toString('base64url')
  const refresh = randomBytes(24).toString('base64url')
  const scenario = scenarioOf(world)
  // `closed` lasts until somebody signs in. Without this, the new token would be refused at once.
  if (scenario.login === 'closed') scenario.login = 'valid'
  const life = scenario.login === 'short' ? SHORT_ACCESS_LIFE : ACCESS_LIFE
  state.sessions.set(access, { userId: account.id, refresh, expires: Date.now() + life })
  state.refreshes.set(refresh, { userId: account.id, expires: Date.now() + REFRESH_LIFE })
  // The tokens' lives are kept in milliseconds but reported in seconds: 7200 normally, 20 in the
  // `short` scenario.
  return { access_token: access, refresh_token: refresh, token_type: 'bearer', expires_in: life / 1000 }
}

export const SIGNED_OUT = new Refusal(['请先登录', 'Please sign in'], { code: 20001 })
const EXPIRED = new Refusal(['登录已过期，请重新登录', 'Session expired'], { code: 20002 })
const INVALID = new Refusal(['登录凭证无效，请重新登录', 'Invalid login token. Please log in again.'], {
  code: 20003,
})

const BUSY = new Refusal(['服务暂时不可用，请稍后重试', 'Service temporarily unavailable'], {
  status: 503,
  code: 503,
})

/** Gives a new pair of tokens. Each refresh token works once. */
export function refreshSession(world: World, refresh: string) {
  const state = register(world)
  const found = state.refreshes.get(refresh)
  const account = found && state.accounts.get(found.userId)
  if (!account) throw INVALID
  const { login } = scenarioOf(world)
  if (login === 'ended' || found.expires < Date.now()) throw EXPIRED
  // Refuses before anything is removed, so the same refresh token still works once the scenario
  // changes.
  if (login === 'stuck') throw BUSY
  // `expired` refuses the access tokens until one refresh succeeds. It has to be lifted here, or
  // the new pair would be refused too.
  if (login === 'expired') scenarioOf(world).login = 'valid'
  // Ends the old access token along with its refresh token, even if it had time left.
  endSessions(world, (session) => session.refresh === refresh)
  state.refreshes.delete(refresh)
  return openSession(world, account)
}

export function endSessions(world: World, ends: (session: Session) => boolean) {
  const state = register(world)
  // Deleting the current entry while looping over a `Map` is allowed and skips none of the others.
  for (const [access, session] of state.sessions) {
    if (!ends(session)) continue
    state.sessions.delete(access)
    state.refreshes.delete(session.refresh)
  }
}

/** The account behind an access token; refuses a token that is unknown or has expired. */
export function accountOfToken(world: World, token: string): Account {
  const state = register(world)
  const session = state.sessions.get(token)
  const account = session && state.accounts.get(session.userId)
  // An expired session stays in the map, so its token is answered with `EXPIRED` below. Only an
  // unknown or ended one counts as invalid.
  if (!account) throw INVALID
  const { login } = scenarioOf(world)
  if (login === 'closed') throw SIGNED_OUT
  if (['expired', 'ended', 'stuck'].includes(login) || session.expires < Date.now()) throw EXPIRED
  return account
}

/**
 * "Sends" a code by printing it to the console. In worlds made by tests it is always 123456, and everywhere if the
 * setting `SANDBOX_CODE` says so.
 */
export function sendCode(world: World, purpose: string, address: string) {
  const { codes } = register(world)
  const key = `${purpose} ${address}`
  const before = codes.get(key)
  const fixed = process.env.SANDBOX_CODE || (world.name === 'main' ? '' : '123456')
  // The pause of a minute applies to random codes only. Fixed ones can be asked for again at once.
  if (!fixed && before && Date.now() - before.sentAt < CODE_PAUSE) {
    throw new Refusal(['操作过于频繁，请稍后再试', 'Too many requests. Please try again later.'], {
      code: 429,
    })
  }
  // The upper bound is exclusive, so the code runs from 100000 to 999999 and has six digits
  // without padding.
  const value = fixed || String(randomInt(100_000, 1_000_000))
  // Replaces an earlier code for the same purpose and address, and starts the count of tries
  // afresh.
  codes.set(key, { value, sentAt: Date.now(), tries: 0 })
  if (!fixed) console.info(`[sandbox] code for ${address} (${purpose}): ${value}`)
}

const WRONG_CODE: Text = ['验证码错误', 'Wrong verification code']
const OLD_CODE: Text = [
  '验证码已失效，请重新获取',
  'The verification code has expired. Please get a new one.',
]

/** A code works once, within five minutes and five tries. */
export function useCode(world: World, purpose: string, address: string, given: string) {
  const { codes } = register(world)
  const key = `${purpose} ${address}`
  const code = codes.get(key)
  // A missing code, one that is too old and one with no tries left get the same answer. A code
  // sent for another purpose counts as missing.
  if (!code || Date.now() - code.sentAt > CODE_LIFE || code.tries >= CODE_TRIES) throw new Refusal(OLD_CODE)
  // Counts before comparing, so wrong tries add up. With four behind it, a right fifth still
  // passes, while a sixth is refused above.
  code.tries += 1
  if (code.value !== given.trim()) throw new Refusal(WRONG_CODE)
  codes.delete(key)
}
