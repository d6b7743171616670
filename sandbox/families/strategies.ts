import { notFound, type Call } from '../call.ts'
import { CATEGORIES, LABEL_GROUPS, LABELS } from '../data/strategies.ts'
import { coins, nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'
import { optimisationOf } from './optimisation.ts'
import { marketplaceOf } from '../strategies/marketplace.ts'
import { findLibraryStrategy, officialStrategies, type LibraryStrategy } from '../strategies/library.ts'
import {
  capitalOf,
  closedOnly,
  ownStrategies,
  ownStrategy,
  tradesOf,
  type OwnStrategy,
} from '../strategies/own.ts'
import {
  CAPITAL,
  isoTime,
  labelRow,
  libraryFigures,
  libraryRow,
  libraryTrades,
  ownRow,
  qualityOf,
} from '../strategies/rows.ts'
import { equityCurve } from '../trading/figures.ts'

/** How the library stands in a tab: recommended are the best of each risk in turn, star the ones with most users. */
const TABS: Record<string, (a: LibraryStrategy, b: LibraryStrategy) => number> = {
  recommended: (a, b) => placeInEdition(a) - placeInEdition(b) || Number(a.id) - Number(b.id),
  star: (a, b) => b.users - a.users,
  square: (a, b) => Number(a.id) - Number(b.id),
}

const placeInEdition = (strategy: LibraryStrategy) =>
  officialStrategies.filter((it) => it.edition === strategy.edition && qualityOf(it) > qualityOf(strategy))
    .length

const SORTS: Record<string, (strategy: LibraryStrategy) => number> = {
  monthly_return: (strategy) => libraryFigures(strategy).monthly_return,
  win_rate: (strategy) => libraryFigures(strategy).win_rate,
  total_trades: (strategy) => libraryFigures(strategy).total_trades,
}

const says = (keyword: string, texts: string[]) =>
  !keyword || texts.some((text) => text.toLowerCase().includes(keyword.toLowerCase()))

function inCategory({ method }: LibraryStrategy, code: string) {
  if (!code || code === 'all') return true
  return method.category === code || CATEGORIES.find((it) => it.code === method.category)?.parent === code
}

function library(call: Call) {
  const keyword = call.query.get('keyword')?.trim() ?? ''
  const category = call.query.get('category') ?? ''
  const found = officialStrategies
    .filter(
      (it) => inCategory(it, category) && says(keyword, [...it.name, it.coin.pair, `${it.coin.symbol}/USDT`]),
    )
    .sort(TABS[call.query.get('tab') ?? 'square'] ?? TABS.square)
  if (call.query.get('tab') === 'star') found.splice(12)
  const sort = SORTS[call.query.get('sort_by') ?? '']
  const turn = call.query.get('sort_order') === 'asc' ? 1 : -1
  if (sort) found.sort((a, b) => (sort(a) - sort(b)) * turn)
  const page = pageOf(call, found)
  return { ...page, items: page.items.map((strategy, i) => withPick(call, libraryRow(call, strategy), i)) }
}

/** The first recommended strategy may be the pick of the week, chosen by hand. */
function withPick<Row extends object>(call: Call, row: Row, i: number) {
  const leads = i === 0 && call.query.get('tab') === 'recommended' && (call.query.get('page') ?? '1') === '1'
  if (!leads || scenarioOf(call.world).pick !== 'week') return row
  return {
    ...row,
    manual_recommendation_until: isoTime((Math.floor(Date.now() / 1000 / (7 * DAY)) + 1) * 7 * DAY),
    recommendation_reason: call.say([
      '本周精选：回撤小、信号稳定',
      'Pick of the week: small drawdown, steady signals',
    ]),
  }
}

function rankings(call: Call) {
  const by = SORTS[call.query.get('tab') ?? ''] ?? SORTS.monthly_return
  const sorted = [...officialStrategies].sort((a, b) => by(b) - by(a))
  const page = pageOf(call, sorted)
  return { ...page, items: page.items.map((strategy, i) => ({ ...libraryRow(call, strategy), rank: i + 1 })) }
}

function mine(call: Call) {
  const status = call.query.get('status')
  const keyword = call.query.get('keyword')?.trim() ?? ''
  const source = call.query.get('source')
  const found = ownStrategies(call.world, call.user.id).filter(
    (it) =>
      (!status || status === 'all' || it.status === status) &&
      (!source || it.source === source) &&
      says(keyword, [...it.name, it.settings.symbol]),
  )
  const page = pageOf(call, found)
  return { ...page, items: page.items.map((strategy) => ownRow(call, strategy)) }
}

/** A strategy of the library, or one of the caller's own. */
function anyStrategy(call: Call): { library: LibraryStrategy } | { own: OwnStrategy } {
  const library = findLibraryStrategy(call.params.id)
  if (library) return { library }
  if (call.visitor) return { own: ownStrategy(call) }
  throw notFound(['策略不存在', 'There is no such strategy'])
}

function detail(call: Call) {
  const found = anyStrategy(call)
  if ('library' in found) return libraryRow(call, found.library)
  return {
    ...ownRow(call, found.own),
    ...marketplaceOf(call, found.own),
    optimization_summary: optimisationOf(call, found.own).optimization_summary,
  }
}

function detailEnhanced(call: Call) {
  const row = detail(call)
  const { max_drawdown, total_return, return_7d, return_30d } = row.metrics
  const performance = { max_drawdown, total_return, total_return_pct: total_return, return_7d, return_30d }
  const { description } = row
  return { ...row, template_description: description, template: { description }, performance }
}

function equity(call: Call) {
  const found = anyStrategy(call)
  const own = 'own' in found
  const trades = own ? closedOnly(tradesOf(found.own)) : libraryTrades(found.library)
  const capital = own ? capitalOf(found.own) : CAPITAL
  const points = equityCurve(trades, capital, trades[0]?.entryTime ?? nowSeconds()).map((point) => ({
    timestamp: isoTime(point.time),
    equity: point.equity,
  }))
  return { points, init_cash: capital, source: own ? 'live' : 'backtest' }
}

const categoryRows = (call: Call) =>
  CATEGORIES.map(({ code, parent, name, about }, i) => ({
    id: String(i + 1),
    code,
    parent_id: parent ? String(CATEGORIES.findIndex((it) => it.code === parent) + 1) : null,
    name: call.say(name),
    name_en: name[1],
    description: call.say(about),
    sort_order: CATEGORIES.length - i,
  }))

function categoryOptions(call: Call) {
  const rows = categoryRows(call)
  return rows.flatMap((row) =>
    row.parent_id ? [] : { ...row, children: rows.filter((child) => child.parent_id === row.id) },
  )
}

const labelOptions = (call: Call) =>
  Object.entries(LABEL_GROUPS).map(([code, name]) => ({
    code,
    name: call.say(name),
    labels: LABELS.filter((label) => label.group === code).map((label) => labelRow(label.code)),
  }))

const symbolOptions = () =>
  coins.slice(0, 30).map(({ symbol }, i) => ({
    symbol: `${symbol}/USDT`,
    value: `${symbol}/USDT`,
    name: `${symbol}/USDT`,
    supports_separated_mode: i < 20,
  }))

const S = '/api/v1/strategies'

export const strategyCalls = [
  get(`${S}/library`, 'optional', library),
  get(`${S}/categories`, 'optional', categoryRows),
  get(`${S}/rankings`, 'optional', rankings),
  get(`${S}/category-options`, 'required', categoryOptions),
  get(`${S}/label-options`, 'required', labelOptions),
  get(`${S}/open-symbol-options`, 'required', symbolOptions),
  get(`${S}/`, 'required', mine),
  get(`${S}/{id}`, 'optional', detail),
  get(`${S}/{id}/detail-enhanced`, 'optional', detailEnhanced),
  get(`${S}/{id}/equity-curve`, 'optional', equity),
  get(`${S}/{id}/open-symbols`, 'required', symbolOptions),
]
