import type { Fields } from '../call.ts'
import { findLibraryStrategy } from './library.ts'

/** What the service says of a start isn't the same for all strategies of the library. */
interface StartReply {
  /** The reply names the copy that now runs, the strategy itself, or nothing. By default, it is the copy's whole record. */
  names?: 'copy' | 'original' | 'nothing'
  /** The records of the strategy don't say whether the user runs it. Only its status does. */
  hidesRun?: boolean
  /** Exits that the start leaves out are none. By default, they are those of the strategy. */
  dropsExits?: boolean
}

/** By the last digit of the strategy's id. */
const REPLIES: Record<string, StartReply> = {
  5: { names: 'copy' },
  6: { names: 'original', dropsExits: true },
  7: { names: 'nothing', hidesRun: true },
}

export const startReplyOf = (id: string): StartReply =>
  (findLibraryStrategy(id) && REPLIES[id.slice(-1)]) ?? {}

export function withoutExits<Settings extends Fields>(settings: Settings, sent: Fields): Settings {
  const isComplete = 'take_profit_pct' in sent || settings.engine === 'martingale'
  return isComplete ? settings : { ...settings, take_profit_pct: 0, stop_loss_pct: 0, tp_sl_mode: 'none' }
}
