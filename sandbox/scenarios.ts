/*
 * Keeps the switches that make a world's service behave differently, such as slow replies or an
 * expired login. `SCENARIOS` lists the allowed values, and both the types and the checks in
 * `setScenarios` are derived from it. Each world has its own record, which other code reads
 * through `scenarioOf(world)` when it needs a value, so a change counts from the next read.
 * `marketTime` is one such reader: it moves the clock ahead when `market` is `later`.
 */
import type { Text } from './call.ts'
import { nowSeconds } from './market/coins.ts'
import { MINUTE } from './market/series.ts'
import { worldState, type World } from './world.ts'

/** What can be set in a world, with the possible values. The first one is the normal case. */
export const SCENARIOS = {
  login: ['valid', 'short', 'expired', 'ended', 'stuck', 'closed'],
  profile: ['sent', 'missing', 'terse'],
  balance: ['full', 'spot', 'none'],
  exchange: ['connected', 'missing', 'expired'],
  binding: ['confirmed', 'unscanned', 'refused', 'nameless'],
  survey: ['done', 'open'],
  reply: ['quick', 'slow'],
  service: ['up', 'failing', 'refusing', 'proxy', 'cut'],
  lists: ['full', 'empty'],
  done: ['coded', 'worded', 'mute'],
  pick: ['none', 'week'],
  campaign: ['open', 'later', 'ran', 'reached', 'achieved', 'spent', 'ended', 'none'],
  review: ['ready', 'evening'],
  backtest: ['done', 'running'],
  answer: ['whole', 'broken'],
  socket: ['on', 'cut'],
  market: ['now', 'later'],
  update: ['none', 'offered', 'forced'],
  launch: ['started', 'created', 'failed', 'silent'],
  account: ['free', 'blocked', 'moved', 'asked', 'unbound'],
  edit: ['taken', 'stuck'],
  flatten: ['done', 'failed'],
  permit: ['held', 'expired', 'revoked', 'second'],
  mirror: ['fresh', 'stale', 'live'],
  holders: ['named', 'missing'],
  events: ['open', 'barred'],
  fees: ['included', 'missing'],
  marks: ['sent', 'missing'],
  catalogues: ['full', 'short'],
} as const

/**
 * Follows from `SCENARIOS`: a name added there becomes part of this type, and the compiler then
 * asks for its note below and its default in `scenarioOf`.
 */
export type ScenarioName = keyof typeof SCENARIOS

/**
 * The text under each heading on the page of scenarios. It goes into the HTML as it is, so a `<`
 * in a note would count as markup.
 */
export const SCENARIO_NOTES: Record<ScenarioName, string> = {
  login:
    'short: access tokens last 20 s. expired: the token is refused until it is refreshed. ended: refresh too. stuck: the refresh meets a 503. closed: the service has signed the user out, until he signs in again.',
  profile:
    'missing: the reply to a login does not say who has signed in. terse: it only says whether he is new, and nothing says whether he has a password.',
  balance: 'Of the futures account. spot: everything lies in the spot account.',
  exchange: 'The connection to the exchange account.',
  binding:
    'What comes of the code to log in at WEEX with. confirmed: it is scanned after 4 s and confirmed after 8 s. refused: scanned, then turned down. nameless: confirmed, but no account ever arrives.',
  survey: 'open: the user has to take the assessment anew before he can start a strategy.',
  reply: 'slow: every reply takes 3 s.',
  service:
    'failing: every call is answered with status 503. refusing: with a refusal and its reason. proxy: with an HTML page, as in a hotel. cut: with half a reply.',
  lists: 'empty: every list comes without rows.',
  done: 'How a change is answered once it is done. worded: only with words, and without a code. mute: with an empty record.',
  campaign:
    'The first-run campaign. later: 30 hours on. ran: the demo user has run a listed strategy before. reached, achieved: he has come to the end of stage 1, of both. spent: there is no prize money left. none: there is no campaign.',
  pick: 'week: one of the recommended strategies is the pick of the week.',
  review:
    "The AI's review of the day. ready: to be had at any hour. evening: from 20:00 (UTC+8), as at the service itself.",
  backtest: 'What becomes of one after 4 s. running: it goes on until this is done again.',
  answer: 'Of the assistant. broken: its connection breaks off in the middle.',
  socket: 'cut: sockets are closed and refused.',
  market: 'later: quotes and candles are five minutes on, as after a phone has slept.',
  update: 'A newer version of the app.',
  launch:
    'Of a strategy at Bitget, once it is created. created: it waits for another reason than the wish of the user. failed: it could not be started. silent: the reply says nothing of the start.',
  account:
    'What stands before the start of a Bitget instance. blocked: it may not change its account now. moved: it goes to another account and leaves lots behind. asked: the user has to choose one. unbound: he has none.',
  edit: 'Of a running Bitget instance. stuck: it is paused for the edit, which then fails, and stays paused.',
  flatten: 'What comes of closing all positions of a Bitget instance, after 4 s.',
  permit:
    'The authorisation to trade on a Bitget account. expired, revoked: that of the first account has ended; an expired one is no longer listed. second: that of the second one.',
  mirror:
    "Where the Bitget account's records come from. stale: from a copy that is 95 s old. live: from the exchange, since the copy is gone.",
  holders:
    'missing: positions at Bitget do not say which strategies hold them, nor lots how they stand at the exchange.',
  fees: 'missing: the report of a running strategy is before fees.',
  marks: 'missing: open positions come without their price, and with the profit that they had an hour ago.',
  catalogues:
    'At Bitget. short: orders can only be sized by cost or quantity, and the plaza has no list of categories and labels.',
  events: 'barred: the user is not eligible for the last three of the limited-time events.',
}

/**
 * `[number]` turns a list into the union of its members, so `lists` has the type `'full' |
 * 'empty'`. That needs the `as const` above; without it, each value would be a plain `string`.
 */
type Values = { [name in ScenarioName]: (typeof SCENARIOS)[name][number] }

export interface Scenario extends Values {
  /** If set, `reply`, `service`, `lists` and `done` apply only to paths that begin with it. */
  paths: string
}

/**
 * The function makes a new record each time, because `setScenarios` changes records in place and
 * worlds must not share one. The defaults repeat the first value of each list in `SCENARIOS` by
 * hand, so the two have to be changed together.
 */
export const scenarioOf = worldState<Scenario>(() => ({
  login: 'valid',
  profile: 'sent',
  balance: 'full',
  exchange: 'connected',
  binding: 'confirmed',
  survey: 'done',
  reply: 'quick',
  service: 'up',
  lists: 'full',
  done: 'coded',
  pick: 'none',
  campaign: 'open',
  review: 'ready',
  backtest: 'done',
  answer: 'whole',
  socket: 'on',
  market: 'now',
  update: 'none',
  launch: 'started',
  account: 'free',
  edit: 'taken',
  flatten: 'done',
  permit: 'held',
  mirror: 'fresh',
  holders: 'named',
  events: 'open',
  fees: 'included',
  marks: 'sent',
  catalogues: 'full',
  paths: '',
}))

/** The current time of a world's market, in seconds. */
export const marketTime = (world: World) =>
  nowSeconds() + (scenarioOf(world).market === 'later' ? 5 * MINUTE : 0)

/** Sets scenarios by name. If a name or value is unknown, it sets none and returns the complaint. */
export function setScenarios(world: World, wanted: Record<string, unknown>): Text | null {
  const current = scenarioOf(world)
  for (const [name, value] of Object.entries(wanted)) {
    // `paths` is a prefix and not a choice, so it has no list in `SCENARIOS` and would be turned
    // down as unknown.
    if (name === 'paths') continue
    // `Object.hasOwn` keeps out inherited names: `constructor` would otherwise find a function,
    // which has no `includes`.
    const values: readonly unknown[] | undefined = Object.hasOwn(SCENARIOS, name)
      ? SCENARIOS[name as ScenarioName]
      : undefined
    // Chinese first, English second, the order in which `say` in the service picks.
    if (!values) return [`没有场景 ${name}`, `No scenario ${name}`]
    // Compares without conversion, so `1` or `true` from a JSON body never matches a text.
    if (!values.includes(value))
      return [`${name} 可选：${values.join(', ')}`, `${name} is one of ${values.join(', ')}`]
  }
  // Comes after the whole loop, so `{ lists: 'empty', weather: 'rain' }` changes nothing at all.
  // It writes into the record that `scenarioOf` handed out, and names that aren't in `wanted` keep
  // their values, `paths` included.
  Object.assign(current, wanted)
  // Looks at what was asked for and not at the stored value: setting `market` while sockets are
  // cut doesn't call this again, but sending `cut` a second time does.
  if (wanted.socket === 'cut') world.cutSockets()
  return null
}
