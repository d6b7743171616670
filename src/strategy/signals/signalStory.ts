/*
 * Turns a normalized signal into the content of a detail view: a title, a few figures and a series
 * of steps. One builder tells the backtest's side, the other the user's own run, and both share
 * the direction figure, the "--" fallback and the execution hint. The story's title and the
 * figures' labels are message keys, while the steps hold texts that are already translated. The
 * hint depends on the service's clock, so a story is right for the moment at which it was built.
 */
import { $tr, type TextValues } from '@/locale'
import { withClock } from '@/platform/days'
import { sideText } from '@/strategy/trades/side'
import type { Figure } from '@/ui/FigureGrid.vue'
import type { SignalRecord } from './signals'
import { formatSignalExecutionHint } from './signalTexts'

interface SignalStep {
  title: string
  time?: string
  lines: string[]
  tone?: 'up' | 'down' | 'quiet'
}

interface SignalStory {
  title: string
  figures: Figure[]
  steps: SignalStep[]
}

/**
 * Normalized fields are "" when nothing is known, hence || and not ??, which would let the empty
 * text through.
 */
const orUnknown = (text: string) => text || '--'

/**
 * A signal without a side gets no tone, so an unknown direction isn't coloured as long or short.
 */
const sideFigure = ({ side }: SignalRecord) => ({
  value: sideText(side),
  tone: side ? ({ long: 'up', short: 'down' } as const)[side] : undefined,
})

const backtestText = (name: string, values?: TextValues) =>
  $tr(`strategy.backtestSignalDetail.${name}`, values)
const liveText = (name: string, values?: TextValues) => $tr(`signalRecords.${name}`, values)

/** What the backtest did with a signal. */
export function backtestStory(signal: SignalRecord): SignalStory {
  // Both times are hours and minutes without a date: start comes from the signal's bar, end from
  // the order that follows.
  const { side, time, signalBarTime: start, displayTime: end, backtest } = signal
  // The sentence needs both ends of the range, such as 08:00 and 08:15. If either is "", the
  // pending text takes its place. An unknown side leaves just the direction word empty.
  const confirmed =
    start && end
      ? backtestText('signalConfirm', { start, end, direction: side ? backtestText(side) : '' })
      : backtestText('contentPending')
  return {
    title: 'strategy.backtestSignalDetail.title',
    figures: [
      { label: 'strategy.backtestSignalDetail.direction', ...sideFigure(signal) },
      { label: 'strategy.backtestSignalDetail.signalTime', value: withClock(time) },
      { label: 'strategy.backtestSignalDetail.backtestResult', value: orUnknown(backtest.label) },
      { label: 'strategy.backtestSignalDetail.timeframe', value: orUnknown(signal.timeframe) },
    ],
    steps: [
      {
        title: backtestText('stepSignalConfirm'),
        time,
        lines: [confirmed, formatSignalExecutionHint(signal)],
      },
      { title: backtestText('stepBacktestHolding'), lines: [orUnknown(backtest.label)], tone: 'quiet' },
      {
        title: backtestText('stepBacktestResult'),
        lines: [orUnknown(backtest.briefReason), orUnknown(backtest.fullReason)],
      },
      { title: backtestText('stepNote'), lines: [backtestText('stepNoteContent')] },
    ],
  }
}

/**
 * The keys are in capitals because normalizeSignalRecord converts the status. A status that isn't
 * listed, such as PENDING, gives undefined and so no tone.
 */
const LIVE_TONES: Record<string, 'up' | 'down'> = {
  FAILED: 'down',
  OPENED: 'up',
  HOLDING_POSITION: 'up',
  STRATEGY_INACTIVE: 'up',
  NOT_OPENED: 'up',
}

/** What the user's own run did with a signal, compared with the backtest. */
export function liveStory(signal: SignalRecord): SignalStory {
  const { side, time, signalBarTime: start, displayTime: end, backtest, myExecution, comparison } = signal
  // The wording differs from the backtest's: the side has message keys of its own, and the range
  // is put together here instead of in the message.
  const sideWord = side ? liveText(side === 'long' ? 'sideLong' : 'sideShort') : ''
  // Without both times the line stays empty here; there is no pending text as in backtestStory.
  const confirmed = start && end ? liveText('confirmLine', { range: `${start}-${end}`, side: sideWord }) : ''
  return {
    title: 'signalRecords.detailTitle',
    figures: [
      { label: 'signalRecords.direction', ...sideFigure(signal) },
      { label: 'signalRecords.signalTime', value: withClock(time) },
      { label: 'signalRecords.backtest', value: orUnknown(backtest.label) },
      { label: 'signalRecords.live', value: orUnknown(myExecution.label) },
    ],
    steps: [
      { title: liveText('stepSignal'), time, lines: [confirmed, formatSignalExecutionHint(signal)] },
      { title: liveText('stepBacktest'), lines: [orUnknown(backtest.briefReason)], tone: 'quiet' },
      {
        title: liveText('stepLive'),
        lines: [
          `${myExecution.clock} ${myExecution.label}`.trim(),
          myExecution.fullReason || liveText('noData'),
        ],
        tone: LIVE_TONES[myExecution.status],
      },
      { title: liveText('stepConclusion'), lines: [orUnknown(comparison.fullReason)] },
    ],
  }
}
