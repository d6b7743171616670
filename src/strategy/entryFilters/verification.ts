/*
 * Works out whether a signal would pass the entry filters, given the text typed for each check. A
 * check is first met, unmet or undecided, and then negation is applied. The same combining rule
 * joins checks into a group and groups into the whole set. Undecided remains a verdict of its own
 * on each level, and gives way only when another verdict settles the matter.
 */
import { readNumber } from '@/api/fields'
import { formatUtc8Date } from '@/platform/days'
import { serviceNow } from '@/platform/serviceTime'
import { activeGroups, paramsOf, type FilterItem, type FilterSet } from './filterGroups'
import { nameOfGroup } from './filterTexts'
import { isTimeOfDay } from './paramValue'

/** Whether a signal passes a check, as far as the phone can tell. */
type Verdict = 'pass' | 'fail' | 'unknown'

const minutesOf = (time: string) => {
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  return hours * 60 + minutes
}

/** A session may go past midnight. */
function isInSession(time: string, start: string, end: string): boolean {
  const [now, from, to] = [time, start, end].map(minutesOf) as [number, number, number]
  // Both ends belong to the session. From 22:00 to 02:00 is 1320 to 120, so 23:30 (1410) passes by
  // the first comparison and 01:00 (60) by the second.
  return from <= to ? from <= now && now <= to : now >= from || now <= to
}

function meetsRsi(params: Record<string, unknown>, value: number): boolean | undefined {
  const min = readNumber(params.min_value)
  const max = readNumber(params.max_value)
  const operator = String(params.operator ?? '').toLowerCase()
  // An operator uses one limit and ignores the other. If the limit it needs is missing, or the
  // operator is unknown, the range check at the end decides.
  if (max !== undefined && /^(lt|<)$/.test(operator)) return value < max
  if (max !== undefined && /^(lte|<=)$/.test(operator)) return value <= max
  if (min !== undefined && /^(gt|>)$/.test(operator)) return value > min
  if (min !== undefined && /^(gte|>=)$/.test(operator)) return value >= min
  // Without this, the infinite defaults below would let every number pass.
  if (min === undefined && max === undefined) return undefined
  return value >= (min ?? -Infinity) && value <= (max ?? Infinity)
}

/** The parameters that limit the number that an indicator checks. */
const BOUNDS: Record<string, { min?: string; max?: string }> = {
  atr_range: { min: 'min_pct', max: 'max_pct' },
  bar_range_max: { max: 'max_pct' },
  volume_ratio: { min: 'min_ratio' },
  volume_spike: { min: 'min_multiplier' },
  daily_max: { max: 'max_per_day' },
  position_limit: { max: 'max_positions' },
  loss_streak: { max: 'max_losses' },
  adx_strength: { min: 'min_value' },
}

/** Whether the condition is met; undefined if the typed values aren't enough to tell. */
function isMet(item: Pick<FilterItem, 'indicator' | 'params'>, typed: string): boolean | undefined {
  const params = paramsOf(item)
  // This needs no typed text, so it must come before the parsing. The weekday in UTC+8 counts, not
  // the one in the phone's time zone.
  if (item.indicator === 'weekday_only') return !'六日'.includes(formatUtc8Date(serviceNow(), '{a}'))
  if (item.indicator === 'trade_session') {
    const [start, end] = [params.start_time, params.end_time].map((time) => String(time ?? ''))
    return isTimeOfDay(typed) && start && end ? isInSession(typed, start, end) : undefined
  }
  const value = readNumber(typed)
  if (value === undefined) return undefined
  if (item.indicator === 'rsi_threshold') return meetsRsi(params, value)
  const bounds = BOUNDS[item.indicator]
  // An indicator without an entry in the table can't be judged here.
  if (!bounds) return undefined
  // A missing limit becomes NaN, and no comparison with NaN holds.
  const { min, max } = bounds
  // Without its limit, a check lets nothing pass.
  return (
    (!min || value >= (readNumber(params[min]) ?? Number.NaN)) &&
    (!max || value <= (readNumber(params[max]) ?? Number.NaN))
  )
}

export function verdictOf(item: Pick<FilterItem, 'indicator' | 'params' | 'negate'>, typed: string): Verdict {
  const met = isMet(item, typed.trim())
  if (met === undefined) return 'unknown'
  // Met without negation, or unmet with it, is a pass.
  return met === item.negate ? 'fail' : 'pass'
}

export function combineVerdicts(verdicts: readonly Verdict[], logic: string): Verdict {
  const needsAll = logic === 'ALL' || logic === 'AND'
  // One decisive verdict settles the result, even beside unknown ones. Any logic other than ALL or
  // AND works like ANY.
  const [decisive, otherwise]: Verdict[] = needsAll ? ['fail', 'pass'] : ['pass', 'fail']
  if (verdicts.includes(decisive!)) return decisive!
  // Nothing to combine is unknown, so a set without active groups doesn't count as passed.
  return verdicts.length === 0 || verdicts.includes('unknown') ? 'unknown' : otherwise!
}

/** The verdict of each active group on a signal, and of all groups together. */
export function verify(
  { groups, relation }: FilterSet,
  typedFor: (item: FilterItem) => string,
): { lines: { name: string; verdict: Verdict }[]; result: Verdict } {
  const lines = activeGroups(groups).map((group) => ({
    name: nameOfGroup(group),
    verdict: combineVerdicts(
      group.items.map((item) => verdictOf(item, typedFor(item))),
      group.logic,
    ),
  }))
  return {
    lines,
    result: combineVerdicts(
      lines.map(({ verdict }) => verdict),
      relation,
    ),
  }
}
