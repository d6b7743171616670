import { ref } from 'vue'
import { requireLogin } from '@/account/gates'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, readList } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { sharedAnswer } from '@/session/sharedAnswer'
import { strategyDeeds } from '@/session/strategyDeeds'
import { openStrategyDetail } from '@/strategy/card/detailPage'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/record/card'
import { useLoaded, type Loaded } from '@/ui/useLoaded'

export const RANK_TABS = ['return_3d', 'return_7d', 'active_today', 'low_drawdown', 'beginner'] as const
export type RankTab = (typeof RANK_TABS)[number]

/** A strategy with its place in a ranking; 0 if the service doesn't give it. */
export type RankingItem = StrategyCard & { rank: number }

const SIZE = 6

export function readRankingItem(row: unknown): RankingItem {
  const field = fieldsOf(row)
  const card = normalizeStrategyCard(row, 'shared')
  return {
    ...card,
    // A row may have an id of its own, and count other trades too.
    id: field.id('strategy_id'),
    trades: field.number('total_trades'),
    uses: card.uses ?? field.number('follower_count'),
    rank: field.number('rank') ?? 0,
  }
}

async function fetchRanking(tab: RankTab): Promise<RankingItem[]> {
  const rows = readList(await strategyApi.getRankings({ tab, size: SIZE }))
  return rows.filter(isPlainObject).map(readRankingItem)
}

/** They also say which strategies the user runs. */
const answers = RANK_TABS.map((tab) =>
  sharedAnswer(() => fetchRanking(tab), { fresh: 60_000, outdatedBy: strategyDeeds }),
)

/** The one that the pane opens with. */
export const fetchFirstRanking = () => answers[0]!.get()

/** The plaza's rankings. The others load when the user first looks at them. */
export function useRankings() {
  const tab = ref<RankTab>('return_3d')
  const rankings = Object.fromEntries(
    RANK_TABS.map((name, at) => [name, useLoaded(answers[at]!.get, { when: () => tab.value === name })]),
  ) as Record<RankTab, Loaded<RankingItem[]>>
  return { tab, rankings }
}

/** Visitors can see the strategy. They are asked to sign in only for what comes next. */
export async function openRankStrategy({ id, userRunStatus }: RankingItem): Promise<void> {
  if (!id) return
  await openStrategyDetail(id, { userRunStatus })
  requireLogin()
}
