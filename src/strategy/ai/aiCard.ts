import { fieldsOf } from '@/api/fields'
import { $tr } from '@/locale'
import {
  getAiCacheRunStatus,
  normalizeAiSource,
  readAiRecommendedCache,
  savedStrategyId,
  type AiRecommendedStrategy,
} from './aiCache'
import { normalizeAiDraft } from './aiDraft'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/card/card'

/** The strategies that the AI has made up for the user, as cards that carry their draft. */
export function buildAiDraftCards(): StrategyCard[] {
  const strategies = readAiRecommendedCache()?.strategies ?? []
  return strategies
    .filter((it) => normalizeAiSource(it.source) === 'ai_generated' && !savedStrategyId(it))
    .map(draftCardOf)
}

/** One recommendation as a card. What has become of it since then counts. */
export function recommendedCard(strategy: AiRecommendedStrategy): StrategyCard {
  const known = readAiRecommendedCache()?.strategies ?? []
  const current = known.find(({ aiCacheKey }) => aiCacheKey === strategy.aiCacheKey) ?? strategy
  const id = savedStrategyId(current)
  if (!id) return draftCardOf(current)
  const row = { ...current, id, user_run_status: getAiCacheRunStatus(current), ...figuresOf(current) }
  return normalizeStrategyCard(row, 'recommend')
}

function figuresOf(strategy: AiRecommendedStrategy) {
  const field = fieldsOf(strategy)
  return {
    monthly_return: field.value('estimated_monthly_return'),
    annualized_return: field.value('estimated_annual_return'),
    win_rate: field.value('estimated_win_rate'),
    profit_loss_ratio: field.value('estimated_profit_loss_ratio'),
    max_drawdown: field.value('estimated_max_drawdown'),
    ai_recommended: true,
    ai_recommend_source: normalizeAiSource(field.value('source')),
    ai_recommend_reason: field.line('reason'),
  }
}

function draftCardOf(strategy: AiRecommendedStrategy): StrategyCard {
  const field = fieldsOf(strategy)
  const aiCacheKey = field.id('ai_cache_key')
  const usedStrategyId = field.id('used_strategy_id')
  const runStatus = getAiCacheRunStatus(strategy)
  const draft = normalizeAiDraft(strategy, {
    name: $tr(field.line('name') || 'index_index_pages_text20'),
    description: field.line('description', 'reason'),
    source: 'ai_generated',
    aiCacheKey,
    usedStrategyId,
    runStatus,
  })
  const row = {
    ...draft,
    id: usedStrategyId || aiCacheKey,
    status: runStatus,
    user_run_status: runStatus,
    ...figuresOf(strategy),
  }
  return { ...normalizeStrategyCard(row, 'recommend'), _syntheticDraft: draft }
}
