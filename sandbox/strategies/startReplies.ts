import type { Fields } from '../call.ts'
import { findLibraryStrategy } from './library.ts'
import { DEFAULT_SETTINGS, type Settings } from './settings.ts'

/** What the service says of a start isn't the same for all strategies of the library. */
interface StartReply {
  /** The reply names the copy that now runs, the strategy itself, or nothing. By default, it is the copy's whole record. */
  names?: 'copy' | 'original' | 'nothing'
  /** The records of the strategy don't say whether the user runs it. Only its status does. */
  hidesRun?: boolean
  /** Exits that the start leaves out are none. By default, they are those of the strategy. */
  dropsExits?: boolean
  /** Neither its record nor that of its copies names a setting that is as by default. */
  isTerse?: boolean
}

/** By the last digit of the strategy's id. */
const REPLIES: Record<string, StartReply> = {
  5: { names: 'copy' },
  6: { names: 'original', dropsExits: true, isTerse: true },
  7: { names: 'nothing', hidesRun: true, isTerse: true },
}

export const startReplyOf = (id: string): StartReply =>
  (findLibraryStrategy(id) && REPLIES[id.slice(-1)]) ?? {}

/** Without the other limits, a strategy can't be rebuilt in a few taps. */
const LEFT_OUT = [
  'position_mode',
  'trade_mode',
  'max_positions',
  'auto_cancel_orders',
  'auto_close_reverse',
  'reverse_position',
  'exit_execution_mode',
  'run_days',
  'run_time_start',
  'run_time_end',
] as const

/** The settings as the record of a strategy has them, or that of a copy of it. */
export function recordedSettings(settings: Settings, libraryId: string | null): Partial<Settings> {
  if (!startReplyOf(libraryId ?? '').isTerse) return settings
  const left: readonly string[] = LEFT_OUT.filter((name) => settings[name] === DEFAULT_SETTINGS[name])
  return Object.fromEntries(Object.entries(settings).filter(([name]) => !left.includes(name)))
}

export function withoutExits<Given extends Fields>(settings: Given, sent: Fields): Given {
  const isComplete = 'take_profit_pct' in sent || settings.engine === 'martingale'
  return isComplete ? settings : { ...settings, take_profit_pct: 0, stop_loss_pct: 0, tp_sl_mode: 'none' }
}
