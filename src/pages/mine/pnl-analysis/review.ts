/*
 * Fetches the AI's review of the day, or has it written, and turns either reply into a
 * DailyReview. Both requests go through readReview, which decides whether a review exists and
 * whether one can still be asked for; readAnalysis then picks out the text and the day's figures.
 * A reply without data gives null when fetching but an error when writing.
 */
import { exchangeApi } from '@/api/exchange'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'

/** The AI's view of the user's day. It writes one a day, in the evening. */
export interface DailyReview {
  /** It can be written now. */
  isOpen: boolean
  /**
   * True as well when the service only says so, in which case analysis can still be null.
   */
  isWritten: boolean
  hint: string
  analysis: ReviewAnalysis | null
}

/**
 * The figures are null where the reply has no number, which is different from 0.
 */
interface ReviewAnalysis {
  content: string
  /** As the service writes it. */
  time: string
  worthBefore: number | null
  worth: number | null
  running: number | null
  traded: number | null
  opened: number | null
  closed: number | null
  won: number | null
  lost: number | null
  strategies: ReviewedStrategy[]
}

interface ReviewedStrategy {
  id: string
  name: string
  symbol: string
  orders: number | null
  pnl: number | null
}

/**
 * At most this many strategies are kept, in the order in which the service lists them.
 */
const TOP = 3

/** Null if the service doesn't say. */
export const fetchReview = async () => readReview(await exchangeApi.getWeexDailyAiAnalysis())

/** Rejects if the reply contains no review: it isn't known then whether one was written. */
export async function writeReview(): Promise<DailyReview> {
  const review = readReview(await exchangeApi.generateWeexDailyAiAnalysis())
  // A reply that merely flags the review as written isn't enough here, because the caller needs
  // its content to show.
  if (!review?.analysis) throw new Error('the reply has no review')
  return review
}

export function readReview(reply: unknown): DailyReview | null {
  const data = unwrapData(reply)
  if (!isPlainObject(data) || Object.keys(data).length === 0) return null
  const field = fieldsOf(data)
  const analysis = field.record('analysis')
  // Either sign is enough: the flag, or an analysis with at least one field. An empty analysis
  // object counts as none. A written review also closes isOpen, even if can_analyze is still true.
  const isWritten = field.flag('already_generated') || Object.keys(analysis).length > 0
  return {
    isOpen: field.flag('can_analyze') && !isWritten,
    isWritten,
    hint: field.line('hint'),
    analysis: Object.keys(analysis).length > 0 ? readAnalysis(analysis) : null,
  }
}

function readAnalysis(analysis: Record<string, unknown>): ReviewAnalysis {
  const field = fieldsOf(analysis)
  // The day's figures are nested in a snapshot, while the text and its time stand beside it.
  const day = fieldsOf(field.record('snapshot'))
  return {
    content: field.text('content'),
    time: field.line('generated_at'),
    worthBefore: day.number('account_balance_start_estimate'),
    worth: day.number('account_balance_now'),
    running: day.number('running_strategy_count'),
    traded: day.number('today_traded_strategy_count'),
    opened: day.number('open_order_count_today'),
    closed: day.number('close_order_count_today'),
    won: day.number('winning_close_count_today'),
    lost: day.number('losing_close_count_today'),
    strategies: day
      .list('top_strategies')
      .slice(0, TOP)
      .map((row) => {
        const strategy = fieldsOf(row)
        return {
          id: strategy.id('strategy_id', 'symbol', 'strategy_name'),
          name: strategy.line('strategy_name', 'symbol') || '--',
          symbol: strategy.line('symbol'),
          orders: strategy.number('order_count'),
          pnl: strategy.number('realized_pnl'),
        }
      }),
  }
}
