/*
 * Turns the codes in the service's replies into translated words and tags for the record cards.
 * The tables hold lower-case codes against locale keys, not words, so the language is that of the
 * moment when a function here is called. Most lookups go through `named`, and the functions differ
 * chiefly in what they give for a code that their table lacks: spaced words, the lower-case code
 * or "--". Sides and lot states also carry a tone, so they have tables of tags and are looked up
 * directly. `wordsOf` drops empty parts before the callers join the rest with a separator.
 */
import { $tr } from '@/locale'
import type { BgRecordTag } from './recordCard'

/** The service's codes in words. Upper and lower case don't matter. An unknown code shows as it is. */

const TEXTS = 'mine_index_pages_bitget'
/**
 * `otherwise` keeps the letters of the code and only turns underscores into spaces: "NEW_STATE_X"
 * becomes "NEW STATE X". An empty code finds no key and comes back empty, which callers rely on
 * when they add `|| '--'`.
 */
const named = (texts: Record<string, string>, code: string, otherwise = code.replaceAll('_', ' ')) => {
  const key = code.toLowerCase()
  // Asks for an own key, because a plain lookup would also find names that every object inherits,
  // such as "constructor".
  return Object.hasOwn(texts, key) ? $tr(texts[key]!) : otherwise
}

/** What has become of a signal. */
const DECISIONS = {
  added: `${TEXTS}SignalsDecisionAdded`,
  hold: `${TEXTS}SignalsDecisionHold`,
  reversed: `${TEXTS}SignalsDecisionReversed`,
  exit_closed: `${TEXTS}SignalsDecisionClosed`,
  partial_closed: `${TEXTS}SignalsDecisionPartialClosed`,
  position_unknown: `${TEXTS}SignalsDecisionPositionUnknown`,
  legs_unknown: `${TEXTS}SignalsDecisionPositionUnknown`,
  skipped_position_open: `${TEXTS}SignalsDecisionPositionOpen`,
  skipped_add_disabled: `${TEXTS}SignalsDecisionAddDisabled`,
  ignored_opposite_signal: `${TEXTS}SignalsDecisionIgnoreOpposite`,
  flatten_failed: `${TEXTS}SignalsDecisionCloseFailed`,
  skipped_add_config: `${TEXTS}SignalsDecisionSkipAddConfig`,
  opened: 'bg_signal_opened',
  rejected: 'bg_signal_rejected',
  send_failed: 'bg_signal_send_failed',
  leverage_not_ensured: 'bg_signal_leverage_not_ensured',
  skipped_authorization: 'bg_signal_skipped_authorization',
  skipped_daily_breaker: 'bg_signal_skipped_daily_breaker',
  skipped_opening_policy: 'bg_signal_skipped_opening_policy',
  skipped_conflict: 'bg_signal_skipped_conflict',
  account_unknown: 'bg_signal_account_unknown',
}
/**
 * The dash stands for an empty code only, since `named` gives some text for any other.
 */
export const decisionText = (code: string) => named(DECISIONS, code) || '--'
/**
 * `decisionText` also has words for codes that it doesn't know, so its result can't tell whether a
 * code is listed. `readSignal` asks here before it prefers the state of the engine.
 */
export const isKnownDecision = (code: string) => Object.hasOwn(DECISIONS, code.toLowerCase())

/**
 * A reason that isn't listed shows in lower case with its underscores, unlike a decision, which
 * gets spaces.
 */
const CLOSE_REASONS = {
  venue_protection: `${TEXTS}CloseReasonProtection`,
  signal_exit: `${TEXTS}CloseReasonSignalExit`,
  take_profit: `${TEXTS}CloseReasonTakeProfit`,
  stop_loss: `${TEXTS}CloseReasonStopLoss`,
  trailing: `${TEXTS}CloseReasonTrailing`,
  reverse: `${TEXTS}CloseReasonReverse`,
  manual_flatten: `${TEXTS}CloseReasonManualFlatten`,
  reconciled_unknown: `${TEXTS}CloseReasonUnknown`,
}
/** "" if there is none. */
export const closeReasonText = (code: string) => named(CLOSE_REASONS, code, code.toLowerCase())
/** In fewer words, after "Closed". */
const SHORT_REASONS: Record<string, string> = {
  manual_flatten: 'bg_closed_by_hand',
  venue_protection: 'bg_closed_by_either',
  reconciled_unknown: '',
}

/**
 * "MARGIN_CALL" isn't listed and shows as "margin_call". An empty source stays empty, and
 * `lotDetails` makes a dash of it.
 */
const CLOSE_SOURCES = {
  protection_order: `${TEXTS}CloseReasonSourceProtection`,
  engine_order: `${TEXTS}CloseReasonSourceEngineOrder`,
  venue: `${TEXTS}CloseReasonSourceVenue`,
  venue_liquidation: `${TEXTS}CloseReasonSourceVenueLiquidation`,
  client_oid: `${TEXTS}CloseReasonSourceClientOid`,
  engine_decision: `${TEXTS}CloseReasonSourceEngine`,
  unavailable: `${TEXTS}CloseReasonSourceUnavailable`,
}
/** How the reason is known. */
export const closeSourceText = (code: string) => named(CLOSE_SOURCES, code, code.toLowerCase())

/**
 * The text for no heartbeat stands for an empty code. An unlisted one such as "not_ready" reads
 * "not ready" instead.
 */
const HEALTH = { healthy: 'bg_log_healthy', idle: 'bg_log_idle' }
/** How the program is that trades for an instance. */
export const healthText = (code: string) => named(HEALTH, code) || $tr('bg_log_no_heartbeat')

/** What a backtest did with a signal. */
const OUTCOMES = {
  opened: `${TEXTS}BtOutcomeOpened`,
  added: `${TEXTS}BtOutcomeAdded`,
  ignored_same_direction: `${TEXTS}BtOutcomeIgnoredSameDirection`,
  ignored_add_limit: `${TEXTS}BtOutcomeIgnoredAddLimit`,
  reversed: `${TEXTS}BtOutcomeReversed`,
  closed: `${TEXTS}BtOutcomeClosed`,
  ambiguous_forced_long: `${TEXTS}BtOutcomeAmbiguousForcedLong`,
  reduced: `${TEXTS}BtOutcomeReduced`,
  ignored_opposite_signal: `${TEXTS}BtOutcomeIgnoredOppositeSignal`,
  opened_opposite_leg: `${TEXTS}BtOutcomeOpenedOppositeLeg`,
  net_flipped: `${TEXTS}BtOutcomeNetFlipped`,
  ignored_leg_exposure_cap: `${TEXTS}BtOutcomeIgnoredLegExposureCap`,
  ignored_gross_exposure_cap: `${TEXTS}BtOutcomeIgnoredGrossExposureCap`,
  ignored_net_exposure_cap: `${TEXTS}BtOutcomeIgnoredNetExposureCap`,
}
/**
 * The tone comes from the prefix, not from the table, so "IGNORED_X" warns as well although it has
 * no words of its own.
 */
export const outcomeTag = (code: string): BgRecordTag => ({
  text: named(OUTCOMES, code) || '--',
  tone: /^ignored_/i.test(code) ? 'warn' : undefined,
})

/**
 * `text` is a locale key here, while in a tag that `sideTag` returns it is already translated.
 */
const SIDES: Record<string, BgRecordTag> = {
  long: { text: 'mine_positions_pages_text1', tone: 'up' },
  short: { text: 'mine_positions_pages_text2', tone: 'down' },
}
/** If both sides share one position, it has no side of its own. */
export function sideTag(code: string): BgRecordTag {
  // A code that the table lacks, an empty one included, gets the text for one-way positions and no
  // tone. The text of a side is therefore there even if the service names none.
  const { text, tone } = SIDES[code.toLowerCase()] ?? { text: `${TEXTS}OneWay` }
  return { text: $tr(text), tone }
}
/** "Long", "Short", or the service's own word. */
export const sideWord = (code: string) => $tr(SIDES[code.toLowerCase()]?.text ?? code.toLowerCase())

/**
 * An unlisted side shows in lower case, and an empty one stays empty so that `wordsOf` can leave
 * it out.
 */
const ORDER_SIDES = { buy: `${TEXTS}SideBuy`, sell: `${TEXTS}SideSell` }
/** "" if the service doesn't say. */
export const orderSideText = (code: string) => named(ORDER_SIDES, code, code.toLowerCase())

const LOT_STATES: Record<string, BgRecordTag> = {
  open: { text: `${TEXTS}LotStateOpen`, tone: 'accent' },
  partial: { text: `${TEXTS}LotStatePartial`, tone: 'accent' },
  closed: { text: `${TEXTS}LotStateClosed` },
}
/** "Closed · Stop loss", if it is closed and the service says why. */
export function lotStateTag(code: string, closeReason = ''): BgRecordTag {
  // An unknown state keeps its own spelling, and "--" takes the place of an empty one. Neither has
  // a tone.
  const { text, tone } = LOT_STATES[code.toLowerCase()] ?? { text: code || '--' }
  // The test below is for undefined, not for any falsy value, so a reason listed in
  // `SHORT_REASONS` doesn't fall through to its longer wording. "STOP_LOSS" isn't listed there and
  // takes the wording of `closeReasonText`.
  const short = SHORT_REASONS[closeReason.toLowerCase()]
  const reason = short === undefined ? closeReasonText(closeReason) : $tr(short)
  return { text: wordsOf($tr(text), reason).join(' · '), tone }
}

/** What is missing from incomplete figures, in the service's words. */
export const partialNote = (missing: readonly unknown[]) =>
  wordsOf(
    $tr(`${TEXTS}PartialRow`),
    missing.flatMap((name) => String(name ?? '').trim() || []).join(' / '),
  ).join($tr('bg_colon'))

/**
 * `flatMap` flattens the empty array that replaces a falsy word, so that word leaves no gap or
 * stray separator. This is what lets callers write `condition && text` as an argument.
 */
export const wordsOf = (...words: (string | false | null | undefined)[]): string[] =>
  words.flatMap((word) => word || [])
