import { strategyApi } from '@/api/strategy'
import { toast } from '@/platform/dialogs'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/card/card'
import { changeForSure } from '@/strategy/card/changeForSure'
import { fetchStrategy } from '@/strategy/card/fetchStrategy'
import { readOwnRunStatus } from '@/strategy/card/runStatus'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import { readStrategyKind, type StrategyKind } from '@/strategy/card/strategyKind'
import { strategyRowOf } from '@/strategy/settings/form'
import { differingLabels } from './differingFigures'
import type { PreparedStart, ReadyStart } from './startStrategy'
import { summarizeStart } from './startSummary'

/** Starts one of the user's own strategies with the settings that it has. Before its first run, the user sees them. */
export const prepareOwnStart = async (card: StrategyCard): Promise<PreparedStart> =>
  card.runtime.status === 'draft' ? planOwnStart(card) : { ready: ownStart(card) }

/** Shows how it trades. If the user has `seen` it already, he is told what has changed since. */
async function planOwnStart({ id, title }: StrategyCard, seen?: object): Promise<PreparedStart> {
  const [{ loadStartSettings }, { planOwnRun }] = await Promise.all([
    import('./loadStartSettings'),
    import('./startPlan'),
  ])
  const settings = await loadStartSettings(id, title)
  if (settings.run) return tellThatItRuns(id)
  const start = ownStart({ ...normalizeStrategyCard(settings.row, 'mine'), id })
  return { plan: await planOwnRun(settings, start, seen) }
}

/** With the settings that the card's record had. */
function ownStart(card: StrategyCard): ReadyStart {
  const { id, title, symbol, leverage, row: seen = {} } = card
  /** A grid that starts like the others would trade by their rules. */
  let kind: StrategyKind
  return {
    strategyId: id,
    strategyName: title,
    symbol,
    leverage,
    async lookAgain() {
      const row = strategyRowOf(await fetchStrategy(id))
      kind = readStrategyKind(row)
      if (readOwnRunStatus(row) === 'active') return tellThatItRuns(id)
      return differingLabels(row, seen).length ? planOwnStart(card, seen) : null
    },
    async send() {
      const start = kind === 'range-grid' ? strategyApi.startRangeGrid : strategyApi.start
      await changeForSure(id, 'active', () => start(id))
      return summarizeStart(id, { strategyName: title, form: card })
    },
    failure: 'index_index_pages_text24',
  }
}

/** It was started elsewhere, or a lost answer has hidden it. */
function tellThatItRuns(id: string): PreparedStart {
  tellStrategyChange({ id, status: 'active' })
  toast('strategy_start_running')
  return {}
}
