/*
 * Turns the recorded trades of the user's instances into audit entries for strategy signals. A
 * trade gives an opening entry, sometimes a skipped one, and a closing entry if a signal ended it.
 * Entries stay grouped by instance and trade; nothing here sorts them by time across instances.
 */
import type { Call } from '../call.ts'
import { instancesOf, planOfInstance, tradesOfInstance } from './instances.ts'

/**
 * Counts trades per instance, not entries: a trade gives at most three, so an instance gives at
 * most 180.
 */
const SHOWN = 60

/** What became of the latest signals of the user's instances, as the runner has noted it. */
export const signalEntries = (call: Call) =>
  instancesOf(call).flatMap((instance) => {
    const { timeframe: candle } = planOfInstance(instance)
    return tradesOfInstance(instance)
      .slice(-SHOWN)
      .flatMap((trade) => {
        // Times and candle are in seconds, the fields in milliseconds. With a candle of 900, time
        // 1000000 gives bar 1111, so bar_ms is 999900000.
        const entry = (time: number, intent: 'OPEN' | 'CLOSE', state: string) => ({
          audit_id: `${instance.id}-${trade.no}-${intent}`,
          occurred_at_ms: time * 1000 + 1200,
          action: 'strategy.signal',
          target_type: 'instance',
          target_id: instance.id,
          actor: '',
          actor_kind: 'runner',
          result: 'ok',
          reason: state,
          detail: {
            direction: trade.side.toUpperCase(),
            intent,
            state,
            bar_ms: Math.floor(time / candle) * candle * 1000,
          },
        })
        const opened = entry(trade.entryTime, 'OPEN', 'OPENED')
        // Now and then, a signal comes while there is already a position.
        const next = trade.entryTime + candle
        const skipped = entry(next, 'OPEN', 'SKIPPED_POSITION_OPEN')
        // The skipped entry has the same trade number and intent as the opening one, so its suffix
        // keeps audit_id unique.
        return [
          opened,
          ...(trade.no % 4 === 0 && next < (trade.leftAt ?? trade.exitTime)
            ? [{ ...skipped, audit_id: `${skipped.audit_id}-again` }]
            : []),
          ...(trade.open || (trade.leftAt && trade.endedBy !== 'signal')
            ? []
            : [entry(trade.exitTime, 'CLOSE', 'EXIT_CLOSED')]),
        ]
      })
  })
