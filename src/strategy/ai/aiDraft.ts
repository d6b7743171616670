import { fieldsOf } from '@/api/fields'
import { compactBody } from '@/api/reply'
import { normalizeMarketPair } from '@/market/pair'
import type { DraftState } from '@/strategy/record/card'
import type { StrategyFilter } from '@/strategy/settings/filters'
import { exitModeOfCopy, exitsLeftOut } from '@/strategy/settings/exits'
import { normalizeStrategyForm, type StrategyConfigForm } from '@/strategy/settings/form'
import { DIRECTIONS, isListed, PERIODS, type Direction } from '@/strategy/settings/options'
import { DEFAULT_START_FORM } from '@/strategy/settings/startForm'
import { normalizeAiSource } from './aiCache'

/** A strategy that the AI proposes and the service doesn't have yet: a form, with the AI's comments. */
export interface AiStrategyDraft extends Partial<StrategyConfigForm>, DraftState {
  name: string
  description: string
  tags?: string | string[]
  filters: StrategyFilter[]
  engine: string
  source?: 'ai_generated'
}

/** Makes a draft from one of the AI's configurations or recommendations, or from an earlier draft. */
export function normalizeAiDraft(config: unknown, overrides: Partial<AiStrategyDraft> = {}): AiStrategyDraft {
  const field = fieldsOf(config)
  const { name, description, tpSlMode, filters = [], engine = 'pine', ...own } = normalizeStrategyForm(config)
  const form = { ...own.form, ...exitsLeftOut(tpSlMode) }
  // A percentage that it leaves open gets a default, which closes positions without a signal.
  const hasExits = Boolean(form.takeProfit && form.stopLoss)
  return {
    pineVersion: 'v5',
    ...form,
    ...(hasExits && { exitExecutionMode: exitModeOfCopy({ form, tpSlMode }) }),
    name,
    description,
    tags: field.text('tags') || field.list('tags').map(String),
    symbol: draftSymbol(form.symbol),
    period: draftPeriod(form.period),
    openMode: draftDirection(form.openMode, field.line('direction')),
    filters,
    engine,
    source: normalizeAiSource(field.value('source')) === 'ai_generated' ? 'ai_generated' : undefined,
    ...overrides,
  }
}

/** The AI also writes BTC-USDC, BTC/USDT:USDT and BTCUSD. There is no trading against plain dollars. */
function draftSymbol(symbol = ''): string {
  const name = symbol.trim().toUpperCase().replace(/:.*$/, '')
  const [base, quote = 'USDT'] = name.split(/[-/_]/.test(name) ? /[-/_]/ : /(?=USD[TC]?$)/)
  return normalizeMarketPair(`${base}/${quote === 'USD' ? 'USDT' : quote}`) || 'BTC/USDT'
}

/** The nearest interval that strategies can run on. */
function draftPeriod(period = ''): string {
  const text = period.trim().toLowerCase()
  if (text === '1d' || text === '1day') return '4h'
  return PERIODS.find((known) => known === text) ?? '15m'
}

/** The direction matters only for an account that holds one direction at a time. */
function draftDirection(mode: Direction | undefined, direction: string): Direction {
  if (isListed(DIRECTIONS, mode)) return mode
  if (!/^(single|one_?way)$/i.test(mode ?? '')) return 'both'
  return /^short$/i.test(direction) ? 'short' : 'long'
}

/** The draft on top of the defaults for a start, which fill in what it leaves out. */
export function buildAiStartForm(draft: AiStrategyDraft): StrategyConfigForm {
  return { ...DEFAULT_START_FORM, ...compactBody(draft) }
}
