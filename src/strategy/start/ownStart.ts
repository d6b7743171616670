import { strategyApi } from '@/api/strategy'
import { toast } from '@/platform/dialogs'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/card/card'
import { changeForSure } from '@/strategy/card/changeForSure'
import { fetchStrategy } from '@/strategy/card/fetchStrategy'
import { readOwnRunStatus } from '@/strategy/card/runStatus'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import { readStrategyKind, type StrategyKind } from '@/strategy/card/strategyKind'
import { keepUnseen, unseenChanges } from '@/strategy/editing/unseenChanges'
import { findFilterNews, showFilters } from '@/strategy/entryFilters/seenFilters'
import { strategyRowOf } from '@/strategy/settings/form'
import { differingLabels } from './differingFigures'
import type { PreparedStart, ReadyStart } from './startStrategy'
import { summarizeStart } from './startSummary'

/**
 * Starts one of the user's own strategies with the settings that it has. The user sees them before its first run, and
 * once they have changed elsewhere.
 */
export async function prepareOwnStart(card: StrategyCard): Promise<PreparedStart> {
  const news = unseenChanges(card.id)
  return card.runtime.status === 'draft' || news.length ? planOwnStart(card, news) : { ready: ownStart(card) }
}

/** Shows how it trades. `news` names what has changed since the user saw it. */
async function planOwnStart({ id, title }: StrategyCard, news: string[]): Promise<PreparedStart> {
  const [{ loadStartSettings }, { planOwnRun }] = await Promise.all([
    import('./loadStartSettings'),
    import('./startPlan'),
  ])
  const [settings, filters] = await Promise.all([
    loadStartSettings(id, title),
    showFilters(id, news).catch(() => ''),
  ])
  if (settings.run) return tellThatItRuns(id)
  const start = ownStart({ ...normalizeStrategyCard(settings.row, 'mine'), id })
  return { plan: { ...(await planOwnRun(settings, start, news)), filters } }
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
      const news = [...differingLabels(row, seen), ...(await findFilterNews(id))]
      return news.length ? planOwnStart(card, news) : null
    },
    async send() {
      const start = kind === 'range-grid' ? strategyApi.startRangeGrid : strategyApi.start
      await changeForSure(id, 'active', () => start(id))
      keepUnseen(id, [])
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
