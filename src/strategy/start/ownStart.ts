import { strategyApi } from '@/api/strategy'
import { toast } from '@/platform/dialogs'
import { findStrategyNews, noteAgreed } from '@/strategy/editing/strategyNews'
import { fetchFilterSet, filtersText, noteAgreedFilters } from '@/strategy/entryFilters/seenFilters'
import { fetchOwnStanding } from '@/strategy/own/ownStanding'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/record/card'
import { changeForSure, findStatus } from '@/strategy/record/changeForSure'
import { runStatusOf } from '@/strategy/record/fetchRunStatus'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { readStrategyKind, type StrategyKind } from '@/strategy/record/strategyKind'
import { strategyRowOf } from '@/strategy/settings/form'
import type { PreparedStart, ReadyStart } from './startStrategy'
import { summarizeStart } from './startSummary'

/**
 * Starts one of the user's own strategies with the settings that it has. The user sees them before its first run, and
 * once they have changed elsewhere.
 */
export const prepareOwnStart = async (card: StrategyCard): Promise<PreparedStart> =>
  card.runtime.status === 'draft' ? planOwnStart(card, []) : { ready: ownStart(card) }

/** Shows how it trades. `news` names what has changed since the user saw it. */
export async function planOwnStart(
  { id, title }: Pick<StrategyCard, 'id' | 'title'>,
  news: string[],
): Promise<PreparedStart> {
  const [{ loadStartSettings }, { planOwnRun }] = await Promise.all([
    import('./loadStartSettings'),
    import('./startPlan'),
  ])
  const [settings, filters] = await Promise.all([
    loadStartSettings(id, title),
    fetchFilterSet(id).catch(() => null),
  ])
  if (settings.run) return tellThatItRuns(id)
  const start = ownStart({ ...normalizeStrategyCard(settings.row, 'mine'), id })
  const [plan, text] = await Promise.all([
    planOwnRun(settings, start, news),
    filters ? filtersText(id, filters, news) : '',
  ])
  /** From now on, a start asks only about what has changed after this. */
  function agree() {
    noteAgreed(id, settings.row)
    if (filters) noteAgreedFilters(id, filters)
  }
  return { plan: { ...plan, filters: text, agree } }
}

/** With the settings that the user knows, and that its card shows. */
function ownStart(card: StrategyCard): ReadyStart {
  const { id, title, symbol, leverage, row } = card
  /** A grid that starts like the others would trade by their rules. */
  let kind: StrategyKind
  const summarize = () => summarizeStart(id, { strategyName: title, form: card })
  return {
    strategyId: id,
    strategyName: title,
    symbol,
    leverage,
    holdsPosition: () =>
      fetchOwnStanding(id).then(
        ({ positions }) => positions?.length !== 0,
        () => true,
      ),
    async lookAgain(isWanted) {
      const now = strategyRowOf(await fetchStrategy(id))
      kind = readStrategyKind(now)
      const status = await runStatusOf(id, now)
      if (!isWanted()) return {}
      if (status === 'active') return tellThatItRuns(id)
      const news = await findStrategyNews(id, now, row)
      return news.length ? planOwnStart(card, news) : null
    },
    async send() {
      const start = kind === 'range-grid' ? strategyApi.startRangeGrid : strategyApi.start
      await changeForSure(id, 'active', () => start(id))
      return summarize()
    },
    find: async () => (await findStatus(id, 'active')) && summarize(),
    failure: 'index_index_pages_text24',
  }
}

/** It was started elsewhere, or a lost answer has hidden it. */
function tellThatItRuns(id: string): PreparedStart {
  tellStrategyChange({ id, status: 'active' })
  toast('strategy_start_running')
  return {}
}
