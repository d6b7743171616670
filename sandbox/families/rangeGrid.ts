/*
 * Creates, shows, edits, tests and starts range grids. A profile from a request is checked by
 * `readProfile` and turned into full strategy settings by `settingsOf`, while `profileOf` takes it
 * out of stored settings again. The id in a path may name a library template: reading falls back
 * to the template as long as the caller has no copy, whereas saving and starting go through
 * `keptGrid`, which makes one. The ledger hands out a hash of the profile, and a save that returns
 * an outdated hash is refused.
 */
import { createHash } from 'node:crypto'
import { Refusal, type Call, type Fields } from '../call.ts'
import { RANGE_GRID, RANGE_GRID_SYMBOLS } from '../data/grids.ts'
import { textOf } from '../fields.ts'
import { priceOf, findCoin } from '../market/coins.ts'
import { get, post, put } from '../router.ts'
import {
  addOwn,
  ownStrategies,
  ownStrategy,
  startRun,
  tradesOf,
  type OwnStrategy,
} from '../strategies/own.ts'
import { findTemplate } from '../strategies/marketplace.ts'
import { gridSettings, isRangeGrid, type GridProfile } from '../strategies/rangeGrid.ts'
import { DEFAULT_SETTINGS, type Settings } from '../strategies/settings.ts'
import { connectedAccount } from '../strategies/wallet.ts'
import { decimal, pnlOf } from '../trading/figures.ts'
import { testRange, type Bar } from '../trading/rangeBacktest.ts'
import { checkStart } from './strategyRuns.ts'

/**
 * The hash depends on the order of keys, because `JSON.stringify` keeps it. `readProfile` and
 * `profileOf` both build the account first and the symbols second, which keeps their hashes
 * comparable.
 */
const hashOf = (profile: unknown) =>
  createHash('sha256').update(JSON.stringify(profile)).digest('hex').slice(0, 16)

function readProfile(value: unknown): GridProfile {
  // The cast checks nothing at run time, so the value may still be missing or have another shape
  // until the tests below have passed.
  const profile = value as Partial<GridProfile> | undefined
  const symbols = Object.keys(profile?.symbols ?? {})
  // Refuses a missing account as well as zero or several symbols. Other functions here rely on
  // this when they read only the first entry of `symbols`.
  if (!profile?.account || !profile.symbols || symbols.length !== 1) {
    throw new Refusal(['网格配置须包含一个交易对', 'A grid runs exactly one symbol'], { code: 422 })
  }
  if (!RANGE_GRID_SYMBOLS.includes(symbols[0]))
    throw new Refusal(['不支持的交易对', 'Unknown symbol'], { code: 422 })
  // Written as a negated comparison so that NaN is refused too: a missing limit or one like 'abc'
  // becomes NaN, which is not above 0.
  if (!(Number(profile.account.margin_limit) > 0)) {
    throw new Refusal(['共享保证金上限须大于 0', 'The margin limit must be above 0'], { code: 422 })
  }
  // Only these two parts are kept; further keys of the request are dropped and don't affect the
  // hash.
  return { account: profile.account, symbols: profile.symbols }
}

/**
 * The grid's values come last and so win over the defaults.
 */
const settingsOf = (profile: GridProfile): Settings => ({ ...DEFAULT_SETTINGS, ...gridSettings(profile) })

/** The profile of a grid. Refuses strategies of other kinds. */
function profileOf(settings: Settings): GridProfile {
  // The kind is tested before the cast below, since `martingale_config` says nothing by itself
  // about which kind of strategy it belongs to.
  if (!isRangeGrid(settings)) throw new Refusal(['该策略不是区间网格', 'This strategy is no range grid'])
  const { account, symbols } = settings.martingale_config as GridProfile
  return { account, symbols }
}

/** The grid that a call names. For one from the library, that is the caller's copy, which may not exist yet. */
function gridOf(call: Call): { strategy?: OwnStrategy; profile: GridProfile } {
  const template = findTemplate(call, call.params.id)
  // For a template, the caller's copy is recognised by its `templateId`, and finding none is no
  // error. Any other id must be one of the caller's own strategies.
  const strategy = template
    ? ownStrategies(call.world, call.user.id).find((own) => own.templateId === template.id)
    : ownStrategy(call)
  // The copy's settings go first, so the caller's edits hide those of the template. One of the two
  // is present: without a template, `ownStrategy` has supplied the strategy.
  const settings = strategy?.settings ?? template?.settings
  return { strategy, profile: profileOf(settings!) }
}

/** The caller's own grid, copied from the library if necessary. */
function keptGrid(call: Call): OwnStrategy {
  // Going through `gridOf` first refuses a template of another kind before it is copied. It also
  // finds an earlier copy, so repeated calls don't add a second one.
  const { strategy } = gridOf(call)
  const template = findTemplate(call, call.params.id)
  if (strategy || !template) return strategy ?? ownStrategy(call)
  const { name, about, id, settings } = template
  return addOwn(call, { name, about, settings, templateId: id })
}

function create(call: Call) {
  const profile = readProfile(call.body.profile)
  const name = textOf(call.body, 'name')
  if (!name || name.length > 50)
    throw new Refusal(['名称须为1-50个字符', 'The name must have 1 to 50 characters'])
  const settings = settingsOf(profile)
  // Sending the same name and settings again returns the existing strategy with `created` false,
  // so a repeated request makes no duplicate. The first text of the name is enough to compare, as
  // both languages get the same one below.
  const same = ownStrategies(call.world, call.user.id).find(
    (own) => own.name[0] === name && hashOf(own.settings) === hashOf(settings),
  )
  const strategy = same ?? addOwn(call, { name: [name, name], settings })
  return { strategy_id: strategy.id, created: !same }
}

/** A number of coins as the books have it: in contracts. */
function quantityOf(coins: number, { instrument }: Fields) {
  // Without an instrument or a contract size, one contract is one coin. With a size of 0.01, 0.5
  // coins are 50 contracts, and `decimal` gets 2 instead of 4.
  const contract = Number((instrument as Fields | undefined)?.contract_size ?? 1)
  return decimal(coins / contract, contract < 1 ? 2 : 4)
}

function ledger(call: Call) {
  const { strategy, profile } = gridOf(call)
  const [[symbol, settings]] = Object.entries(profile.symbols)
  // A template that the caller hasn't copied has no trades, so both legs are still listed, with
  // zero amounts and the state NOT_STARTED.
  const trades = strategy ? tradesOf(strategy) : []
  const coin = findCoin(symbol)
  const legs = (['long', 'short'] as const).map((side) => {
    const own = trades.filter((trade) => trade.side === side)
    // A leg shows one open position, the first that is found on its side.
    const open = own.find((trade) => trade.open)
    const closed = own.filter((trade) => !trade.open)
    // Half of this sum is reported as entry fees and half as closing fees: 3 gives 1.5 and 1.5.
    // The fee of a trade that is still open isn't included.
    const fees = closed.reduce((sum, trade) => sum + trade.fee, 0)
    // The state is ACTIVE with an open trade, EMPTY if the strategy has run but holds nothing on
    // this side, and NOT_STARTED if it has no runs.
    return {
      symbol,
      side: side.toUpperCase(),
      state: open ? 'ACTIVE' : strategy?.runs.length ? 'EMPTY' : 'NOT_STARTED',
      regime: strategy?.status === 'active' ? 'RANGE' : null,
      remaining: quantityOf(open?.size ?? 0, settings),
      average_price: String(open?.entryPrice ?? 0),
      realized_gross: decimal(closed.reduce((sum, trade) => sum + trade.gross, 0)),
      realized_net_total: decimal(pnlOf(closed)),
      closed_notional: decimal(
        closed.reduce((sum, trade) => sum + trade.size * trade.exitPrice, 0),
        2,
      ),
      total_entry_fees: decimal(fees / 2),
      closing_fees: decimal(fees / 2),
      funding: '0',
      tranches: [],
      venue_state: open ? 'VERIFIED' : 'NOT_VERIFIED',
      venue_remaining: quantityOf(open?.size ?? 0, settings),
    }
  })
  // The summary spans both sides. Realized figures and fees come from closed trades, and the
  // unrealized one from open trades only.
  const closed = trades.filter((trade) => !trade.open)
  return {
    profile,
    config_hash: hashOf(profile),
    last_price: coin ? priceOf(coin) : null,
    legs,
    summary: {
      realized_net: decimal(pnlOf(closed)),
      closed_notional: decimal(
        closed.reduce((sum, trade) => sum + trade.size * trade.exitPrice, 0),
        2,
      ),
      total_fees: decimal(closed.reduce((sum, trade) => sum + trade.fee, 0)),
      marked_net_unrealized: decimal(pnlOf(trades.filter((trade) => trade.open))),
    },
  }
}

function save(call: Call) {
  // Read before anything is stored, because both the conflict check and the final comparison need
  // the old profile.
  const before = gridOf(call).profile
  const expected = textOf(call.body, 'expected_config_hash')
  // Guards against overwriting a change made elsewhere since the caller loaded the grid. A request
  // without a hash skips the check.
  if (expected && expected !== hashOf(before)) {
    throw new Refusal(
      ['配置已在别处修改，请刷新后重试', 'The settings were changed elsewhere. Reload and try again.'],
      {
        code: 409,
      },
    )
  }
  // Checked before `keptGrid` runs, so a refused profile doesn't leave a fresh copy behind.
  const profile = readProfile(call.body.profile)
  // Replaces the whole settings object instead of editing it, which leaves the settings of the
  // template untouched.
  keptGrid(call).settings = settingsOf(profile)
  // Who sends the settings as they were knows them.
  return hashOf(profile) === hashOf(before) ? {} : { profile, config_hash: hashOf(profile) }
}

function readiness(call: Call) {
  // The result isn't needed; the call refuses ids that name no range grid.
  gridOf(call)
  const account = connectedAccount(call)
  const blockers = account ? [] : ['exchange_account_missing']
  return {
    ready: !blockers.length,
    blockers,
    startup_phases: account ? ['account_snapshot', 'position_snapshot'] : [],
  }
}

function start(call: Call) {
  // The copy is made before the checks, so it remains even if one of them refuses the start.
  const strategy = keptGrid(call)
  const { available, total } = checkStart(call, strategy.settings)
  const { min_available } = profileOf(strategy.settings).account
  // A balance equal to the minimum is enough. If the profile has no minimum, the comparison is
  // with NaN and lets the start through.
  if (available < Number(min_available)) {
    throw new Refusal(['可用余额低于最低要求', 'The available balance is below the minimum'])
  }
  // The run gets the total balance, although the check above looks at the available part.
  startRun(strategy, total)
  return { id: strategy.id, status: strategy.status }
}

const FULL_EVIDENCE = ['events', 'instruments', 'funding']

/** Runs the grid on the candles that the user has sent. */
function backtest(call: Call) {
  const [settings] = Object.values(gridOf(call).profile.symbols)
  const bars = readBars(call.body.bars)
  const rules = (settings.rules ?? {}) as Fields
  const result = testRange(bars, {
    notional: Number(settings.entry_notional),
    leverage: Number(settings.leverage),
    feeRate: Number(settings.fee_rate),
    entryInset: Number(rules.entry_inset),
    exitInset: Number(rules.exit_inset),
    maxLoss: Number(rules.max_cycle_loss),
    window: Number(rules.active_bars),
  })
  // Only the presence of the keys in the request counts. It changes the label of the result, not
  // the calculation, which uses the candles alone.
  const isFull = FULL_EVIDENCE.every((name) => name in call.body)
  return {
    evidence_level: call.say(isFull ? ['完整证据', 'Full evidence'] : ['仅K线', 'Candles only']),
    realized_net: decimal(result.net),
    marked_net_unrealized: decimal(result.open),
    total_fees: decimal(result.fees),
    orders_created: result.orders,
    closed_cycles: result.cycles,
    max_margin: decimal(result.margin, 2),
  }
}

function readBars(value: unknown): Bar[] {
  // Anything but an array becomes an empty list and is then refused for its length.
  const rows = Array.isArray(value) ? (value as Fields[]) : []
  const bars = rows.map(({ high, low, close }) => ({
    high: Number(high),
    low: Number(low),
    close: Number(close),
  }))
  // Each close must lie between a positive low and the high: high 105, low 99 and close 106 is
  // refused. A missing or unreadable number is NaN and fails the comparisons as well.
  if (bars.length < 20 || !bars.every(({ high, low, close }) => low > 0 && low <= close && close <= high)) {
    throw new Refusal(
      [
        '证据中的 bars 至少需要 20 根K线，含 high、low、close',
        'bars must have 20 candles with high, low and close',
      ],
      { code: 422 },
    )
  }
  return bars
}

const S = '/api/v1/strategies'

export const rangeGridCalls = [
  get(`${S}/range-grid/defaults`, 'required', () => ({
    profile: RANGE_GRID,
    supported_symbols: RANGE_GRID_SYMBOLS,
  })),
  post(`${S}/range-grid`, 'required', create),
  get(`${S}/{id}/range-grid`, 'required', ledger),
  put(`${S}/{id}/range-grid`, 'required', save),
  get(`${S}/{id}/range-grid/readiness`, 'required', readiness),
  post(`${S}/{id}/range-grid/backtest`, 'required', backtest),
  post(`${S}/{id}/range-grid/start`, 'required', start),
]
