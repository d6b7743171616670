import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { inOwnLanguage } from '@/api/texts'
import { pageUrl } from '@/platform/pages'
import { sharedAnswers } from '@/session/sharedAnswer'
import { belongsToUser } from '@/session/userState'
import { openDetailOnce } from '@/strategy/card/detailPage'
import { normalizeLabels, type StrategyLabel } from '@/strategy/record/label'
import { classifyRiskLevel, type RiskLevel } from '@/strategy/record/risk'
import { trimZeros } from '@/ui/format'
import type { PagedReply } from '@/ui/usePagedList'
import { isMartingaleStrategy } from '../format'
import { expectRuns, readRun } from '../runs'
import { strategyName } from '../strategyName'
import { noteLabels } from './foundLabels'
import { noteListed, noteUnlisted } from './unlisted'

/** A strategy of Bitget's plaza. `runOf(id)` says whether the user runs it. */
export interface PlazaStrategy {
  id: string
  /** `StrategyAvatar` needs this name. */
  title: string
  icon_light: string
  icon_dark: string
  /** Such as "BTCUSDT" and "15m". */
  symbol: string
  timeframe: string
  /** How it trades, in a sentence. */
  about: string
  labels: StrategyLabel[]
  riskLevel: RiskLevel
  isMartingale: boolean
  isRecommended: boolean
  isFeatured: boolean
  /** The few figures of a card, in the service's own form; see `highlights.ts`. */
  highlights: Readonly<Record<string, unknown>>
  /** How many days they cover; null if that isn't known. */
  days: number | null
  /** Such as 10x; "" if they don't come from a test. */
  testedLeverage: string
}

/** "Featured" or "Recommended"; "" for a strategy that is neither. */
export function boardOf({ isFeatured, isRecommended }: PlazaStrategy): string {
  if (isFeatured) return 'mine_index_pages_bitgetPlazaFeatured'
  return isRecommended ? 'mine_index_pages_bitgetPlazaRecommended' : ''
}

/** In the order that the service wants. */
export const sortedLabels = (rows: unknown[]) =>
  normalizeLabels(
    rows
      .filter(isPlainObject)
      .map((row) => ({ row, order: fieldsOf(row).number('sort_order') ?? Infinity }))
      .sort((a, b) => (a.order === b.order ? 0 : a.order - b.order))
      .map(({ row }) => row),
  )

const DAY_MS = 86_400_000

export function readPlazaStrategy(row: unknown): PlazaStrategy {
  const field = fieldsOf(row)
  const metrics = fieldsOf(field.record('metrics'))
  const isLive = metrics.line('source') === 'bg_live'
  const tested = fieldsOf(isLive ? {} : metrics.record('backtest'))
  const leverage = trimZeros(tested.line('leverage'))
  const labels = sortedLabels(field.list('labels'))
  const highlights = metrics.record('highlights')
  const [first, last] = [tested.time('bar_from_utc'), tested.time('bar_to_utc')]
  return {
    id: field.id('bg_strategy_id'),
    title: strategyName(row) || '--',
    icon_light: field.line('icon_light'),
    icon_dark: field.line('icon_dark'),
    symbol: field.line('symbol').toUpperCase(),
    timeframe: field.line('timeframe'),
    about: field.line(...inOwnLanguage('mode_description')),
    labels,
    riskLevel: classifyRiskLevel({ labels, maxDrawdown: readDrawdown(highlights) }),
    isMartingale: isMartingaleStrategy(field.line('engine'), field.line('mode')),
    isRecommended: field.flag('is_recommended'),
    isFeatured: field.flag('is_featured'),
    highlights,
    days: first && last ? Math.round((last - first) / DAY_MS) : null,
    testedLeverage: leverage && `${leverage}x`,
  }
}

/** In percent; undefined if nobody knows, as before the first trade. */
function readDrawdown(highlights: object): unknown {
  const field = fieldsOf(highlights)
  if (field.number('total_trades') === 0) return undefined
  const isEndless = /^infinite$/i.test(field.line('max_drawdown_pct_state'))
  return isEndless ? 100 : field.value('max_drawdown_pct')
}

export type PlazaQuery = NonNullable<Parameters<typeof bitgetApi.getStrategyPlaza>[0]>

/** A page of the plaza. What its records say about the user's runs is passed on to all screens. */
export async function fetchPlazaPage(query: PlazaQuery): Promise<PagedReply<PlazaStrategy>> {
  const note = expectRuns()
  const reply = await bitgetApi.getStrategyPlaza(query)
  const field = fieldsOf(unwrapData(reply))
  const rows = findList(reply)
  noteLabels(rows ?? [])
  for (const row of rows ?? []) {
    noteRun(note, row)
    noteListed(fieldsOf(row).id('bg_strategy_id'))
  }
  return {
    // Without an id, it can neither open nor start.
    rows: rows?.map(readPlazaStrategy).filter(({ id }) => id) ?? null,
    received: rows?.length,
    total: field.number('total'),
    hasMore: field.value('has_more') === true,
  }
}

/** From its record: rankings leave out the leverage of its test. */
export const plazaStrategyOf = sharedAnswers(
  async (id) => {
    try {
      return readPlazaStrategy(unwrapData(await bitgetApi.getStrategyPlazaDetail(id)))
    } catch (error) {
      noteUnlisted(id, error)
      throw error
    }
  },
  { fresh: 60_000 },
)

/** The leverage behind the results of the strategy that an instance was made from; "" if nobody knows. */
export const findTestedLeverage = async (id: string): Promise<string> =>
  id
    ? plazaStrategyOf(id)
        .get()
        .then(
          ({ testedLeverage }) => testedLeverage,
          () => '',
        )
    : ''

let tapped: PlazaStrategy | undefined
belongsToUser(() => (tapped = undefined))

/** The data of the card that was tapped. It shows until the service has answered. */
export const tappedPlazaCard = (id: string) => (tapped?.id === id ? tapped : undefined)

export function openPlazaCard(strategy: PlazaStrategy): Promise<void> {
  tapped = strategy
  return openPlazaStrategy(strategy.id)
}

export const openPlazaStrategy = (id: string) =>
  openDetailOnce(pageUrl('/pages/strategy/detail-bg', { bg_strategy_id: id }))

export function noteRun(note: ReturnType<typeof expectRuns>, row: unknown): void {
  const field = fieldsOf(row)
  note(
    field.id('bg_strategy_id'),
    readRun(field.value('user_run_status'), field.value('user_run_instance_id')),
  )
}
