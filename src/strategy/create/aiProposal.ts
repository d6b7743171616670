import { aiApi } from '@/api/ai'
import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { splitTags } from '@/api/texts'
import { $tr } from '@/locale'
import { normalizeMarketPair } from '@/market/pair'
import { formatMarketPrice } from '@/market/priceText'
import { normalizeAiDraft, type AiStrategyDraft } from '@/strategy/ai/aiDraft'
import { classifyRiskLevel, readRiskLevel, riskNamed, type RiskLevel } from '@/strategy/record/risk'
import { riskLevelText } from '@/strategy/risk/riskLabel'
import { exitText } from '@/strategy/settings/exits'
import { readLeverage } from '@/strategy/settings/form'
import { DIRECTIONS, labelOf, type PERIODS } from '@/strategy/settings/options'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatPercent, formatSignedPercent, signTone } from '@/ui/format'

export const AI_SYMBOLS = ['BTC', 'ETH', 'SOL', 'BNB'].map((coin) => ({
  value: `${coin}USDT`,
  label: `${coin}/USDT`,
}))

/** What the user asks the AI for. */
export interface AiWish {
  symbol: string
  direction: (typeof DIRECTIONS)[number]['value']
  period: (typeof PERIODS)[number]
  /** In the user's own words. */
  extra: string
}

/** The AI's advice, and its reasons. */
export interface AiProposal {
  name: string
  riskLevel: RiskLevel
  /** Without those about its risk. */
  tags: string[]
  summary: string
  reasons: string[]
  risk: string
  figures: Figure[]
  /** Of the market, at that time. */
  market: Figure[]
  at: number
  draft: AiStrategyDraft
}

/** Null if the AI has no settings to propose. */
export async function fetchAiProposal(wish: AiWish): Promise<AiProposal | null> {
  const { symbol, direction, period, extra } = wish
  const reply = await aiApi.recommendConfig({
    symbol,
    direction,
    timeframe: period,
    exchange: 'weex',
    extraQuestion: extra.trim(),
  })
  return readAiProposal(reply, wish)
}

export function readAiProposal(reply: unknown, wish: AiWish): AiProposal | null {
  const answer = fieldsOf(unwrapData(reply))
  const settings = answer.value('config')
  if (!isPlainObject(settings)) return null
  const config = fieldsOf(settings)
  const about = config.line('description')
  const summary = answer.line('reasoning') || about || $tr('strategy_index_pages_text111')
  const character = fieldsOf(answer.record('user_profile')).line('risk_personality')
  const reasons = [
    about === summary ? '' : about,
    character && $tr('strategy_index_pages_text109', { riskPersonality: character }),
  ].filter(Boolean)

  const draft = draftFor(wish, settings)
  const { symbol = '' } = draft

  return {
    name: config.line('name') || $tr('strategy_index_pages_text110', { formSymbol: symbol.replace('/', '') }),
    // An expected drawdown doesn't measure the risk.
    riskLevel: readRiskLevel({ ...settings, metrics: null, max_drawdown: null }),
    tags: splitTags(config.value('tags')).filter((tag) => !riskNamed(tag)),
    summary,
    reasons: reasons.length ? reasons : [$tr('strategy_index_pages_text112')],
    risk: answer.line('risk_warning'),
    figures: readFigures(answer, config, draft),
    // The snapshot doesn't say whose price it is.
    market: symbol === normalizeMarketPair(wish.symbol) ? readMarket(answer) : [],
    at: Date.now(),
    draft,
  }
}

/** Its script and exits are made for its own coin and interval. The wish fills in only what it leaves open. */
function draftFor({ symbol, period, direction }: AiWish, settings: object): AiStrategyDraft {
  const field = fieldsOf(settings)
  const named = {
    symbol: field.line('symbol', 'coin') || symbol,
    timeframe: field.line('timeframe', 'period', 'interval') || period,
    position_mode: field.line('position_mode') || direction,
    direction,
  }
  return normalizeAiDraft({ ...settings, ...named }, { source: 'ai_generated', filters: [] })
}

/** What the user has asked for and doesn't get, such as "BTC/USDT · 1h"; "" if the AI has kept to his wish. */
export const unmetWish = ({ symbol, period, direction }: AiWish, draft: AiStrategyDraft): string =>
  [
    draft.symbol === normalizeMarketPair(symbol) ? '' : labelOf(AI_SYMBOLS, symbol),
    draft.openMode === direction ? '' : $tr(labelOf(DIRECTIONS, direction)),
    draft.period === period ? '' : period,
  ]
    .filter(Boolean)
    .join(' · ')

/** The most important settings, and the type of user that they are for. Anything unknown is left out. */
function readFigures(answer: Fields, config: Fields, { takeProfit, stopLoss }: AiStrategyDraft): Figure[] {
  const leverage = readLeverage(config)
  const level = fieldsOf(answer.record('user_profile')).line('risk_level')
  const levelName = riskLevelText(classifyRiskLevel({ riskLevelOverride: level })) || level

  const figures: Figure[] = [
    { label: 'strategy_index_pages_text106', value: leverage && `${leverage}x` },
    {
      label: 'strategy_index_pages_text107',
      value: takeProfit && stopLoss ? `${exitText(takeProfit)} / ${exitText(stopLoss)}` : '',
    },
    { label: 'strategy_own_risk_level', value: levelName },
  ]
  return figures.filter(({ value }) => value)
}

function readMarket(answer: Fields): Figure[] {
  const market = fieldsOf(answer.record('market_snapshot'))
  const price = market.number('last_price')
  const change = market.number('change_pct_24h')
  const volatility = market.number('volatility_pct_recent')
  const figures: Figure[] = [
    { label: 'strategy_index_pages_text103', value: price ? formatMarketPrice(price) : '' },
    {
      label: 'strategy_index_pages_text104',
      value: change === null ? '' : formatSignedPercent(change),
      tone: signTone(change),
    },
    { label: 'strategy_index_pages_text105', value: volatility === null ? '' : formatPercent(volatility) },
  ]
  return figures.filter(({ value }) => value)
}
