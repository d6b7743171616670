import { fieldsOf, readFlag, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { readTime } from '@/platform/time'
import { isMartingale } from '@/strategy/record/strategyKind'
import { normalizeBacktestForm, type BacktestForm } from '@/strategy/settings/backtest'
import { readMartingaleSteps } from '@/strategy/settings/shownSettings'
import { readSide, type Side } from '@/strategy/trades/side'
import type { Figure } from '@/ui/FigureGrid.vue'

/** One run of a backtest. */
export interface BacktestRecord {
  id: string
  strategyId: string
  strategyName: string
  /** "done" covers every other status. */
  status: 'pending' | 'running' | 'failed' | 'done'
  /** Why it has failed; "" if the service doesn't say. */
  problem: string
  /** In the service's own form, for `formatBacktestCreatedAt`. */
  createdAt: string
  figures: BacktestFigures
  exchange: string
  /** The settings that were tested, as far as the record has them. */
  form: Partial<BacktestForm>
  tpSlMode: string
  /** How a martingale added to its positions; empty if the record doesn't say. */
  steps: Figure[]
  isMartingale: boolean
  trades: BacktestTrade[]
}

export type BacktestFigures = Record<keyof typeof FIGURES, number | null>

/** Percentages, USDT, minutes and counts. */
const FIGURES = {
  totalReturn: 'total_return',
  annualizedReturn: 'annualized_return',
  totalPnl: 'total_pnl',
  maxDrawdown: 'max_drawdown',
  winRate: 'win_rate',
  avgHoldMinutes: 'avg_hold_minutes',
  totalTrades: 'total_trades',
  addBatchCount: 'add_batch_count',
  winTrades: 'win_trades',
  loseTrades: 'lose_trades',
  totalFee: 'total_fee',
  finalEquity: 'final_equity',
  sharpeRatio: 'sharpe_ratio',
  profitFactor: 'profit_factor',
}

export interface BacktestTrade {
  id: string
  /** Counted from 1. */
  no: number
  side: Side | null
  /** In milliseconds. */
  entryTime: number | null
  exitTime: number | null
  /** "stop_loss", "take_profit", "signal" or one of the service's own words. */
  exitReason: string
  isOpen: boolean
  /** In USDT. */
  pnl: number | null
  size: number | null
  entryPrice: number | null
  leverage: number
}

/** In ms. How often a page asks about a run that isn't finished. */
export const BACKTEST_POLL_MS = 2500

export const isUnderWay = ({ status }: BacktestRecord) => status === 'pending' || status === 'running'

/** Undefined if the reply contains no run. */
export function readBacktest(reply: unknown): BacktestRecord | undefined {
  const row = unwrapData(reply)
  if (!isPlainObject(row)) return undefined
  const field = fieldsOf(row)
  const status = readStatus(field)
  return {
    id: field.id('id', 'backtest_id'),
    strategyId: field.id('strategy_id'),
    strategyName: field.text('strategy_name'),
    status,
    problem: field.line('error_msg'),
    createdAt: field.line('created_at'),
    figures: readFigures(field, status === 'done'),
    exchange: field.line('exchange'),
    ...readSettings(row, field),
    tpSlMode: field.line('tp_sl_mode'),
    trades: field.list('trades').map((trade, at) => readTrade(trade, at, field)),
  }
}

/** A martingale trades by its steps, not by the order size and exits that are also in its record. */
function readSettings(row: object, field: Fields): Pick<BacktestRecord, 'form' | 'steps' | 'isMartingale'> {
  const form = normalizeBacktestForm({ data: row })
  if (!isMartingale(field.line('engine'))) return { form, steps: [], isMartingale: false }
  const single = ['order', 'takeProfit', 'stopLoss', 'maxPositions', 'maxOrders'] as const
  for (const setting of single) delete form[setting]
  return { form, steps: readMartingaleSteps(row), isMartingale: true }
}

function readStatus(field: Fields): BacktestRecord['status'] {
  const word = field.line('status').toLowerCase()
  return word === 'pending' || word === 'running' || word === 'failed' ? word : 'done'
}

/** An unfinished run has no figures, although the service sends zeros. */
const readFigures = (field: Fields, isDone: boolean) =>
  Object.fromEntries(
    Object.entries(FIGURES).map(([figure, name]) => [figure, isDone ? field.number(name) : null]),
  ) as BacktestFigures

function readTrade(row: unknown, at: number, run: Fields): BacktestTrade {
  const field = fieldsOf(row)
  return {
    id: field.id('id') || String(at),
    no: field.number('trade_no') ?? at + 1,
    side: readSide(field.line('direction')),
    entryTime: readTime(field.value('entry_time')),
    exitTime: readTime(field.value('exit_time')),
    exitReason: field.line('exit_reason').toLowerCase(),
    isOpen: isOpenTrade(field),
    pnl: field.number('pnl'),
    size: field.number('size'),
    entryPrice: field.number('entry_price'),
    leverage: (field.number('leverage') ?? run.number('leverage')) || 1,
  }
}

/** Its flag says so, or else its status, or else how it ended. */
function isOpenTrade(field: Fields): boolean {
  const flag = readFlag(field.value('is_open'))
  if (flag !== undefined) return flag
  return (
    field.line('status').toLowerCase() === 'open' ||
    field.line('exit_reason').toLowerCase() === 'holding' ||
    !field.line('exit_time')
  )
}
