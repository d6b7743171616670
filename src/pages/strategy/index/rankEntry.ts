import type { NamedStrategy } from '@/strategy/card/StrategyAvatar.vue'
import type { Figure } from '@/ui/FigureGrid.vue'

/** A strategy's place in a ranking, as it is shown at either exchange. */
export interface RankEntry extends NamedStrategy {
  id: string
  /** 0 when the service doesn't give it. */
  rank: number
  /** What it trades. */
  caption: string
  /** What the ranking goes by. */
  result: Figure
  /** Its risk and what it has brought come first: the first two always show. */
  figures: readonly Figure[]
  uses: number | null
}
