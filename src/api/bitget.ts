/*
 * Maps the operations on Bitget accounts, strategy instances and the strategy plaza to requests
 * under one path prefix. The methods keep no state: they shape their arguments and hand them to
 * the client, with `signedIn` for reads and plain changes and `movesMoney` for calls that act on
 * running strategies. Many queries first pass through the small builders at the end, which cut
 * numbers to whole ones, trim texts and turn unset flags into undefined. The client leaves
 * undefined values out of the address.
 */
import { client, path, type CallOptions, type Id } from './client'
import { hasValue } from './reply'

/**
 * Times, limits and day counts may come as text; `integer` and `positive` make whole numbers of
 * them before they go out.
 */
type Numeric = number | string

interface AccountKeys {
  venue?: string
  label?: string
  api_key?: string
  secret?: string
  passphrase?: string
}

interface Live {
  live?: boolean
}

interface Paging {
  page?: number
  page_size?: number
}

interface HistoryQuery extends Paging {
  start_time_ms?: Numeric
  end_time_ms?: Numeric
  only_close?: boolean
}

interface LotsQuery extends Paging, Live {
  start_time_ms?: Numeric
  end_time_ms?: Numeric
  state?: string
}

interface StatsQuery {
  start_date?: string
  end_date?: string
  days?: Numeric
}

/**
 * These fields go out as given, except that a missing or empty venue becomes 'bitget'.
 */
interface PlazaQuery extends Paging {
  venue?: string
  symbol?: string
  timeframe?: string
  mode?: string
  keyword?: string
  label?: string
  category?: string
  board?: string
  sort_by?: string
  sort_order?: string
}

interface SignalsQuery {
  limit?: Numeric
  since_ms?: Numeric
  until_ms?: Numeric
  instance_id?: string
}

interface BacktestQuery extends Paging {
  venue?: string
  job_id?: Id
}

/**
 * Plain numbers here, unlike in SignalsQuery, because the audit call passes its query on without
 * `integer` or `positive`.
 */
interface AuditQuery {
  instance_id?: Id
  since_ms?: number
  until_ms?: number
  limit?: number
}

const signedIn: CallOptions = { auth: true }
/**
 * Goes with calls that launch, start, pause, resume, stop, edit or remove a strategy instance, or
 * close its positions. A new call of that kind belongs with these options and not with `signedIn`.
 */
const movesMoney: CallOptions = { auth: true, needsProof: true }

/** The Bitget venue: accounts, what they hold, and the strategies that run on them. */
export const bitgetApi = {
  // Accounts and their authorisations
  getAccounts: () => client.get('/api/bg/v1/accounts', signedIn),
  getCurrentAuthorizations: () => client.get('/api/bg/v1/authorizations/current', signedIn),
  createAccount: (keys: AccountKeys) => client.post('/api/bg/v1/accounts', accountBody(keys), signedIn),
  // A missing or blank label goes out as an empty text, whereas `createAccount` leaves the label
  // out in that case.
  updateAccountLabel: (id: Id, label?: string | null) =>
    client.patch(path`/api/bg/v1/accounts/${id}`, { label: trimmed(label) }, signedIn),
  renewAccountAuthorization: (id: Id) =>
    client.post(path`/api/bg/v1/accounts/${id}/authorization/renew`, {}, signedIn),
  rotateAccount: (id: Id) => client.post(path`/api/bg/v1/accounts/${id}/rotate`, {}, signedIn),
  // `force` appears in the address only when it is true, so leaving it out and passing false give
  // the same request. The null stands in the place of the body, as the options come third.
  removeAccount: (id: Id, { force }: { force?: boolean } = {}) =>
    client.delete(path`/api/bg/v1/accounts/${id}`, null, { ...signedIn, query: { force: flag(force) } }),

  // What one account holds and held
  getPortfolioOverview: (credentialId: Id, query?: Live) =>
    client.get(path`/api/bg/v1/portfolio/${credentialId}/overview`, live(query)),
  getPositions: (credentialId: Id, query?: Live) =>
    client.get(path`/api/bg/v1/portfolio/${credentialId}/positions`, live(query)),
  getOrders: (credentialId: Id, query?: Live) =>
    client.get(path`/api/bg/v1/portfolio/${credentialId}/orders`, live(query)),
  getStrategyOrders: (credentialId: Id, query?: Live) =>
    client.get(path`/api/bg/v1/portfolio/${credentialId}/strategy-orders`, live(query)),
  getOrdersHistory: (credentialId: Id, query?: HistoryQuery) =>
    client.get(path`/api/bg/v1/portfolio/${credentialId}/orders/history`, history(query)),
  getPositionsHistory: (credentialId: Id, query?: HistoryQuery) =>
    client.get(path`/api/bg/v1/portfolio/${credentialId}/positions/history`, history(query)),
  getPortfolioFills: (credentialId: Id, query?: HistoryQuery) =>
    client.get(path`/api/bg/v1/portfolio/${credentialId}/fills`, history(query)),

  // The user's strategies. Each is an instance that runs on an account
  getMyStrategies: ({ status, keyword, ...paging }: Paging & { status?: string; keyword?: string } = {}) =>
    client.get('/api/bg/v1/strategies/mine', {
      ...signedIn,
      query: { ...paging, status: trimmed(status), keyword: trimmed(keyword) },
    }),
  getMyStrategiesOverview: () => client.get('/api/bg/v1/strategies/mine/overview', signedIn),
  getQuota: () => client.get('/api/bg/v1/instances/quota', signedIn),
  getInstances: () => client.get('/api/bg/v1/instances', signedIn),
  createInstance: (body: object = {}) => client.post('/api/bg/v1/instances', body, signedIn),
  updateInstance: (id: Id, body: object = {}) =>
    client.patch(path`/api/bg/v1/instances/${id}`, body, signedIn),
  // `resume` travels in the address, apart from the changes in the body. It doesn't pass through
  // `flag`, because a false has to be sent here: editApplyInstance(7, { a: 1 }, false) ends in
  // ?resume=false.
  editApplyInstance: (id: Id, body: object = {}, resume = true) =>
    client.post(path`/api/bg/v1/instances/${id}/edit-apply`, body, { ...movesMoney, query: { resume } }),
  removeInstance: (id: Id) => client.delete(path`/api/bg/v1/instances/${id}`, null, movesMoney),
  startInstance: (id: Id, body: object = {}) =>
    client.post(path`/api/bg/v1/instances/${id}/start`, body, movesMoney),
  pauseInstance: (id: Id) => client.post(path`/api/bg/v1/instances/${id}/pause`, {}, movesMoney),
  resumeInstance: (id: Id, body: object = {}) =>
    client.post(path`/api/bg/v1/instances/${id}/resume`, body, movesMoney),
  stopInstance: (id: Id) => client.post(path`/api/bg/v1/instances/${id}/stop`, {}, movesMoney),
  closePositions: (id: Id) => client.post(path`/api/bg/v1/instances/${id}/close-positions`, {}, movesMoney),
  /** Without an account, on all of them. */
  pauseAllInstances: (credential_id?: Id) =>
    client.post('/api/bg/v1/instances/pause-all', {}, { ...movesMoney, query: { credential_id } }),

  getInstanceDetail: (id: Id) => client.get(path`/api/bg/v1/instances/${id}`, signedIn),
  getInstanceRuntime: (id: Id) => client.get(path`/api/bg/v1/instances/${id}/runtime`, signedIn),
  getInstanceRuntimeOptions: (id: Id) =>
    client.get(path`/api/bg/v1/instances/${id}/runtime-options`, signedIn),
  getInstanceLimits: (id: Id) => client.get(path`/api/bg/v1/instances/${id}/limits`, signedIn),
  getInstanceMartingale: (id: Id) => client.get(path`/api/bg/v1/instances/${id}/martingale`, signedIn),
  getInstanceStartOptions: (id: Id) => client.get(path`/api/bg/v1/instances/${id}/start-options`, signedIn),
  // The query is passed on as it stands, so rounding the time to a whole number is up to the
  // caller.
  getInstanceMetrics: (id: Id, query?: { now_ms?: number }) =>
    client.get(path`/api/bg/v1/instances/${id}/metrics`, { ...signedIn, query }),
  getInstanceReconciliation: (id: Id, query?: Paging & { status?: string }) =>
    client.get(path`/api/bg/v1/instances/${id}/reconciliation`, { ...signedIn, query }),
  getInstanceFills: (id: Id, query?: HistoryQuery) =>
    client.get(path`/api/bg/v1/instances/${id}/fills`, history(query)),
  getInstanceLots: (id: Id, query?: LotsQuery) =>
    client.get(path`/api/bg/v1/instances/${id}/lots`, lots(query)),
  getInstanceStats: (id: Id, query?: StatsQuery) =>
    client.get(path`/api/bg/v1/instances/${id}/stats`, days(query)),
  getInstanceStatsDaily: (id: Id, query?: StatsQuery) =>
    client.get(path`/api/bg/v1/instances/${id}/stats/daily`, days(query)),
  getInstanceConfigCatalog: () => client.get('/api/bg/v1/instances/config-catalog', signedIn),
  getInstancePositionActionsCatalog: () =>
    client.get('/api/bg/v1/instances/position-actions/catalog', signedIn),

  // The plaza
  getStrategyPlaza: (query: PlazaQuery = {}) =>
    client.get('/api/bg/v1/strategies', { ...signedIn, query: { ...query, venue: query.venue || 'bitget' } }),
  // The limit may be text: '10.5' is sent as 10, and a word that is no number is left out.
  getStrategyRankings: ({ tab, limit }: { tab?: string; limit?: number | string } = {}) =>
    client.get('/api/bg/v1/strategies/rankings', { ...signedIn, query: { tab, limit: integer(limit) } }),
  getStrategyPlazaCatalog: () => client.get('/api/bg/v1/strategies/catalog', signedIn),
  getStrategyPlazaDetail: (id: Id) => client.get(path`/api/bg/v1/strategies/${id}`, signedIn),
  getStrategyRuntimeOptions: (id: Id, query?: { symbol?: string; leverage?: number }) =>
    client.get(path`/api/bg/v1/strategies/${id}/runtime-options`, { ...signedIn, query }),
  getStrategySignals: (id: Id, query?: SignalsQuery) =>
    client.get(path`/api/bg/v1/strategies/${id}/signals`, signals(query)),
  getStrategyBacktestPositions: (id: Id, query?: BacktestQuery & { side?: string }) =>
    client.get(path`/api/bg/v1/strategies/${id}/backtest/positions`, { ...signedIn, query }),
  getStrategyBacktestSignals: (id: Id, query?: BacktestQuery & { outcome?: string }) =>
    client.get(path`/api/bg/v1/strategies/${id}/backtest/signals`, { ...signedIn, query }),
  // Takes the id of a strategy in the plaza, where `startInstance` takes the id of an instance
  // that already exists.
  launchStrategy: (id: Id, body: object = {}) =>
    client.post(path`/api/bg/v1/strategies/${id}/start`, body, movesMoney),

  getAuditLogs: (query?: AuditQuery) => client.get('/api/bg/v1/audit-logs', { ...signedIn, query }),
  getBusinessOverview: () => client.get('/api/bg/v1/overview', signedIn),
}

// The relay takes whole numbers, and flags only if they are set.

const live = (query: Live = {}): CallOptions => ({ ...signedIn, query: { live: flag(query.live) } })

/**
 * Names each field, so other properties of the argument never reach the address. A time of zero
 * means no bound: { page: 1, start_time_ms: '0', end_time_ms: 9.7, only_close: true } becomes
 * page=1&end_time_ms=9&only_close=true.
 */
const history = ({ page, page_size, start_time_ms, end_time_ms, only_close }: HistoryQuery = {}) => ({
  ...signedIn,
  query: {
    page,
    page_size,
    start_time_ms: positive(start_time_ms),
    end_time_ms: positive(end_time_ms),
    only_close: flag(only_close),
  },
})

/**
 * Takes paging and the time range from `history` and adds its own two fields, which `history`
 * would drop if they were left in the range. { live: true, state: ' open ', page: 2 } becomes
 * page=2&state=open&live=true.
 */
const lots = ({ state, live, ...range }: LotsQuery = {}) => ({
  ...signedIn,
  query: { ...history(range).query, state: trimmed(state), live: flag(live) },
})

/**
 * The dates are only trimmed, and their format isn't checked. A day count of zero or less is left
 * out, while '7' goes out as 7.
 */
const days = ({ start_date, end_date, days }: StatsQuery = {}) => ({
  ...signedIn,
  query: { start_date: trimmed(start_date), end_date: trimmed(end_date), days: positive(days) },
})

/**
 * A limit of 0 is sent, because `integer` lets it pass, while a time of 0 goes through `positive`
 * and counts as no bound.
 */
const signals = ({ limit, since_ms, until_ms, instance_id }: SignalsQuery = {}) => ({
  ...signedIn,
  query: {
    limit: integer(limit),
    since_ms: positive(since_ms),
    until_ms: positive(until_ms),
    instance_id: trimmed(instance_id),
  },
})

/**
 * Compares with true itself, so false and a missing value both vanish from the address instead of
 * being sent as false.
 */
const flag = (value?: boolean) => (value === true ? true : undefined)

/**
 * A missing text becomes an empty one instead of undefined, which lets callers go on with || or
 * &&, as `accountBody` does.
 */
const trimmed = (text?: string | null) => (text ?? '').trim()

/**
 * Number('') is 0, so the presence of a value is tested before it is converted. Text that is no
 * number gives NaN, which fails the finite check just as Infinity does, and the result is
 * undefined. Fractions are cut towards zero: '12.9' gives 12 and -3.7 gives -3.
 */
function integer(value?: Numeric): number | undefined {
  const number = hasValue(value) ? Math.trunc(Number(value)) : NaN
  return Number.isFinite(number) ? number : undefined
}

/**
 * Zero, negative numbers, missing values and unreadable text all fail the comparison, since NaN is
 * never greater than 0. So 9.7 gives 9, and '0' gives undefined.
 */
const positive = (value?: Numeric) => (Number(value) > 0 ? integer(value) : undefined)

/**
 * The keys lose the blanks around them, which easily come along when they are pasted. A missing
 * key, secret or passphrase is still sent, as an empty text, so that the service can answer for
 * it. Only a blank label disappears: spreading the empty text adds no field.
 */
function accountBody({ venue, label, api_key, secret, passphrase }: AccountKeys): object {
  return {
    venue: trimmed(venue) || 'bitget',
    api_key: trimmed(api_key),
    secret: trimmed(secret),
    passphrase: trimmed(passphrase),
    ...(trimmed(label) && { label: trimmed(label) }),
  }
}
