/*
 * Reads the service's reply about a range grid into texts ready to show. fetchLedger asks for the
 * grid and its readiness together; readLedger makes the totals and the legs, and each leg reads
 * its tranches with the same size conversion. That conversion needs the profile, which comes in
 * the same reply as the legs. A missing amount or gain becomes words or "--" rather than a zero.
 */
import { fieldsOf, type Fields } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { pairText, splitMarketPair } from '@/market/pair'
import { rangeGridCoins } from '@/strategy/record/rangeGridAmounts'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatExactGain, formatFee, formatTrimmedNumber, signTone } from '@/ui/format'
import { rangeGridText } from './fieldTexts'

/** The service's books for a range grid, one per coin and side. Prices show as the service writes them. */
interface RangeGridLedger {
  /** Null if the service gives no totals. */
  totals: Figure[] | null
  legs: RangeGridLeg[]
  /** Null if nobody could say. */
  readiness: Readiness | null
}

interface RangeGridLeg {
  key: string
  pair: string
  side: 'long' | 'short'
  state: string
  figures: Figure[]
  /** The steps in which it takes profit. */
  tranches: string[]
  /** The exchange's own position. */
  venue: string
}

/**
 * Whether the grid can start, as the service reports it.
 */
export interface Readiness {
  isReady: boolean
  /** What prevents a start. */
  blockers: string[]
  phases: string[]
}

const UNKNOWN = '--'

export async function fetchLedger(id: string): Promise<RangeGridLedger | undefined> {
  // Both requests run at once. A failed readiness request counts as null, so it doesn't cost the
  // ledger; a failed grid request rejects.
  const [reply, readiness] = await Promise.all([strategyApi.getRangeGrid(id), fetchReadiness(id)])
  return readLedger(reply, readiness)
}

export const fetchReadiness = (id: string): Promise<Readiness | null> =>
  strategyApi.getRangeGridReadiness(id).then(readReadiness, () => null)

/** A ledger must have a list of legs. */
export function readLedger(reply: unknown, readiness: Readiness | null = null): RangeGridLedger | undefined {
  const field = fieldsOf(unwrapData(reply))
  // The raw value is checked, so a missing list gives undefined, while an empty one gives a ledger
  // without legs.
  if (!Array.isArray(field.value('legs'))) return undefined
  const totals = field.record('summary')
  return {
    totals: Object.keys(totals).length ? totalsOf(fieldsOf(totals)) : null,
    legs: field.list('legs').map((leg) => readLeg(leg, field.record('profile'))),
    readiness,
  }
}

/** A size in coins; as the service writes it if nobody knows how large a contract is. */
type SizeOf = (field: Fields, name: string, unknown?: string) => string

/**
 * Only an empty text is replaced; "0" is a known amount and stays.
 */
const amount = (field: Fields, name: string, unknown = UNKNOWN) => field.line(name) || unknown

/** A gain or a loss in USDT. `unknown` replaces one that the service doesn't know. */
export function gainOf(field: Fields, name: string, unknown = UNKNOWN): Pick<Figure, 'value' | 'tone'> {
  // Compared with null, so that a gain of exactly 0 shows as a gain and not as unknown.
  const gain = field.number(name)
  return gain === null ? { value: unknown } : { value: formatExactGain(gain), tone: signTone(gain) }
}

const totalsOf = (field: Fields): Figure[] => [
  { label: 'strategy_range_grid_realized_net', ...gainOf(field, 'realized_net') },
  { label: 'strategy_range_grid_closed_notional', value: amount(field, 'closed_notional') },
  { label: 'strategy_range_grid_total_fees', value: formatFee(field.number('total_fees')) },
  {
    label: 'strategy_range_grid_unrealized',
    ...gainOf(field, 'marked_net_unrealized', $tr('strategy_range_grid_unverified')),
  },
]

function readLeg(row: unknown, profile: object): RangeGridLeg {
  const field = fieldsOf(row)
  const symbol = field.line('symbol')
  // Bound to the coin of this leg, but `of` can be the leg or one of its tranches. With a contract
  // size of 0.0001, 13 contracts show as "0.0013 BTC"; without one, the "13" stays. If `unknown`
  // is left out, a missing size shows as "--".
  const sizeOf: SizeOf = (of, name, unknown) => {
    const coins = rangeGridCoins(profile, symbol, of.number(name))
    return coins === null
      ? amount(of, name, unknown)
      : `${formatTrimmedNumber(coins, 8)} ${splitMarketPair(symbol).base}`
  }
  // Every value other than LONG counts as short.
  const side = field.line('side') === 'LONG' ? 'long' : 'short'
  // The state comes first, because an unverified leg can still carry a remaining size of "0",
  // which would read as an empty position.
  const position =
    field.line('venue_state') === 'NOT_VERIFIED'
      ? $tr('strategy_range_grid_unverified')
      : sizeOf(field, 'venue_remaining', $tr('strategy_range_grid_unknown'))
  // A coin can have a leg on both sides, so the symbol alone would not tell them apart.
  return {
    key: `${symbol} ${side}`,
    pair: pairText(symbol),
    side,
    state: rangeGridText('state', field.line('state')),
    figures: [
      {
        label: 'strategy_range_grid_regime',
        value: rangeGridText('regime', field.line('regime'), $tr('strategy_range_grid_regime_unknown')),
      },
      { label: 'strategy_range_grid_remaining', value: sizeOf(field, 'remaining') },
      { label: 'strategy_range_grid_average_price', value: amount(field, 'average_price') },
      { label: 'strategy_range_grid_realized_gross', ...gainOf(field, 'realized_gross') },
      { label: 'strategy_range_grid_side_net', ...gainOf(field, 'realized_net_total') },
      { label: 'strategy_range_grid_side_closed', value: amount(field, 'closed_notional') },
      { label: 'strategy_range_grid_entry_fees', value: formatFee(field.number('total_entry_fees')) },
      { label: 'strategy_range_grid_closing_fees', value: formatFee(field.number('closing_fees')) },
      { label: 'strategy_range_grid_funding', ...gainOf(field, 'funding') },
    ],
    tranches: field.list('tranches').map((tranche) => trancheText(tranche, sizeOf)),
    venue: $tr('strategy_range_grid_venue', { position }),
  }
}

function trancheText(row: unknown, sizeOf: SizeOf): string {
  const field = fieldsOf(row)
  const stage = amount(field, 'stage')
  const [target, filled] = ['target', 'filled'].map((name) => sizeOf(field, name))
  // A step without an average price gets the sentence that leaves the price out.
  const price = field.line('average_price')
  return price
    ? $tr('strategy_range_grid_tranche_price', { stage, target, filled, price })
    : $tr('strategy_range_grid_tranche', { stage, target, filled })
}

function readReadiness(reply: unknown): Readiness | null {
  const data = unwrapData(reply)
  const field = fieldsOf(data)
  // A reply that doesn't mention `ready` says nothing, which differs from a grid that is not
  // ready.
  if (field.value('ready') === undefined) return null
  // Blockers are codes and are put into words; phases stay as the service names them.
  return {
    isReady: field.flag('ready'),
    blockers: field.list('blockers').map((code) => rangeGridText('blocker', String(code))),
    phases: field.list('startup_phases').map(String),
  }
}
