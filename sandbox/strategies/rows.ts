/*
 * Builds the rows in which the API describes strategies, for library ones and for users' own.
 * Library rows draw their figures from simulated trades, while own rows compute them from the
 * trades of the strategy's runs. The published form starts from the own row and then blanks what
 * concerns the owner's run. Labels, icons, metrics and copy status come from shared helpers, so
 * both kinds look alike to a client. Fields left undefined disappear once a row is written as
 * JSON.
 */
import { accountById } from '../accounts.ts'
import type { Call, Text } from '../call.ts'
import { CATEGORIES, LABELS } from '../data/strategies.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY, HOUR } from '../market/series.ts'
import { figuresOf, round } from '../trading/figures.ts'
import { dealsOf } from '../trading/runs.ts'
import { findLibraryStrategy, type LibraryStrategy } from './library.ts'
import { marketplaceOf } from './marketplace.ts'
import { configOf } from './martingale.ts'
import { capitalOf, findOwn, ownStrategies, tradesOf, type OwnStrategy, type RunStatus } from './own.ts'
import { librarySettings } from './settings.ts'
import { recordedSettings, startReplyOf } from './startReplies.ts'
import { libraryFigures, libraryTrades, SHOWN_DAYS, testOf } from './tested.ts'

const STATUS_NAMES: Record<RunStatus, Text> = {
  draft: ['草稿', 'Draft'],
  active: ['运行中', 'Running'],
  paused: ['已暂停', 'Paused'],
  stopped: ['已停止', 'Stopped'],
}

export const isoTime = (seconds: number) => new Date(seconds * 1000).toISOString()

/** By the clock of the service's users, which signals and trades use. */
export const shanghaiTime = (seconds: number) => isoTime(seconds + 8 * HOUR).replace(/\.\d+Z$/, '+08:00')

/**
 * A label's id is its position in LABELS plus one, and strategies save these ids, so reordering
 * LABELS would change the labels of saved strategies. An unknown code gives position -1, and the
 * destructuring throws.
 */
export const labelRow = (code: string) => {
  const at = LABELS.findIndex((label) => label.code === code)
  const { name, about, color } = LABELS[at]
  return {
    id: String(at + 1),
    code,
    name: name[0],
    name_en: name[1],
    description: about[0],
    description_en: about[1],
    color,
    icon: '',
    is_active: true,
  }
}

const typeLabel = ({ method }: LibraryStrategy) =>
  method.ladder === 'martingale' ? method.ladder : method.type

/**
 * A low-risk strategy of type mean on 15m gets risk_low, mean, ranging, intraday and beginner.
 * Each code built here must exist in LABELS, or labelRow throws.
 */
function labelsOf(strategy: LibraryStrategy) {
  const { method, edition } = strategy
  const ranging = ['mean', 'grid', 'reverse'].includes(method.type)
  const codes = [`risk_${edition.risk}`, typeLabel(strategy), ranging ? 'ranging' : 'trending']
  codes.push(method.timeframe.endsWith('m') ? 'intraday' : 'swing')
  if (edition.risk === 'low') codes.push('beginner')
  if (edition.risk === 'high') codes.push('advanced')
  return codes.map(labelRow)
}

/**
 * Ids count from 1, so a category that isn't in the list would give 0.
 */
const categoryIds = ({ method }: LibraryStrategy) => [
  CATEGORIES.findIndex((it) => it.code === method.category) + 1,
]

/** The labels that the strategy was saved with, or else those of the strategy that it copies. */
function ownLabels({ settings }: OwnStrategy, template: LibraryStrategy | undefined) {
  const { label_ids: ids } = settings
  // A saved empty list counts as a choice and doesn't fall back to the template. Ids may be
  // numbers or strings, unknown ones drop out, and the result follows the order of LABELS.
  if (!Array.isArray(ids)) return template ? labelsOf(template) : []
  return LABELS.map(({ code }) => labelRow(code)).filter((label) => ids.map(String).includes(label.id))
}

function typeName(call: Call, strategy: LibraryStrategy): string {
  const label = LABELS.find((it) => it.code === typeLabel(strategy))
  return label ? call.say(label.name) : ''
}

const icons = (pair: string) => {
  const icon = `/api/pictures/coins/${pair.split('/')[0]}.svg`
  return { icon_light: icon, icon_dark: icon }
}

/**
 * The annual return scales linearly, without compounding, and uses SHOWN_DAYS for own strategies
 * too, however long they have run. The update time is rounded down to the quarter hour, so 10:07
 * shows as 10:00.
 */
const metricsRow = (values: ReturnType<typeof figuresOf>) => ({
  ...values,
  annualized_return: round((values.total_return * 365) / SHOWN_DAYS),
  updated_at: isoTime(Math.floor(nowSeconds() / 900) * 900),
})

/** For a strategy that has never traded. */
const NO_METRICS: Partial<ReturnType<typeof metricsRow>> = {}

/** The status of the caller's latest copy of a library strategy, null without one; undefined for a visitor. */
export function copyStatus(call: Call, id: string): RunStatus | null | undefined {
  if (!call.visitor) return undefined
  // ownStrategies puts running ones first, so a running copy wins over a paused one that changed
  // later. Deleted copies are no longer in that list.
  return ownStrategies(call.world, call.visitor.id).find((own) => own.templateId === id)?.status ?? null
}

function testRow(strategy: LibraryStrategy) {
  const { settings, cash } = testOf(strategy)
  const { symbol, timeframe, leverage, order_quantity_value, initial_margin } = settings
  const { take_profit_pct, stop_loss_pct, tp_sl_mode } = settings
  return {
    start_time: isoTime(nowSeconds() - SHOWN_DAYS * DAY),
    end_time: isoTime(nowSeconds()),
    init_cash: cash,
    symbol,
    timeframe,
    leverage,
    order_quantity_value,
    initial_margin,
    take_profit_pct,
    stop_loss_pct,
    tp_sl_mode,
  }
}

/**
 * For a strategy without an owner, the author, user id and marketplace status stay undefined.
 */
export function libraryRow(call: Call, strategy: LibraryStrategy) {
  const { id, name, about, method, edition, coin, owner, access, aiReason } = strategy
  const settings = librarySettings(strategy)
  const last = libraryTrades(strategy).at(-1)
  return {
    id,
    name: call.say(name),
    description: call.say(about),
    type: method.type,
    category: method.category,
    category_ids: categoryIds(strategy),
    tags: typeName(call, strategy),
    labels: labelsOf(strategy),
    risk_level_override: edition.risk,
    ...recordedSettings(settings, id),
    ...icons(settings.symbol),
    metrics: metricsRow(libraryFigures(strategy)),
    uses: strategy.users,
    usage: { copy_user_count: strategy.users },
    total_user_pnl: round((libraryFigures(strategy).total_pnl * strategy.users) / 4),
    backtest_config: testRow(strategy),
    source: owner ? 'user' : 'official',
    author: owner && call.say(owner.name),
    user_id: owner?.id,
    marketplace_access: access,
    marketplace_status: owner && 'published',
    ai_recommended: Boolean(aiReason),
    ai_recommend_source: aiReason && 'system',
    ai_recommend_reason: aiReason && call.say(aiReason),
    user_run_status: startReplyOf(id).hidesRun ? undefined : copyStatus(call, id),
    coin_name: coin.name,
    created_at: strategy.createdAt,
    updated_at: strategy.createdAt,
    last_trade_at: last && isoTime(last.exitTime),
  }
}

const authorOf = (call: Call, { ownerId }: OwnStrategy) => accountById(call.world, ownerId)?.nickname ?? ''

/** The user whose strategy was copied; undefined for a strategy of the platform. */
function forkSource(call: Call, id: string) {
  // Users' strategies are searched before the library. One that its owner has deleted is no longer
  // found here.
  const shared = findOwn(call.world, id)
  if (shared) {
    const author = { author_user_id: shared.ownerId, author_name: authorOf(call, shared) }
    return { strategy_id: id, ...author, ...marketplaceOf(call, shared) }
  }
  const { owner, access } = findLibraryStrategy(id) ?? {}
  return (
    owner && {
      strategy_id: id,
      author_user_id: owner.id,
      author_name: call.say(owner.name),
      marketplace_access: access,
      marketplace_status: 'published',
    }
  )
}

/** A user's strategy as others see it, without anything about the owner's own run. */
export function publishedRow(call: Call, strategy: OwnStrategy) {
  // The overrides must follow the spread of ownRow, or the owner's status and profit would show.
  // Owners still see their own status, and others see that of their copy.
  const isOwn = strategy.ownerId === call.visitor?.id
  return {
    ...ownRow(call, strategy),
    status: undefined,
    runtime: undefined,
    live_stats: undefined,
    total_realized_pnl: undefined,
    forked_from: undefined,
    ...marketplaceOf(call, strategy),
    author: authorOf(call, strategy),
    user_run_status: isOwn ? strategy.status : copyStatus(call, strategy.id),
  }
}

export function ownRow(call: Call, strategy: OwnStrategy) {
  // One moment serves both the trades and the figures, so that they can't fall on different sides
  // of a second.
  const now = nowSeconds()
  const trades = tradesOf(strategy, now)
  // Profit, counts and metrics rest on closed trades, so an open position changes none of them
  // until it closes.
  const closed = trades.filter((trade) => !trade.open)
  const values = figuresOf(closed, capitalOf(strategy), now)
  const template = strategy.templateId ? findLibraryStrategy(strategy.templateId) : undefined
  // Takes in the deals of open trades too, so the last trade time can be later than the last
  // close. Without deals the field stays undefined, as the maximum of nothing is -Infinity, which
  // makes toISOString throw.
  const fills = trades.flatMap((trade) => dealsOf(trade).map((deal) => deal.time))
  return {
    id: strategy.id,
    user_id: strategy.ownerId,
    name: call.say(strategy.name),
    description: call.say(strategy.about),
    type: template?.method.type,
    category: template?.method.category,
    category_ids: template && categoryIds(template),
    tags: template && typeName(call, template),
    labels: ownLabels(strategy, template),
    // Adding to losses is risky, however little has been lost so far.
    risk_level_override: configOf(strategy.settings) ? 'high' : template?.edition.risk,
    ...recordedSettings(strategy.settings, strategy.templateId),
    ...icons(strategy.settings.symbol),
    metrics: closed.length ? metricsRow(values) : NO_METRICS,
    status: strategy.status,
    runtime: { status: strategy.status, status_label: call.say(STATUS_NAMES[strategy.status]) },
    user_run_status: strategy.status,
    source: strategy.source,
    template_id: strategy.templateId,
    forked_from: forkSource(call, strategy.templateId ?? ''),
    total_realized_pnl: round(closed.reduce((total, trade) => total + trade.pnl, 0)),
    total_trade_count: closed.length,
    win_trade_count: values.win_trades,
    live_stats: { total_trades: closed.length, win_trades: values.win_trades },
    created_at: isoTime(strategy.createdAt),
    updated_at: isoTime(strategy.updatedAt),
    last_trade_at: fills.length ? isoTime(Math.max(...fills)) : undefined,
  }
}
