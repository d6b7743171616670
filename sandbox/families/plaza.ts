/*
 * Serves the strategy library, its rankings and its categories. For the library, the tab picks a
 * starting order, then filters, an optional sort and paging are applied, and libraryRow shapes
 * what is left on the page. Rankings take the official strategies, and a table decides per tab who
 * takes part and which figure sorts them. Both lists pass through listed and take their numbers
 * from libraryFigures.
 */
import type { Call } from '../call.ts'
import { CATEGORIES } from '../data/strategies.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { limitOf, pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'
import {
  advisedStrategies,
  boldnessOf,
  officialStrategies,
  sharedStrategies,
  type LibraryStrategy,
} from '../strategies/library.ts'
import { listed, newOnesFirst, suitedFirst } from '../strategies/listed.ts'
import { ownStrategies } from '../strategies/own.ts'
import { isoTime, libraryRow } from '../strategies/rows.ts'
import { libraryFigures, libraryTrades, qualityOf } from '../strategies/tested.ts'

type Compare = (a: LibraryStrategy, b: LibraryStrategy) => number

/**
 * Compares in ascending order, like the other entries of SORTS; callers multiply by turn to
 * reverse it.
 */
const monthly: Compare = (a, b) => libraryFigures(a).monthly_return - libraryFigures(b).monthly_return

const SORTS: Record<string, Compare> = {
  monthly_return: monthly,
  win_rate: (a, b) => libraryFigures(a).win_rate - libraryFigures(b).win_rate,
  total_trades: (a, b) => libraryFigures(a).total_trades - libraryFigures(b).total_trades,
}

/** The best strategies of each risk level in turn, the calmest first. */
function inTurn(strategies: LibraryStrategy[]) {
  // Counts the better strategies of the same edition, so the best of each edition gets 0. Equal
  // quality shares a place.
  const place = (strategy: LibraryStrategy) =>
    strategies.filter((it) => it.edition === strategy.edition && qualityOf(it) > qualityOf(strategy)).length
  // With qualities 9 and 7 in a calm edition and 8 in a bold one, the places are 0, 1 and 0, and
  // the order is 9, 8, 7. The id settles what is still equal. Sorting a copy leaves the caller's
  // array alone.
  return [...strategies].sort(
    (a, b) =>
      place(a) - place(b) ||
      boldnessOf(a.edition.risk) - boldnessOf(b.edition.risk) ||
      Number(a.id) - Number(b.id),
  )
}

/**
 * Grouping comes before quality: each group from newOnesFirst is split again by suitedFirst, and
 * inTurn orders strategies only within the resulting group. Visitors who are not signed in are
 * looked up under an empty id.
 */
const recommended = (call: Call) =>
  newOnesFirst(advisedStrategies, ownStrategies(call.world, call.visitor?.id ?? ''))
    .flatMap((strategies) => suitedFirst(call, strategies))
    .flatMap(inTurn)

/** The twelve most used strategies. */
const stars = () => [...advisedStrategies].sort((a, b) => b.users - a.users).slice(0, 12)

function square(turn: number): LibraryStrategy[] {
  // A turn of -1 puts the highest monthly return first, and the number of users breaks ties.
  // Official and shared strategies are ranked separately, so the official ones lead in both
  // directions.
  const ranked = (strategies: LibraryStrategy[]) =>
    [...strategies].sort((a, b) => (monthly(a, b) || a.users - b.users) * turn)
  return [...ranked(officialStrategies), ...ranked(sharedStrategies)]
}

/**
 * The keyword must already be in lower case, because only the texts are converted here. An empty
 * keyword matches everything.
 */
const says = (keyword: string, { name, coin }: LibraryStrategy) =>
  [...name, coin.name, coin.pair, `${coin.symbol}/USDT`].some((text) => text.toLowerCase().includes(keyword))

function inCategory({ method }: LibraryStrategy, code: string) {
  if (!code || code === 'all') return true
  // A parent category also covers the strategies of its direct children.
  return method.category === code || CATEGORIES.find((it) => it.code === method.category)?.parent === code
}

function library(call: Call) {
  const tab = call.query.get('tab')
  const keyword = call.query.get('keyword')?.trim().toLowerCase() ?? ''
  const category = call.query.get('category') ?? ''
  // Anything other than "asc" sorts downwards.
  const turn = call.query.get('sort_order') === 'asc' ? 1 : -1
  const all = tab === 'recommended' ? recommended(call) : tab === 'star' ? stars() : square(turn)
  const found = listed(call, all).filter((it) => inCategory(it, category) && says(keyword, it))
  const sort = SORTS[call.query.get('sort_by') ?? '']
  // An unknown or missing sort_by keeps the order of the tab. A known one sorts the whole result,
  // so official strategies no longer lead; ties keep the tab's order, since the sort is stable.
  // The filter above made a new array, so the source list is not reordered.
  if (sort) found.sort((a, b) => sort(a, b) * turn)
  const page = pageOf(call, found)
  return { ...page, items: page.items.map((strategy, i) => withPick(call, libraryRow(call, strategy), i)) }
}

/** The first recommended strategy may be marked as the pick of the week. */
function withPick<Row extends object>(call: Call, row: Row, i: number) {
  // The index counts within the page, so the page number has to be checked too, or each page would
  // have its own pick.
  const leads = i === 0 && call.query.get('tab') === 'recommended' && (call.query.get('page') ?? '1') === '1'
  if (!leads || scenarioOf(call.world).pick !== 'week') return row
  // Weeks are counted from the Unix epoch, and the date is the end of the current one: on day 10
  // the week index is 1, giving day 14. The epoch was a Thursday, so the week turns on Thursday at
  // midnight UTC.
  return {
    ...row,
    manual_recommendation_until: isoTime((Math.floor(Date.now() / 1000 / (7 * DAY)) + 1) * 7 * DAY),
    recommendation_reason: call.say([
      '本周精选：回撤小、信号稳定',
      'Pick of the week: small drawdown, steady signals',
    ]),
  }
}

/** Trades of the last 24 hours. */
const tradesToday = (strategy: LibraryStrategy) =>
  libraryTrades(strategy).filter((trade) => trade.exitTime > nowSeconds() - DAY).length

const isGaining = (strategy: LibraryStrategy) => libraryFigures(strategy).monthly_return > 0

/** By tab: the strategies in a ranking, and the figure that sorts them. */
const RANKINGS: Record<
  string,
  { takes?: (it: LibraryStrategy) => boolean; by: (it: LibraryStrategy) => number }
> = {
  return_3d: { by: (it) => libraryFigures(it).return_3d },
  return_7d: { by: (it) => libraryFigures(it).return_7d },
  active_today: { by: tradesToday },
  low_drawdown: { takes: isGaining, by: (it) => -libraryFigures(it).max_drawdown },
  beginner: {
    takes: (it) => it.edition.risk === 'low' && isGaining(it),
    by: (it) => libraryFigures(it).win_rate,
  },
}

function rankings(call: Call) {
  const tab = call.query.get('tab') ?? ''
  // A tab without an entry falls back to the three-day return, and an entry without takes admits
  // everyone.
  const { takes = () => true, by } = RANKINGS[tab] ?? RANKINGS.return_3d
  const size = limitOf(call, 6, 50, 'size')
  // The highest figure comes first, which is why the drawdown is negated in its tab: 4 and 9
  // become -4 and -9, and 4 leads. Equal figures go by the number of users.
  const ranked = listed(call, officialStrategies)
    .filter(takes)
    .sort((a, b) => by(b) - by(a) || b.users - a.users)
  return { items: ranked.slice(0, size).map((strategy, i) => rankRow(call, strategy, i + 1, tab)) }
}

function rankRow(call: Call, strategy: LibraryStrategy, rank: number, tab: string) {
  const { name, symbol, timeframe, leverage, uses, risk_level_override, user_run_status } = libraryRow(
    call,
    strategy,
  )
  const { return_24h, return_3d, return_7d, win_rate, max_drawdown, total_trades } = libraryFigures(strategy)
  // The thousands of the id come from the tab's position in RANKINGS: third place in return_7d,
  // the second entry, is 2003. This keeps rows of different listed tabs apart, but the ids shift
  // if the entries are reordered.
  return {
    id: 1000 * (Object.keys(RANKINGS).indexOf(tab) + 1) + rank,
    rank,
    strategy_id: Number(strategy.id),
    name,
    symbol,
    timeframe,
    leverage,
    return_24h,
    return_3d,
    return_7d,
    win_rate,
    max_drawdown,
    trades: total_trades,
    total_trades: tab === 'active_today' ? tradesToday(strategy) : total_trades,
    use_count: uses,
    risk_level: risk_level_override,
    user_run_status,
  }
}

/**
 * Ids are positions in CATEGORIES plus one, and parent_id is worked out the same way, so the two
 * match only while both use that array. sort_order falls from the length of the list down to 1.
 */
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
  // Returning an empty array drops child categories from the top level, while a plain object is
  // kept as one element. Children are attached one level deep.
  return rows.flatMap((row) =>
    row.parent_id ? [] : { ...row, children: rows.filter((child) => child.parent_id === row.id) },
  )
}

const S = '/api/v1/strategies'

export const plazaCalls = [
  get(`${S}/library`, 'optional', library),
  get(`${S}/rankings`, 'optional', rankings),
  get(`${S}/categories`, 'optional', categoryRows),
  get(`${S}/category-options`, 'required', categoryOptions),
]
