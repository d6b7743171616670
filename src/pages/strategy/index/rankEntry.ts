import type { NamedStrategy } from '@/strategy/card/StrategyAvatar.vue'
import type { Figure } from '@/ui/FigureGrid.vue'

/** A strategy's place in a ranking, at either exchange. */
export interface RankEntry extends NamedStrategy {
  id: string
  /** 0 if the service doesn't give it. */
  rank: number
  /** What it trades, and how risky it is. */
  caption: string
  /** The figure that sorts the ranking. Its note is "" as long as it isn't known. */
  result: Figure & { note: string }
  figures: readonly Figure[]
}

/** One that can stand on a podium, with the few figures that matter most. */
export interface PodiumEntry extends RankEntry {
  /** Its caption, for the room of two short lines. */
  lines: readonly [pair: string, facts: string]
  uses: number | null
}

const MEDALS = 3
export const hasMedal = ({ rank }: Pick<RankEntry, 'rank'>) => rank > 0 && rank <= MEDALS
