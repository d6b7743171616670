/*
 * Turns two replies of the service into what the page shows: the state of the current cycle and a
 * short list of past ones. Each fetching function unwraps its reply and reads the fields by name,
 * then hands the rows of its list to a small reader. Directions, words and money go through shared
 * helpers, so that both results are worded alike. Nothing is kept between calls.
 */
import { fieldsOf } from '@/api/fields'
import { hasValue, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { formatTime } from '@/platform/time'
import { exitText, formatDetailPrice } from '@/strategy/trades/orderTexts'
import { readSide, sideText } from '@/strategy/trades/side'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatNumber, formatSignedMoneyText, signTone, withUnit } from '@/ui/format'

type Tone = 'up' | 'warn' | undefined

/** The state of a martingale's current cycle. */
interface MartingaleState {
  /**
   * Already a text to show: the app's own wording, or the service's word where there is none.
   */
  status: string
  tone: Tone
  /** Orders with an unknown result, because the exchange no longer accepts the authorisation. */
  lostOrders: number | null
  /** Empty before the first cycle. */
  figures: Figure[]
  /**
   * One entry for each level in the reply, in the order it came.
   */
  grid: { index: string; price: string; status: string; tone: Tone }[]
}

/**
 * Serves the cycle's status and the levels of the grid alike. The keys are lower case, so a word
 * must be lowered before the lookup; one that isn't listed gets no tone.
 */
const STATUS_TONES: Record<string, Tone> = {
  active: 'up',
  opening: 'warn',
  exiting: 'warn',
  reconciling: 'warn',
  filled: 'up',
  pending: 'warn',
}

/** A word for which the app has no text shows as it is. */
function wordText(family: string, word: string): string {
  // `$tr` gives back the key itself when it has no text, which is how an unknown word is noticed:
  // `PAUSED` finds nothing under `strategy_martingale_status_paused` and stays `PAUSED`. An empty
  // word without a text becomes `--`.
  const key = `strategy_martingale_${family}_${word.toLowerCase()}`
  const text = $tr(key)
  return text === key ? word || '--' : text
}

/**
 * Null stays unknown and reads `--`, while a real zero reads `0.00 USDT`.
 */
const usdt = (amount: number | null) => withUnit(formatSignedMoneyText(amount), ' USDT')

/**
 * A word that isn't a known side is shown as it came, without a tone, so it can't pass for a
 * short.
 */
function directionFigure(word: string): Pick<Figure, 'value' | 'tone'> {
  const side = readSide(word)
  if (!side) return { value: word || '--' }
  return { value: sideText(side), tone: side === 'long' ? 'up' : 'down' }
}

export async function fetchMartingaleState(id: string): Promise<MartingaleState> {
  const data = unwrapData(await strategyApi.getMartingaleRuntime(id))
  const field = fieldsOf(data)
  const price = (name: string) => formatDetailPrice(field.number(name))
  const amount = (name: string) => withUnit(formatNumber(field.number(name)), ' USDT')
  const status = field.line('status')
  // This one reason decides whether orders are counted as lost. Null then means that the question
  // doesn't arise, and 0 that the authorisation is refused but no order is pending.
  const isRefused = field.line('add_blocked_reason') === 'auth_invalid'
  const figures: Figure[] = [
    { label: 'strategy_martingale_direction', ...directionFigure(field.line('direction')) },
    { label: 'strategy_martingale_avg_price', value: price('weighted_avg_price') },
    { label: 'strategy_martingale_total_size', value: field.line('total_size') || '--' },
    { label: 'strategy_martingale_next_add_price', value: price('next_add_price') },
    {
      label: 'strategy_martingale_tp_price',
      value: price('take_profit_price'),
      note: 'strategy_martingale_tp_note',
    },
    {
      label: 'strategy_martingale_sl_price',
      value: price('stop_loss_price'),
      note: 'strategy_martingale_sl_note',
    },
    { label: 'strategy_martingale_sl_budget', value: amount('stop_loss_budget_usdt') },
    { label: 'strategy_martingale_equity_snapshot', value: amount('equity_snapshot') },
  ]
  // The figures are built from any reply, but passed on only if at least one of its values is
  // there. Otherwise a martingale before its first cycle would show a grid full of `--`.
  return {
    status: wordText('status', status),
    tone: STATUS_TONES[status.toLowerCase()],
    lostOrders: isRefused ? field.list('pending_orders').filter(isPending).length : null,
    figures: isPlainObject(data) && Object.values(data).some(hasValue) ? figures : [],
    grid: field.list('grid_status').map(readLevel),
  }
}

/**
 * Case is ignored, so `pending` and `PENDING` both count; any other status, or none, doesn't.
 */
const isPending = (order: unknown) => fieldsOf(order).line('order_status').toUpperCase() === 'PENDING'

function readLevel(row: unknown): MartingaleState['grid'][number] {
  const field = fieldsOf(row)
  const status = field.line('status')
  return {
    index: field.line('batch_index'),
    price: formatDetailPrice(field.number('price')),
    status: wordText('grid', status),
    tone: STATUS_TONES[status.toLowerCase()],
  }
}

/** The past cycles of a martingale. */
interface MartingaleCycles {
  /** Empty until the first cycle has ended. */
  figures: Figure[]
  /**
   * `about` joins direction, batches and exit, as in `Long · 2 batches · Position synced`.
   */
  latest: { id: string; time: string; about: string; pnl: string; tone: Figure['tone'] }[]
}

const CYCLES_SHOWN = 5

export async function fetchMartingaleCycles(id: string): Promise<MartingaleCycles> {
  // Only the first page is asked for. The figures come from the reply's summary and aren't added
  // up from these few rows.
  const reply = await strategyApi.getMartingaleCycles(id, { page: 1, page_size: CYCLES_SHOWN })
  const field = fieldsOf(unwrapData(reply))
  const summary = fieldsOf(field.record('summary'))
  // A missing total ends here just like 0, and the items are then not looked at.
  if (!summary.number('total_cycles')) return { figures: [], latest: [] }
  const pnl = summary.number('total_realized_pnl_est')
  return {
    figures: [
      { label: 'strategy_martingale_cycle_count', value: summary.line('total_cycles') },
      { label: 'strategy_martingale_cycle_win', value: summary.line('win_cycles') || '--' },
      { label: 'strategy_martingale_cycle_pnl', value: usdt(pnl), tone: signTone(pnl) },
      { label: 'strategy_martingale_cycle_avg_batches', value: summary.line('avg_batches') || '--' },
    ],
    latest: field.list('items').map(readCycle),
  }
}

/**
 * `at` is the row's place in the list and stands in for a missing id: the third row gets `2`, so
 * rows without ids still differ from each other.
 */
function readCycle(row: unknown, at: number): MartingaleCycles['latest'][number] {
  const field = fieldsOf(row)
  // The end of an open cycle is 0.
  const time = field.number('closed_at_ms') || field.number('started_at_ms')
  // Stays null if the service doesn't give it, so that an unknown result isn't shown as a cycle
  // that broke even.
  const pnl = field.number('pnl_est')
  return {
    id: field.id('cycle_id') || String(at),
    time: time ? formatTime(time, '{y}-{m}-{d} {h}:{i}', 'shanghai') : '--',
    about: [
      directionFigure(field.line('direction')).value,
      $tr('strategy_martingale_cycle_batches', { count: field.line('batch_count') || '--' }),
      exitText(field.line('exit_reason')) || '--',
    ].join(' · '),
    pnl: usdt(pnl),
    tone: signTone(pnl),
  }
}
