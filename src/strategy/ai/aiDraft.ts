import { fieldsOf, readNumber } from '@/api/fields'
import { compactBody } from '@/api/reply'
import { $tr } from '@/locale'
import { normalizeMarketPair } from '@/market/pair'
import { pageUrl } from '@/platform/pages'
import { normalizeAiSource } from './aiCache'
import type { StrategyFilter } from '@/strategy/settings/filters'
import { AMOUNT_FIELDS, normalizeStrategyForm, type StrategyConfigForm } from '@/strategy/settings/form'
import { hasOrderPercent } from '@/strategy/settings/orderInput'
import type { RunStatus } from '@/strategy/card/runStatus'
import { defaultStartForm } from '@/strategy/settings/startForm'

/** A strategy that the AI proposes and that the service doesn't have yet: a form with what the AI has said. */
export interface AiStrategyDraft extends Partial<StrategyConfigForm> {
  name: string
  description: string
  tags?: unknown
  filters: StrategyFilter[]
  source?: 'ai_generated'
  /** The recommendation that it comes from. */
  aiCacheKey?: string
  /** The strategy that has come of it. */
  usedStrategyId?: string
  runStatus?: RunStatus
}

/** Makes a draft of a configuration or a recommendation of the AI, or of an earlier draft. */
export function normalizeAiDraft(config: unknown, overrides: Partial<AiStrategyDraft> = {}): AiStrategyDraft {
  const field = fieldsOf(config)
  const { name, form, filters } = normalizeStrategyForm(config)
  return {
    engine: 'pine',
    pineVersion: 'v5',
    ...form,
    name,
    description: field.text('description'),
    tags: field.value('tags'),
    symbol: draftSymbol(form.symbol),
    period: draftPeriod(form.period),
    openMode: form.openMode ?? oneWayMode(field.line('position_mode'), field.line('direction')),
    filters,
    source: normalizeAiSource(field.value('source')) === 'ai_generated' ? 'ai_generated' : undefined,
    ...overrides,
  }
}

function draftSymbol(symbol = ''): string {
  return normalizeMarketPair(symbol.trim().replace(/usd$/i, 'USDT')) || 'BTC/USDT'
}

/** Of the intervals that strategies run on, the nearest. */
function draftPeriod(period = ''): string {
  const text = period.trim().toLowerCase()
  if (text === '1d' || text === '1day') return '4h'
  return ['1m', '5m', '15m', '1h', '4h'].includes(text) ? text : '15m'
}

/** Only an account that holds one direction at a time is asked which. */
function oneWayMode(mode: string, direction: string): string {
  if (!/^(single|one_?way)$/i.test(mode)) return $tr('strategy_detail_pages_text112')
  return $tr(/^short$/i.test(direction) ? 'strategy_detail_pages_text114' : 'strategy_detail_pages_text113')
}

/** What the draft says over the defaults of a start: what it leaves out, they decide. */
export function buildAiStartForm(draft: AiStrategyDraft): StrategyConfigForm {
  const { orderInputMode, orderQuantityPercent, ...settings } = compactBody(draft)
  const amount = orderInputMode && readNumber(draft[AMOUNT_FIELDS[orderInputMode]])
  const isSized = Boolean(amount) || hasOrderPercent(orderQuantityPercent)
  return {
    ...defaultStartForm(),
    ...settings,
    // Without a size of its own, the default's 1 would be one whole coin.
    ...(isSized && compactBody({ orderInputMode, orderQuantityPercent })),
  }
}

/** Where a draft is set up by hand. */
export const buildDraftUrl = (draft: AiStrategyDraft) =>
  pageUrl('/pages/strategy/create-strategy', { name: draft.name, draft: JSON.stringify(draft) })
