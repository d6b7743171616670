import { strategyApi } from '@/api/strategy'
import type { StrategyCard } from '@/strategy/card/card'
import { changeForSure } from '@/strategy/card/changeForSure'
import { fetchStrategyKind, readStrategyKind, type StrategyKind } from '@/strategy/card/strategyKind'
import type { PreparedStart, ReadyStart } from './startStrategy'
import { summarizeStart } from './startSummary'

/** Starts one of the user's own strategies with the settings that it has. Before its first run, the user sees them. */
export async function prepareOwnStart(card: StrategyCard): Promise<PreparedStart> {
  // A grid that starts like the others would trade by their rules. So unless the kind is known, nothing starts.
  if (card.runtime.status !== 'draft')
    return { ready: ownStart(card, card.kind ?? (await fetchStrategyKind(card.id))) }

  const [{ loadStartSettings }, { planFirstRun }] = await Promise.all([
    import('./loadStartSettings'),
    import('./startPlan'),
  ])
  const settings = await loadStartSettings(card.id, card.title)
  const { running, row } = settings
  return running ? { running } : { plan: await planFirstRun(settings, ownStart(card, readStrategyKind(row))) }
}

function ownStart(card: StrategyCard, kind: StrategyKind): ReadyStart {
  const { id, title, symbol, leverage } = card
  const start = kind === 'range-grid' ? strategyApi.startRangeGrid : strategyApi.start
  return {
    strategyId: id,
    strategyName: title,
    symbol,
    leverage,
    async send() {
      await changeForSure(id, 'active', () => start(id))
      return summarizeStart(id, { strategyName: title, form: card })
    },
    failure: 'index_index_pages_text24',
  }
}
