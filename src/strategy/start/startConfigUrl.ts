import { pageUrl } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'
import { isRangeGrid } from '@/strategy/record/rangeGrid'
import { isMartingale } from '@/strategy/record/strategyKind'

interface StrategyToConfigure {
  strategyId: string
  strategyName?: string
  engine?: string
  martingaleConfig?: unknown
}

/** The page where a start is set up by hand. Each kind of strategy has its own. Empty without an id. */
export function buildManualStartConfigUrl(strategy: StrategyToConfigure): PageUrl | '' {
  const id = strategy.strategyId.trim()
  if (!id) return ''
  const query = { id, name: strategy.strategyName?.trim() }
  if (!isMartingale(strategy.engine)) return pageUrl('/pages/strategy/start-strategy', query)
  return isRangeGrid(strategy.martingaleConfig)
    ? pageUrl('/pages/strategy/range-grid-edit', { strategyId: id, mode: 'start' })
    : pageUrl('/pages/strategy/martingale-edit', { ...query, mode: 'start' })
}
