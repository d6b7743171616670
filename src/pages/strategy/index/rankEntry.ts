import type { NamedStrategy } from '@/strategy/card/StrategyAvatar.vue'
import type { CardChip } from '@/strategy/card/cardChips'
import type { Figure } from '@/ui/FigureGrid.vue'

/** A strategy's place in a ranking, at either exchange. */
export interface RankEntry extends NamedStrategy {
  id: string
  /** 0 if the service doesn't give it. */
  rank: number
  /** What it trades, and how risky it is. */
  caption: string
  /** The same on the podium, which has room for two short lines. */
  lines: readonly [pair: string, facts: string]
  /** The figure that sorts the ranking. Its note is "" as long as it isn't known. */
  result: Figure & { note: string }
  /** The few that matter most besides. */
  figures: readonly Figure[]
  uses: number | null
  /** More words about it, of which one shows for the champion. */
  labels?: readonly CardChip[]
}

const MEDALS = 3
export const isOnPodium = ({ rank }: Pick<RankEntry, 'rank'>) => rank > 0 && rank <= MEDALS
