import { useWeexConnection } from '@/account/weexConnection'
import { weexLoginText } from '@/account/weexLogin'
import { $tr } from '@/locale'
import { serviceNow } from '@/platform/serviceTime'
import { readTime } from '@/platform/time'
import type { StrategyCard } from './card'
import type { RunStatus } from './runStatus'

/** What a card asks its page to do after a tap. */
export const STRATEGY_ACTION = {
  START: 'start',
  PAUSE: 'pause',
  CLOSE: 'close',
  LOGS: 'logs',
  EDIT: 'edit',
  BACKTEST: 'backtest',
  DELETE: 'delete',
  DETAIL: 'detail',
  VIEW_RUN: 'view-run',
  USE_NOW: 'use-now',
  SHARE: 'share',
  CONNECT: 'connect',
} as const
export type StrategyAction = (typeof STRATEGY_ACTION)[keyof typeof STRATEGY_ACTION]

export const isOfficialStrategy = ({ source }: Pick<StrategyCard, 'source'>) => source === 'official'

/** Another user has created it. It can only be started from its own page, which says so. */
export function isUserSharedStrategy(card: StrategyCard): boolean {
  if (isOfficialStrategy(card)) return false
  return (
    /^public_(free|invite)$/i.test(card.marketplaceAccess ?? '') ||
    (card.source === 'user' && /^published$/i.test(card.marketplaceStatus ?? ''))
  )
}

/** The user runs it or has paused it. */
export const isLibraryStrategyRunning = ({ userRunStatus, _syntheticDraft: draft }: StrategyCard) =>
  userRunStatus === 'active' || userRunStatus === 'paused' || Boolean(draft?.usedStrategyId)

const isLibraryStrategyActive = ({ userRunStatus, _syntheticDraft: draft }: StrategyCard) =>
  userRunStatus === 'active' || draft?.runStatus === 'active'

const RUN_STATUS_TEXTS: Partial<Record<RunStatus, string>> = {
  paused: 'strategy_index_pages_text58',
  stopped: 'strategy_index_pages_text59',
  draft: 'strategy_index_pages_text56',
}

/** A strategy that can't trade doesn't count as running. */
export const isStopped = (card: StrategyCard) =>
  isLibraryStrategyActive(card) && useWeexConnection().lacksAccount

export const getLibraryRunStatusLabel = (card: StrategyCard) =>
  $tr(
    isStopped(card)
      ? 'trading_impossible'
      : (RUN_STATUS_TEXTS[card.userRunStatus ?? ''] ?? 'strategy_index_pages_text72'),
  )

interface PrimaryAction {
  text: string
  action: StrategyAction
  /** How the button looks. */
  kind?: 'main' | 'danger'
  /** It only shows the strategy's status. */
  disabled?: boolean
}

/** The button of a card in the library. At a high risk, it leads to the strategy's page, unless `atAnyRisk` is set. */
export function primaryActionOf(card: StrategyCard, atAnyRisk = false): PrimaryAction {
  if (isStopped(card)) return { text: $tr(weexLoginText()), action: STRATEGY_ACTION.CONNECT }
  if (isLibraryStrategyRunning(card)) {
    const disabled = isLibraryStrategyActive(card)
    return { text: getLibraryRunStatusLabel(card), action: STRATEGY_ACTION.VIEW_RUN, disabled }
  }
  return card.riskLevel === 'high' && !atAnyRisk
    ? { text: $tr('index_index_pages_text16'), action: STRATEGY_ACTION.DETAIL, kind: 'danger' }
    : { text: $tr('index_index_pages_text17'), action: STRATEGY_ACTION.USE_NOW, kind: 'main' }
}

/** Until when the strategy is the pick of the week; null if it isn't. */
export function manualRecommendationEnd({ manualRecommendationUntil }: StrategyCard): number | null {
  const end = readTime(manualRecommendationUntil, 'utc')
  return end !== null && end > serviceNow() ? end : null
}
