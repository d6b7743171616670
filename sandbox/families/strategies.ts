/*
 * Answers requests for strategy lists, details, equity curves and the options of the pickers.
 * Requests for details or a curve go through `anyStrategy`, which looks in the library first and
 * then among what a signed-in visitor may see; the handlers branch on which key its result has.
 * Details depend on that outcome: a library row, a published row for someone else's strategy, or
 * the owner's row with marketplace and optimisation data.
 */
import { notFound, type Call } from '../call.ts'
import { LABEL_GROUPS, LABELS } from '../data/strategies.ts'
import { coins, nowSeconds } from '../market/coins.ts'
import { pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { optimisationOf } from './optimisation.ts'
import { marketplaceOf, visibleStrategy } from '../strategies/marketplace.ts'
import { findLibraryStrategy, type LibraryStrategy } from '../strategies/library.ts'
import { namedLibraryStrategy } from '../strategies/listed.ts'
import { capitalOf, closedOnly, ownStrategies, tradesOf, type OwnStrategy } from '../strategies/own.ts'
import { isoTime, labelRow, libraryRow, ownRow, publishedRow } from '../strategies/rows.ts'
import { libraryTrades, testOf } from '../strategies/tested.ts'
import { dayStart, earnedBy } from '../strategies/wallet.ts'
import { equityCurve } from '../trading/figures.ts'

/**
 * An empty keyword matches everything. Otherwise one text that contains it is enough, whatever the
 * case.
 */
const says = (keyword: string, texts: string[]) =>
  !keyword || texts.some((text) => text.toLowerCase().includes(keyword.toLowerCase()))

/** Where a user's strategy comes from: the platform, another user, or the user. */
function originOf({ templateId }: OwnStrategy) {
  if (!templateId) return 'user'
  const template = findLibraryStrategy(templateId)
  // A template without an owner is the platform's. One with an owner counts as shared, and so does
  // an id that the library doesn't find.
  return template && !template.owner ? 'official' : 'shared'
}

function mine(call: Call) {
  const status = call.query.get('status')
  const keyword = call.query.get('keyword')?.trim() ?? ''
  const source = call.query.get('source')
  // All the given filters must hold. The keyword is looked for in the names of both languages and
  // in the symbol.
  const found = ownStrategies(call.world, call.user.id).filter(
    (it) =>
      (!status || status === 'all' || it.status === status) &&
      (!source || originOf(it) === source) &&
      says(keyword, [...it.name, it.settings.symbol]),
  )
  // The page is cut before the rows are built, so earnings are worked out only for the strategies
  // on it.
  const page = pageOf(call, found)
  // Taken once, so that all rows of a page count from the same start of day.
  const today = dayStart(nowSeconds())
  const row = (strategy: OwnStrategy) => ({
    ...ownRow(call, strategy),
    today_pnl: earnedBy(strategy, today),
  })
  return { ...page, items: page.items.map(row) }
}

/** A strategy from the library, one of the caller's own, or one that another user shares with the caller. */
function anyStrategy(call: Call): { library: LibraryStrategy } | { own: OwnStrategy } {
  const library = namedLibraryStrategy(call)
  if (library) return { library }
  // The library was asked before this, so its strategies open without signing in. A visitor who
  // isn't signed in gets the same refusal for any other id, whether or not it exists.
  if (call.visitor) return { own: visibleStrategy(call) }
  throw notFound(['策略不存在', 'There is no such strategy'])
}

function detail(call: Call) {
  const found = anyStrategy(call)
  if ('library' in found) return libraryRow(call, found.library)
  // Anyone but the owner gets the published row, which leaves out the marketplace and optimisation
  // parts added below.
  if (found.own.ownerId !== call.visitor?.id) return publishedRow(call, found.own)
  return {
    ...ownRow(call, found.own),
    ...marketplaceOf(call, found.own),
    optimization_summary: optimisationOf(call, found.own).optimization_summary,
  }
}

function detailEnhanced(call: Call) {
  // Builds on `detail`, so the same rules on who sees what apply. The total return is repeated as
  // `total_return_pct`, and the description is given in two places.
  const row = detail(call)
  const { max_drawdown, total_return, return_7d, return_30d } = row.metrics
  const performance = { max_drawdown, total_return, total_return_pct: total_return, return_7d, return_30d }
  const { description } = row
  return { ...row, template_description: description, template: { description }, performance }
}

/** At most this many of the points, evenly spread, including the first and the last. */
function thinOut<Point>(points: Point[], most: number): Point[] {
  // With 1001 points and a limit of 401 the step is 2.5, giving the indexes 0, 3, 5 and so on up
  // to 1000. The step is at least 1, so a short list comes back complete and an empty one empty.
  // `most` must be 2 or more, as the division needs it.
  const step = Math.max(1, (points.length - 1) / (most - 1))
  return Array.from({ length: Math.min(points.length, most) }, (_, i) => points[Math.round(i * step)])
}

function equity(call: Call) {
  const found = anyStrategy(call)
  const own = 'own' in found
  // Positions still open are left out of an own strategy's curve.
  const trades = own ? closedOnly(tradesOf(found.own)) : libraryTrades(found.library)
  const capital = own ? capitalOf(found.own) : testOf(found.library).cash
  // Without trades the curve starts at the current time.
  const curve = equityCurve(trades, capital, trades[0]?.entryTime ?? nowSeconds())
  const points = thinOut(curve, 400).map((point) => ({
    timestamp: isoTime(point.time),
    equity: point.equity,
  }))
  return { points, init_cash: capital, source: own ? 'live' : 'backtest' }
}

/**
 * Groups keep the order of `LABEL_GROUPS`, and one without labels is still listed with an empty
 * list.
 */
const labelOptions = (call: Call) =>
  Object.entries(LABEL_GROUPS).map(([code, name]) => ({
    code,
    name: call.say(name),
    labels: LABELS.filter((label) => label.group === code).map((label) => labelRow(label.code)),
  }))

/** One library strategy trades a pair that is no longer offered. */
const symbolOptions = () =>
  coins
    .filter(({ symbol }) => symbol !== 'ORDI')
    .map(({ symbol }, i) => ({
      symbol: `${symbol}/USDT`,
      value: `${symbol}/USDT`,
      name: `${symbol}/USDT`,
      supports_separated_mode: i < 20,
    }))

const S = '/api/v1/strategies'

/**
 * The fixed paths also fit `{id}` and stand before it. Both symbol routes share one handler, which
 * ignores the id.
 */
export const strategyCalls = [
  get(`${S}/label-options`, 'required', labelOptions),
  get(`${S}/open-symbol-options`, 'required', symbolOptions),
  get(`${S}/`, 'required', mine),
  get(`${S}/{id}`, 'optional', detail),
  get(`${S}/{id}/detail-enhanced`, 'optional', detailEnhanced),
  get(`${S}/{id}/equity-curve`, 'optional', equity),
  get(`${S}/{id}/open-symbols`, 'required', symbolOptions),
]
