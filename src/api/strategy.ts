/*
 * Turns each strategy operation into a single HTTP request and hands back whatever the client
 * returns, with no state kept between calls. A method puts ids into the address through the path
 * tag, filters into the query and settings into the body. It then names the login rule, mostly
 * through one of three shared option sets. Reads with filters spread such a set into a new object
 * and add the query, so the shared constants stay unchanged. Bodies go out as the caller built
 * them, except where a method wraps or renames its arguments or fills in defaults.
 */
import { client, path, type CallOptions, type Id, type Paging } from './client'

const signedIn: CallOptions = { auth: true }
/**
 * Passed by the calls that delete a strategy, change its running state or close its positions.
 * Creating, editing and backtesting do with signedIn, even for the same strategy.
 */
const movesMoney: CallOptions = { auth: true, needsProof: true }
/**
 * For reads that also work for a guest, such as the library, the rankings and the marketplace.
 */
const anyone: CallOptions = { auth: 'optional' }

/** Some lists of the service have this name for the size of a page. */
interface LongPaging {
  page?: number
  /**
   * Goes out under this very name. Nothing here translates between these fields and those of
   * Paging, so a method's query type has to match its endpoint.
   */
  page_size?: number
}

interface MineQuery extends Paging {
  status?: string
  keyword?: string
  source?: string
}

interface LibraryQuery extends Paging {
  /** "recommended", "star" for the selected ones, or "square" for the official ones. */
  tab?: string
  keyword?: string
  category?: string
  sort_by?: 'monthly_return' | 'win_rate' | 'total_trades'
  sort_order?: string
}

/**
 * The number of days and the two dates are independent: if a caller sets them all, they are all
 * sent.
 */
interface ProfitsQuery extends LongPaging {
  days?: number
  start_date?: string
  end_date?: string
  sort?: string
}

export type OptimizeMode = 'fast' | 'standard' | 'deep'

/**
 * One element of the list that saveFilterGroups sends. The order numbers are plain fields that the
 * caller fills in; they aren't derived from the positions in the arrays.
 */
export interface FilterGroup {
  /** Null for a new one. */
  id: Id | null
  group_name: string
  group_logic: string
  group_order: number
  is_active: boolean
  items: {
    /**
     * Null for a new item, just as for a new group.
     */
    id: Id | null
    indicator_code: string
    params: unknown
    negate: boolean
    sort_order: number
  }[]
}

/**
 * Shared by getSignalComparisons and getBacktestSignals. Both pass it on unchanged, so backtestId
 * keeps its camel case here, unlike the snake case of most other queries.
 */
interface SignalQuery extends Paging {
  direction?: string
  status?: string
  /** One particular run of the backtest; by default the latest. */
  backtestId?: number
}

interface AccessCode {
  /**
   * Null and a missing value both become 30, when a code is created and when it is renewed. A 0 is
   * kept, because ?? replaces only null and undefined.
   */
  duration_days?: number | null
  /** 0 means without a limit. */
  max_uses?: number | null
  code_label?: string | null
}

/** The strategies at WEEX. Their settings are built by the strategy domain and sent as they are. */
export const strategyApi = {
  // The user's own, and the library
  create: (strategy: object) => client.post('/api/v1/strategies/', strategy, signedIn),
  compilePine: (code: string, version = 'v5') =>
    client.post('/api/v1/strategies/pine/compile', { pine_code: code, pine_version: version }, signedIn),
  // Same address as create, told apart by the HTTP method alone. Without an argument, the options
  // still get a query key, whose value is undefined.
  getMine: (query?: MineQuery) => client.get('/api/v1/strategies/', { ...signedIn, query }),
  getMyStrategyOverview: () => client.get('/api/v1/strategies/my/overview', signedIn),
  getMyPnlAnalysis: (query?: { days?: number }) =>
    client.get('/api/v1/strategies/my/pnl-analysis', { ...signedIn, query }),
  getMyPositionProfits: (query?: ProfitsQuery) =>
    client.get('/api/v1/strategies/my/position-profits', { ...signedIn, query }),
  getMyTradeOrders: (query?: LongPaging & { date?: string }) =>
    client.get('/api/v1/strategies/my/trade-orders', { ...signedIn, query }),
  getLibrary: (query?: LibraryQuery) => client.get('/api/v1/strategies/library', { ...anyone, query }),
  getCategories: () => client.get('/api/v1/strategies/categories', anyone),
  getRankings: (query?: { tab?: string; size?: number }) =>
    client.get('/api/v1/strategies/rankings', { ...anyone, query }),
  categoryOptions: () => client.get('/api/v1/strategies/category-options', signedIn),
  labelOptions: () => client.get('/api/v1/strategies/label-options', signedIn),
  getOpenSymbolOptions: () => client.get('/api/v1/strategies/open-symbol-options', signedIn),

  // One strategy
  getDetail: (id: Id) => client.get(path`/api/v1/strategies/${id}`, anyone),
  getDetailEnhanced: (id: Id) => client.get(path`/api/v1/strategies/${id}/detail-enhanced`, anyone),
  getEquityCurve: (id: Id) => client.get(path`/api/v1/strategies/${id}/equity-curve`, anyone),
  // Needs a login, although the detail and the equity curve of the same strategy can be read
  // without one.
  getPerformance: (id: Id, query?: { window?: string }) =>
    client.get(path`/api/v1/strategies/${id}/performance`, { ...signedIn, query }),
  getStats: (id: Id) => client.get(path`/api/v1/strategies/${id}/stats`, signedIn),
  getStatus: (id: Id) => client.get(path`/api/v1/strategies/${id}/status`, signedIn),
  getOpenSymbols: (id: Id) => client.get(path`/api/v1/strategies/${id}/open-symbols`, signedIn),
  update: (id: Id, strategy: object) => client.put(path`/api/v1/strategies/${id}`, strategy, signedIn),
  // The options are the third argument here, as with post and put. The empty object holds the
  // second place; without it, movesMoney would land there and its login and proof settings would
  // not count as options.
  remove: (id: Id) => client.delete(path`/api/v1/strategies/${id}`, {}, movesMoney),
  // The flag travels in the query and the body stays empty. If it is left out, is_public is
  // undefined rather than false.
  share: (id: Id, is_public?: boolean) =>
    client.put(path`/api/v1/strategies/${id}/share`, {}, { ...signedIn, query: { is_public } }),
  start: (id: Id) => client.post(path`/api/v1/strategies/${id}/start`, {}, movesMoney),
  pause: (id: Id) => client.post(path`/api/v1/strategies/${id}/pause`, {}, movesMoney),
  resume: (id: Id) => client.post(path`/api/v1/strategies/${id}/resume`, {}, movesMoney),
  stop: (id: Id) => client.post(path`/api/v1/strategies/${id}/stop`, {}, movesMoney),
  closePositions: (id: Id) => client.post(path`/api/v1/strategies/${id}/close-positions`, {}, movesMoney),
  // No wanted state is sent, so a caller can't ask for "on" or "off" with this call.
  toggleFavorite: (id: Id) => client.post(path`/api/v1/strategies/${id}/favorite`, {}, signedIn),
  // Open to guests and paged by Paging, whereas getTradeOrders requires a login and pages with
  // page_size.
  getOrderHistory: (id: Id, query?: Paging & { days?: number; direction?: string; status?: string }) =>
    client.get(path`/api/v1/strategies/${id}/orders`, { auth: 'optional', query }),
  getTradeOrders: (id: Id, query?: LongPaging) =>
    client.get(path`/api/v1/strategies/${id}/trade-orders`, { auth: true, query }),
  getLogs: (id: Id, query?: LongPaging & { days?: number }) =>
    client.get(path`/api/v1/strategies/${id}/logs`, { auth: true, query }),

  // Martingale and range grid
  getMartingaleRuntime: (id: Id) => client.get(path`/api/v1/strategies/${id}/martingale/runtime`, signedIn),
  getMartingaleCycles: (id: Id, query?: LongPaging) =>
    client.get(path`/api/v1/strategies/${id}/martingale/cycles`, { ...signedIn, query }),
  getRangeGridDefaults: () => client.get('/api/v1/strategies/range-grid/defaults', signedIn),
  createRangeGrid: (body: { name: string; profile: object }) =>
    client.post('/api/v1/strategies/range-grid', body, signedIn),
  getRangeGrid: (id: Id) => client.get(path`/api/v1/strategies/${id}/range-grid`, signedIn),
  getRangeGridReadiness: (id: Id) =>
    client.get(path`/api/v1/strategies/${id}/range-grid/readiness`, signedIn),
  // The body is sent whole, including the hash if the caller gives one; no hash is computed here.
  saveRangeGrid: (id: Id, body: { profile: object; expected_config_hash?: string }) =>
    client.put(path`/api/v1/strategies/${id}/range-grid`, body, signedIn),
  runRangeGridBacktest: (id: Id, body: object) =>
    client.post(path`/api/v1/strategies/${id}/range-grid/backtest`, body, signedIn),
  // The one range grid call that passes movesMoney; saving a grid or backtesting it takes
  // signedIn.
  startRangeGrid: (id: Id) => client.post(path`/api/v1/strategies/${id}/range-grid/start`, {}, movesMoney),

  // Backtests, signals and optimisation
  startBacktest: (id: Id, backtest: object) =>
    client.post(path`/api/v1/strategies/${id}/backtest`, backtest, signedIn),
  getBacktestList: (id: Id, query?: Paging) =>
    client.get(path`/api/v1/strategies/${id}/backtest`, { ...signedIn, query }),
  // Takes no strategy id, in contrast to getBacktestList, which stays within one strategy.
  getGlobalBacktestList: (query?: Paging) =>
    client.get('/api/v1/strategies/backtests', { ...signedIn, query }),
  getBacktestDetail: (id: Id, backtestId: Id) =>
    client.get(path`/api/v1/strategies/${id}/backtest/${backtestId}`, signedIn),
  removeBacktest: (id: Id, backtestId: Id) =>
    client.delete(path`/api/v1/strategies/${id}/backtest/${backtestId}`, {}, signedIn),
  getSignalComparisons: (id: Id, query?: SignalQuery) =>
    client.get(path`/api/v1/strategies/${id}/signal-comparisons`, { auth: true, query }),
  getBacktestSignals: (id: Id, query?: SignalQuery) =>
    client.get(path`/api/v1/strategies/${id}/backtest-signals`, { auth: true, query }),
  // The mode goes into the query, not the body: optimize(7) posts an empty object with mode
  // "fast".
  optimize: (id: Id, mode: OptimizeMode = 'fast') =>
    client.post(path`/api/v1/strategies/${id}/optimize`, {}, { ...signedIn, query: { mode } }),
  optimizeStatus: (id: Id) => client.get(path`/api/v1/strategies/${id}/optimize/status`, signedIn),
  // Names only the strategy, not a particular optimisation run or its mode.
  applyOptimize: (id: Id) => client.post(path`/api/v1/strategies/${id}/apply-optimize`, {}, signedIn),
  // Sets the given state rather than flipping it. The interval is sent even when switching off:
  // toggleAutoTune(7, false) sends enabled false and interval 6.
  toggleAutoTune: (id: Id, enabled: boolean, interval = 6) =>
    client.put(path`/api/v1/strategies/${id}/auto-tune`, {}, { ...signedIn, query: { enabled, interval } }),

  // Plaza popups and favourites
  getPopup: () => client.get('/api/v1/strategies/popup', signedIn),
  getPopups: () => client.get('/api/v1/strategies/popups', signedIn),
  dismissPopup: (key: string) =>
    client.post('/api/v1/strategies/popup/dismiss', { dismiss_key: key }, signedIn),
  getFavoriteIds: () => client.get('/api/v1/strategies/favorites/ids', signedIn),
  getFavorites: (query?: Paging) => client.get('/api/v1/strategies/favorites/list', { ...signedIn, query }),

  // Entry filters and their templates
  getFilterCategories: (id: Id) =>
    client.get(path`/api/v1/strategies/${id}/filter-categories`, { auth: true }),
  getFilterGroups: (id: Id) => client.get(path`/api/v1/strategies/${id}/filter-groups`, { auth: true }),
  // The relation accompanies each save. Leaving it out sends "AND", not the relation stored
  // before, so a caller that wants to keep another one must pass it again.
  saveFilterGroups: (id: Id, groups: FilterGroup[], group_relation = 'AND') =>
    client.put(path`/api/v1/strategies/${id}/filter-groups`, { groups, group_relation }, signedIn),
  getFilterRestrictions: (id: Id) =>
    client.get(path`/api/v1/strategies/${id}/filter-restrictions`, { auth: true }),
  saveFilterRestrictions: (id: Id, restricted_categories: unknown[]) =>
    client.put(path`/api/v1/strategies/${id}/filter-restrictions`, { restricted_categories }, signedIn),
  getEntryFilterTemplates: (query?: object) => client.get('/api/v1/filter-templates/', { auth: true, query }),
  getEntryFilterTemplateDetail: (templateId: Id) =>
    client.get(path`/api/v1/filter-templates/${templateId}`, { auth: true }),
  // The template goes into the address and the strategy into the body, as a number: "12" becomes
  // 12. An id that isn't numeric would become NaN, which JSON can only write as null.
  applyEntryFilterTemplate: (templateId: Id, strategyId: Id) =>
    client.post(
      path`/api/v1/filter-templates/${templateId}/apply`,
      { strategy_id: Number(strategyId) },
      signedIn,
    ),

  // Sharing by access codes. Mind the order of the arguments: in some calls, the code or grant comes first.
  getMarketplace: (query?: { keyword?: string; limit?: number }) =>
    client.get('/api/v1/strategy-marketplace/', { ...anyone, query }),
  // The access value comes first but ends up in the body; the second argument fills the address.
  strategyPublish: (access: string, strategyId: Id) =>
    client.post(
      path`/api/v1/strategy-marketplace/${strategyId}/publish`,
      { marketplace_access: access },
      signedIn,
    ),
  // Each field has its own default, so createAccessCode(7) sends 30 days, 0 uses and an empty
  // label. A label of blanks is trimmed to an empty one too.
  createAccessCode: (strategyId: Id, { duration_days, max_uses, code_label }: AccessCode = {}) =>
    client.post(
      path`/api/v1/strategy-marketplace/${strategyId}/access-codes`,
      { duration_days: duration_days ?? 30, max_uses: max_uses ?? 0, code_label: (code_label ?? '').trim() },
      signedIn,
    ),
  getAccessCodes: (strategyId: Id) =>
    client.get(path`/api/v1/strategy-marketplace/${strategyId}/access-codes`, signedIn),
  // Both arguments have the type Id, so the compiler accepts them in the wrong order, and the
  // address would then name the wrong strategy and code.
  revokeAccessCode: (codeId: Id, strategyId: Id) =>
    client.post(path`/api/v1/strategy-marketplace/${strategyId}/access-codes/${codeId}/revoke`, {}, signedIn),
  // Only the duration can be given; the limit of uses and the label aren't part of this request.
  // Without a third argument it is 30 days.
  renewAccessCode: (codeId: Id, strategyId: Id, { duration_days }: Pick<AccessCode, 'duration_days'> = {}) =>
    client.post(
      path`/api/v1/strategy-marketplace/${strategyId}/access-codes/${codeId}/renew`,
      { duration_days: duration_days ?? 30 },
      signedIn,
    ),
  getGrants: (strategyId: Id) =>
    client.get(path`/api/v1/strategy-marketplace/${strategyId}/grants`, signedIn),
  // Strategy first, then code: the reverse of revokeAccessCode and renewAccessCode, which take the
  // same two ids.
  getGrantDetails: (strategyId: Id, codeId: Id) =>
    client.get(path`/api/v1/strategy-marketplace/${strategyId}/access-codes/${codeId}/grants`, signedIn),
  revokeGrant: (grantId: Id, strategyId: Id) =>
    client.post(path`/api/v1/strategy-marketplace/${strategyId}/grants/${grantId}/revoke`, {}, signedIn),
  redeemMarketplace: (strategyId: Id, code: string) =>
    client.post(path`/api/v1/strategy-marketplace/${strategyId}/redeem`, { code }, signedIn),
}
