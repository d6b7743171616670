import { fieldsOf } from '@/api/fields'
import { $tr } from '@/locale'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/record/card'
import { madeOf } from '@/strategy/record/madeStrategies'
import { readRiskLevel, type RiskLevel } from '@/strategy/record/risk'
import { readOwnRunStatus } from '@/strategy/record/runStatus'
import {
  buildAiCacheKey,
  normalizeAiSource,
  readAiRecommendedCache,
  savedStrategyId,
  type AiRecommendedStrategy,
} from './aiCache'
import { normalizeAiDraft } from './aiDraft'

/** The strategies that the AI has made up for the user, as cards with their drafts. */
export function buildAiDraftCards(): StrategyCard[] {
  const strategies = readAiRecommendedCache()?.strategies ?? []
  return strategies.filter((it) => isAiGenerated(it) && !savedStrategyId(it)).map(draftCardOf)
}

const isAiGenerated = ({ source }: AiRecommendedStrategy) => normalizeAiSource(source) === 'ai_generated'

/** One recommendation as a card, with what has become of it. */
export function recommendedCard(strategy: AiRecommendedStrategy): StrategyCard {
  const id = savedStrategyId(strategy)
  // One that claims to be from the library but names no strategy isn't a draft either: it has no rules to trade by.
  if (!id && isAiGenerated(strategy)) return draftCardOf(strategy)
  const status = madeOf(buildAiCacheKey(strategy))?.status ?? readOwnRunStatus(strategy, '')
  return cardOf({ ...strategy, id, user_run_status: status, ...figuresOf(strategy) }, readRiskLevel(strategy))
}

/** The AI's expectations aren't results, and an expected drawdown doesn't measure its risk. */
const cardOf = (row: object, riskLevel: RiskLevel): StrategyCard => ({
  ...normalizeStrategyCard(row, 'recommend'),
  riskLevel,
  isEstimate: true,
})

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
  const aiCacheKey = buildAiCacheKey(strategy)
  const made = madeOf(aiCacheKey)
  const draft = normalizeAiDraft(strategy, {
    name: $tr(field.line('name') || 'index_index_pages_text20'),
    description: field.line('description', 'reason'),
    source: 'ai_generated',
    aiCacheKey,
    usedStrategyId: made?.id,
    runStatus: made?.status,
  })
  const row = {
    ...draft,
    id: made?.id ?? aiCacheKey,
    status: made?.status,
    user_run_status: made?.status,
    ...figuresOf(strategy),
  }
  const riskLevel = readRiskLevel({ ...strategy, metrics: null, max_drawdown: null })
  return { ...cardOf(row, riskLevel), _syntheticDraft: draft }
}
