/*
 * Serves the strategy plaza: its list, rankings, catalogue, a single strategy with its runtime
 * options, and the launch that turns a strategy into an instance of the user. The list, the detail
 * and the rankings take their rows from plazaRow, which joins a library strategy with its backtest
 * and with the run that the user may have of it. Launching is the one path here that changes
 * state: it adds an instance, records that, and enables it when the scenario of the call's world
 * lets the start succeed. The same scenario decides how much the catalogue tells.
 */
import { refuseFor, tradingAccount } from '../bitget/accounts.ts'
import { record } from '../bitget/audit.ts'
import { backtestOf, figuresOfLast } from '../bitget/backtest.ts'
import {
  enable,
  exitsWith,
  instancesOf,
  isMartingale,
  paramsOf,
  plazaId,
  plazaStrategies,
  startDefaults,
  tradesOfInstance,
  type Instance,
  type InstanceTrade,
} from '../bitget/instances.ts'
import { addInstance, highestLeverage, instanceRow } from '../bitget/rows.ts'
import { listedInPlaza, listedStrategy } from '../bitget/listing.ts'
import { InResult, type Call, type Text } from '../call.ts'
import { LABEL_GROUPS, LABELS } from '../data/strategies.ts'
import { coins } from '../market/coins.ts'
import { limitOf, pageOf } from '../paging.ts'
import { get, post } from '../router.ts'
import type { LibraryStrategy } from '../strategies/library.ts'
import { newOnesFirst, suitedFirst } from '../strategies/listed.ts'
import { labelRow, libraryRow } from '../strategies/rows.ts'
import { libraryFigures, qualityOf } from '../strategies/tested.ts'
import { scenarioOf } from '../scenarios.ts'
import { decimal, pnlOf, round } from '../trading/figures.ts'

const TIMEFRAMES = ['5m', '15m', '30m', '1h', '4h']

/**
 * The order of the keys matters: the catalogue numbers its categories by position, so a group put
 * in front of the others shifts their ids.
 */
const GROUPS: Record<string, Text> = { risk: ['风险', 'Risk'], ...LABEL_GROUPS }

/**
 * Goes from a label to its group and from there to the group's two names. A label that LABELS does
 * not know gets names that are undefined, and JSON leaves those out.
 */
function categoryOf(label: string) {
  const code = LABELS.find(({ code }) => code === label)?.group ?? ''
  return { category_code: code, category_name: GROUPS[code]?.[0], category_name_en: GROUPS[code]?.[1] }
}

/**
 * Maps an instance's status to the plaza's vocabulary. A run that is still stopping already counts
 * as stopped here, so the two cannot be told apart in the reply.
 */
const RUN_WORDS = {
  created: 'draft',
  enabled: 'active',
  paused: 'paused',
  stopped: 'stopped',
  stopping: 'stopped',
}

/**
 * Builds the full row for one strategy. The rankings copy a few fields from it and the list
 * filters on its finished values, so a renamed field also changes what can be found.
 */
function plazaRow(call: Call, strategy: LibraryStrategy) {
  const { name, description, labels, icon_light, icon_dark, uses } = libraryRow(call, strategy)
  const figures = libraryFigures(strategy)
  // Compares by identity, so an instance has to hold the very object from the library. With
  // several runs of one strategy, the first in the list gives the live figures, the status and the
  // id.
  const own = instancesOf(call).find((instance) => instance.strategy === strategy)
  return {
    bg_strategy_id: plazaId(strategy),
    name,
    display_name: name,
    icon_light,
    icon_dark,
    engine: isMartingale(strategy) ? 'martingale' : 'signal',
    mode: strategy.method.type,
    mode_description: description,
    symbol: strategy.coin.pair,
    timeframe: strategy.method.timeframe,
    uses,
    labels: labels.map((label, i) => ({ ...label, sort_order: i, ...categoryOf(label.code) })),
    exit_display: exitDisplayOf(strategy),
    params: paramsOf(strategy),
    metrics: {
      source: 'bg_backtest',
      updated_at_ms: Math.floor(Date.now() / 3600_000) * 3600_000,
      groups: own ? ['backtest', 'live'] : ['backtest'],
      ...(own && { live: liveFigures(tradesOfInstance(own)) }),
      highlights: {
        win_rate: figures.win_rate,
        max_drawdown_pct: figures.max_drawdown,
        profit_factor: figures.profit_factor,
        short_ratio: figures.short_ratio,
        avg_hold_minutes: figures.avg_hold_minutes,
        net_of_fees_return_pct: figures.total_return,
        total_trades: figures.total_trades,
      },
      backtest: backtestOf(strategy),
    },
    user_run_status: own ? RUN_WORDS[own.status] : null,
    user_run_instance_id: own?.id ?? null,
    is_recommended: qualityOf(strategy) > 1,
    is_featured: strategy.users > 1000,
  }
}

/**
 * Zero means that no such exit is set, and becomes null instead of a text with zeros.
 */
const percentText = (percent: number) => (percent ? decimal(percent, 2) : null)

/** In percent of the margin, together with the price move that this takes. */
function exitDisplayOf(strategy: LibraryStrategy) {
  // Leverage turns a return on margin into a price move: a take profit of 20 percent at leverage
  // 10 needs the price to move 2 percent. An exit of zero stays zero after the division, so both
  // of its fields are null.
  const { takeProfit, stopLoss } = exitsWith(strategy)
  return {
    take_profit_roe_pct: percentText(takeProfit),
    stop_loss_roe_pct: percentText(stopLoss),
    take_profit_price_pct: percentText(takeProfit / strategy.edition.leverage),
    stop_loss_price_pct: percentText(stopLoss / strategy.edition.leverage),
    note: '',
  }
}

/** What the user's own run has earned. */
function liveFigures(trades: InstanceTrade[]) {
  // Open trades are left out, so the count and the gain change when a trade closes and not with
  // the market.
  const closed = trades.filter((trade) => !trade.open)
  return { total_trades: closed.length, net_pnl: round(pnlOf(closed)), updated_at_ms: Date.now() }
}

/**
 * Each entry gives the number to compare by. The direction is applied in plaza, where the highest
 * comes first unless the call asks for ascending order, and that holds for the drawdown too.
 */
const SORTS: Record<string, (strategy: LibraryStrategy) => number> = {
  default: qualityOf,
  total_return: (it) => libraryFigures(it).total_return,
  win_rate: (it) => libraryFigures(it).win_rate,
  max_drawdown: (it) => libraryFigures(it).max_drawdown,
  total_trades: (it) => libraryFigures(it).total_trades,
  listed_at: (it) => Date.parse(it.createdAt),
}

function plaza(call: Call) {
  const wanted = (name: string) => call.query.get(name)?.trim() ?? ''
  // A missing or unknown sort_by ends at the same default function, which the comparison by
  // identity further down relies on.
  const sort = SORTS[wanted('sort_by') || 'default'] ?? SORTS.default
  const turn = wanted('sort_order') === 'asc' ? 1 : -1
  const keyword = wanted('keyword').toLowerCase()
  const sorted = listedInPlaza(call).sort((a, b) => (sort(a) - sort(b)) * turn)
  const copies = instancesOf(call).map((it) => ({ templateId: it.strategy.id, createdAt: it.createdAt }))
  // Just the default order is regrouped, with new strategies and suited ones brought forward; the
  // user's instances count as copies for this. An order that the user chose stays strictly by its
  // figure. The two flattening steps undo the nesting of the groups.
  const inOrder =
    sort === SORTS.default
      ? newOnesFirst(sorted, copies)
          .flatMap((it) => suitedFirst(call, it))
          .flat()
      : sorted
  const rows = inOrder.map((it) => plazaRow(call, it))
  // Filters finished rows, since the boards and the label categories exist only there. The
  // conditions add up, and an empty parameter lets all rows pass. The keyword is matched in lower
  // case against name and symbol joined by a space.
  const found = rows.filter(
    (row) =>
      (wanted('board') !== 'recommended' || row.is_recommended) &&
      (wanted('board') !== 'featured' || row.is_featured) &&
      (!keyword || `${row.name} ${row.symbol}`.toLowerCase().includes(keyword)) &&
      (!wanted('symbol') || row.symbol === wanted('symbol')) &&
      (!wanted('timeframe') || row.timeframe === wanted('timeframe')) &&
      (!wanted('mode') || row.mode === wanted('mode')) &&
      (!wanted('label') || row.labels.some((label) => label.code === wanted('label'))) &&
      (!wanted('category') || row.labels.some((label) => label.category_code === wanted('category'))),
  )
  const page = pageOf(call, found)
  // The featured board is wrapped once more than the others, so its clients find the page one
  // level deeper.
  return wanted('board') === 'featured' ? new InResult(page) : page
}

const MIN_TRADES = 10

type Figures = ReturnType<typeof figuresOfLast>

/** By ranking: its figure, and what puts a strategy in front. */
const RANKINGS: Record<string, { label: Text; value: (it: Figures) => number; turn?: -1 }> = {
  return: { label: ['收益率', 'Return'], value: (it) => it.gross_return },
  low_drawdown: { label: ['最大回撤', 'Drawdown'], value: (it) => it.max_drawdown, turn: -1 },
  win_rate: { label: ['胜率', 'Win rate'], value: (it) => it.win_rate },
}

/** All figures of a ranking are from its period. */
function rankings(call: Call) {
  const tab = call.query.get('tab') ?? ''
  // The tab return_3d has no entry of its own: it falls back to the ranking by return, and the
  // next line shortens its period to 3 days. Other tabs cover 7 days.
  const { label, value, turn = 1 } = RANKINGS[tab] ?? RANKINGS.return
  const days = tab === 'return_3d' ? 3 : 7
  // Strategies with fewer than 10 trades in the period drop out before the cut, so they take no
  // places. Drawdown turns the order round: for 4 and 9 the comparison gives (9 - 4) * -1 = -5,
  // which puts 4 first.
  const ranked = listedInPlaza(call)
    .map((strategy) => ({ strategy, figures: figuresOfLast(days, strategy) }))
    .filter(({ figures }) => figures.total_trades >= MIN_TRADES)
    .sort((a, b) => (value(b.figures) - value(a.figures)) * turn)
    .slice(0, limitOf(call, 20, 50))
  return {
    label: call.say(label),
    window_label: call.say([`近 ${days} 天`, `Last ${days} days`]),
    min_trades: MIN_TRADES,
    updated_at_ms: Date.now(),
    basis_note: call.say([
      '数据来自回测；收益率未扣手续费，净收益率已扣',
      'From backtests. Returns are before fees, net returns after them.',
    ]),
    items: ranked.map(({ strategy, figures }, i) => {
      // Only descriptive fields are taken from the plaza row. Its metrics come from other figures
      // than those of the ranking's period and would not match the order shown.
      const { bg_strategy_id, name, symbol, timeframe, labels } = plazaRow(call, strategy)
      return {
        bg_strategy_id,
        rank: i + 1,
        name,
        symbol,
        timeframe,
        labels,
        primary: { label: call.say(label), value: String(value(figures)), unit: 'pct' },
        secondary: {
          trades: figures.total_trades,
          win_rate: figures.win_rate,
          max_drawdown_pct: figures.max_drawdown,
          profit_factor: figures.profit_factor,
          net_return_pct: figures.total_return,
        },
      }
    }),
  }
}

const catalogue = (call: Call) => {
  // Labels refer to categories by position plus one, the same count that gives the categories
  // their ids. The first group has id 1, and a label whose group is not found gets 0.
  const groups = Object.entries(GROUPS)
  return {
    symbols: [...new Set(plazaStrategies.map((strategy) => strategy.coin.pair))],
    timeframes: TIMEFRAMES,
    modes: LABELS.filter((label) => label.group === 'strategy_type').map(({ code, name }) => ({
      mode: code,
      name: call.say(name),
    })),
    ...(scenarioOf(call.world).catalogues === 'full' && {
      label_categories: groups.map(([code, name], i) => ({
        id: i + 1,
        code,
        name: name[0],
        name_en: name[1],
      })),
      labels: LABELS.map((label) => ({
        ...labelRow(label.code),
        category_id: groups.findIndex(([code]) => code === label.group) + 1,
      })),
    }),
  }
}

function runtimeOptions(call: Call) {
  const strategy = listedStrategy(call)
  // The symbol asked for replaces the strategy's own pair, and both the default values and the
  // leverage limit then follow it.
  const symbol = call.query.get('symbol') ?? strategy.coin.pair
  const leverage = call.query.get('leverage')
  return {
    symbols: coins.map((coin) => coin.pair),
    timeframes: TIMEFRAMES,
    current_symbol: symbol,
    current_timeframe: strategy.method.timeframe,
    default_config: {
      values: startDefaults(strategy, { symbol, leverage }),
      leverage_limits: { min_leverage: 1, max_leverage: highestLeverage(symbol) },
    },
  }
}

/** What the reply to a launch says about the start. */
function startAfter(call: Call, { id }: Instance) {
  // Only an explicit false switches the start off; a body without auto_start goes on to the
  // scenario.
  if (call.body.auto_start === false) {
    return { ok: false, requested: false, reason: 'AUTO_START_DISABLED', msg: '' }
  }
  const outcome = scenarioOf(call.world).launch
  // Null makes launch leave out the start part altogether, and the instance is not enabled.
  if (outcome === 'silent') return null
  if (outcome === 'created') {
    return {
      ok: false,
      requested: false,
      reason: 'RUNNER_BUSY',
      msg: call.say(['执行器繁忙', 'The runner is busy']),
    }
  }
  const text = call.say(['交易所暂未响应', 'The exchange does not answer'])
  // Here the start was requested in either case, unlike above, where the runner never got that
  // far.
  return outcome === 'failed'
    ? { ok: false, requested: true, reason: 'START_FAILED', msg: `${text} (${id})` }
    : { ok: true, requested: true, reason: '', msg: '' }
}

/**
 * Strategy, account and payload are checked before the instance is added, so a refused launch
 * leaves none behind. A start that fails later does not undo it: the instance remains, and the
 * reply carries it along with the reason.
 */
function launch(call: Call) {
  const strategy = listedStrategy(call)
  const account = tradingAccount(call, call.body.credential_id)
  // Looks for the key and not its value, so even a null under one of these names is refused.
  const foreign = ['venue', 'strategy', 'context_bars'].find((key) => key in call.body)
  if (foreign) throw refuseFor('LAUNCH_PAYLOAD_INVALID', ['启动参数无效', `${foreign} cannot be set here`])
  const instance = addInstance(call, strategy, account.id, call.body)
  record(call, 'instance.create', 'instance', instance.id)
  const start = startAfter(call, instance)
  // Enabling comes before the row is built, so the reply describes the instance as it is after the
  // start.
  if (start?.ok) enable(call, instance)
  return { instance: instanceRow(call, instance), ...(start && { start }) }
}

const S = '/api/bg/v1/strategies'

/**
 * Rankings and catalog have the same path shape as a strategy id. They stand ahead of it, because
 * a router that takes the first match would otherwise read them as ids.
 */
export const bitgetPlazaCalls = [
  get(S, 'required', plaza),
  get(`${S}/rankings`, 'required', rankings),
  get(`${S}/catalog`, 'required', catalogue),
  get(`${S}/{id}`, 'required', (call) => plazaRow(call, listedStrategy(call))),
  get(`${S}/{id}/runtime-options`, 'required', runtimeOptions),
  post(`${S}/{id}/start`, 'required', launch),
]
