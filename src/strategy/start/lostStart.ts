import { findLater } from '@/api/findLater'
import { $tr } from '@/locale'
import { toast } from '@/platform/dialogs'
import { whileBusy } from '@/strategy/record/busyCards'
import type { StrategyCard } from '@/strategy/record/card'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { START } from './startForSure'
import type { ReadyStart } from './startStrategy'

/**
 * Nobody knows what has come of a start. As soon as anybody does, the user is told, and all screens ask again. Until then,
 * its card is busy, but what it holds can be closed.
 */
export const followLost = (card: StrategyCard, { strategyId: id, strategyName: title, find }: ReadyStart) =>
  whileBusy(
    card,
    async () => {
      const run = await findLater(find).catch(() => undefined)
      if (run) toast($tr('strategy_start_late', { title }))
      else if (run === null) toast($tr('lost_answer_undone', { what: $tr(START.what) }))
      tellStrategyChange(run ? { id: id || run.strategy_id, status: 'active' } : { id })
    },
    'start',
    { since: 0 },
  )
