/*
 * Creates, edits, starts, pauses and removes the instances a user runs on the exchange, and sums
 * up their trades. A handler gets its instance from oneInstance and changes that object in place.
 * The status and the runs belong together: pausing ends the runs, and starting goes through
 * enable. Most changes write an audit entry after they succeed, and the reply is built from the
 * instance as it is then.
 */
import { accountsOf, tradingAccount } from '../bitget/accounts.ts'
import { record } from '../bitget/audit.ts'
import {
  allTrades,
  enable,
  findPlazaStrategy,
  instancesOf,
  oneInstance,
  removeInstance,
  requestFlatten,
  run,
  tradesOfInstance,
  type Instance,
} from '../bitget/instances.ts'
import { linkOf } from '../bitget/listing.ts'
import { addInstance, instanceRow, MOST_INSTANCES, readInstanceSettings } from '../bitget/rows.ts'
import { notFound, Refusal, type Call } from '../call.ts'
import { textOf } from '../fields.ts'
import { nowSeconds } from '../market/coins.ts'
import { pageOf } from '../paging.ts'
import { del, get, patch, post } from '../router.ts'
import { dayStart } from '../strategies/wallet.ts'
import { decimal, figuresOf, pnlOf, profitFactorState } from '../trading/figures.ts'
import { dealsOf, endRuns, isRunning, type RunTrade } from '../trading/runs.ts'
import { startAccount, startOptions } from '../bitget/startAccount.ts'
import { scenarioOf } from '../scenarios.ts'

/**
 * Open trades don't count, whatever they stand at; a trade that ended exactly at the start of the
 * day does.
 */
const todayPnl = (trades: RunTrade[]) => {
  const today = dayStart(nowSeconds())
  return decimal(pnlOf(trades.filter((trade) => !trade.open && trade.exitTime >= today)), 2)
}

/** An instance as it appears in the user's list. */
function mineRow(call: Call, instance: Instance) {
  // The row is used twice: spread into the result, where strategy is replaced by a name with
  // icons, and whole under instance.
  const row = instanceRow(call, instance)
  const trades = tradesOfInstance(instance)
  const open = trades.filter((trade) => trade.open)
  const closed = trades.filter((trade) => !trade.open)
  const { win_trades, lose_trades, win_rate, profit_factor } = figuresOf(closed, 1000, nowSeconds())
  // Deal times are in seconds and the reply wants ms, hence the factor 1000 below. The check of
  // the length there is needed because Math.max of nothing is -Infinity.
  const fills = trades.flatMap((trade) => dealsOf(trade).map((deal) => deal.time))
  const icon = `/api/pictures/coins/${instance.strategy.coin.symbol}.svg`
  return {
    ...row,
    strategy: { name: row.name, icon_light: icon, icon_dark: icon },
    strategy_link: linkOf(call, instance),
    today: { net_pnl: todayPnl(trades) },
    positions: {
      state: open.length ? 'open' : 'flat',
      attribution: 'instance_ledger',
      count: open.length,
      margin_usdt: decimal(
        open.reduce((sum, trade) => sum + trade.margin, 0),
        2,
      ),
      unrealized_pnl_usdt: decimal(pnlOf(open), 2),
    },
    win_rate: closed.length ? String(win_rate) : '',
    payoff_ratio: String(profit_factor),
    payoff_ratio_state: profitFactorState(win_trades, lose_trades),
    last_trade_at_ms: fills.length ? Math.max(...fills) * 1000 : null,
    instance: row,
  }
}

function mine(call: Call) {
  const status = call.query.get('status')
  const keyword = call.query.get('keyword')?.trim().toLowerCase() ?? ''
  // Rows are built before the filter because it reads the name from them, and filtered before
  // paging so that pages and totals fit the search. Without a keyword everything matches, as each
  // text contains the empty one.
  const rows = instancesOf(call)
    .map((instance) => mineRow(call, instance))
    .filter(
      (row) =>
        (!status || row.status === status) &&
        `${row.name} ${row.bg_strategy_id}`.toLowerCase().includes(keyword),
    )
  return { ...pageOf(call, rows), errors: [] }
}

function mineOverview(call: Call) {
  const trades = allTrades(call)
  const open = trades.filter((trade) => trade.open)
  // Counts only enabled instances as running, while the trades are those of all instances, paused
  // ones included.
  return {
    running_instances: instancesOf(call).filter((instance) => instance.status === 'enabled').length,
    today: { net_pnl: todayPnl(trades) },
    positions: { count: open.length, state: open.length ? 'open' : 'flat' },
    errors: [],
  }
}

function businessOverview(call: Call) {
  const own = instancesOf(call)
  return {
    counts: {
      accounts: accountsOf(call).length,
      instances: own.length,
      running_instances: own.filter((instance) => instance.status === 'enabled').length,
    },
    instances: own.map((instance) => instanceRow(call, instance)),
  }
}

function create(call: Call) {
  // The strategy can be named in either field; bg_strategy_id wins if both are filled.
  const strategy = findPlazaStrategy(textOf(call.body, 'bg_strategy_id') || textOf(call.body, 'strategy'))
  if (!strategy) throw notFound(['策略不存在', 'There is no such strategy'])
  // tradingAccount is evaluated before addInstance is called, so a refused account leaves no
  // instance behind.
  const instance = addInstance(call, strategy, tradingAccount(call, call.body.credential_id).id, call.body)
  record(call, 'instance.create', 'instance', instance.id)
  return instanceRow(call, instance)
}

/** New settings apply from now on, and a running instance continues with them. */
function change(call: Call, instance: Instance) {
  if (call.body.credential_id) instance.credentialId = tradingAccount(call, call.body.credential_id).id
  instance.settings = readInstanceSettings(call.body, instance.settings)
  record(call, 'instance.update', 'instance', instance.id)
  // An instance that isn't running just keeps the new settings for its next start.
  if (!isRunning(instance)) return
  // The old run has to end before the next begins, or the instance would have two at once, one of
  // them with the old settings.
  endRuns(instance)
  run(call, instance)
}

function editApply(call: Call) {
  const instance = oneInstance(call)
  // Noted before anything changes, since pause overwrites the status that the steps below depend
  // on.
  const running = instance.status === 'enabled'
  const resume = call.query.get('resume') !== 'false'
  // In this scenario the edit stops halfway: the instance is paused, its settings stay as they
  // were, and the reply says which step failed.
  if (running && scenarioOf(call.world).edit === 'stuck') {
    pause(instance)
    const reason = call.say(['交易所暂时拒绝修改', 'The exchange refuses changes for now'])
    const steps = [
      { ok: true, step: 'pause', reason: '' },
      { ok: false, step: 'update', reason },
    ]
    return { ok: false, steps, note: '', instance: instanceRow(call, instance) }
  }
  change(call, instance)
  if (running && !resume) pause(instance)
  // A report for the client, not a plan: change has already done the work. A running instance
  // gives pause, update and resume, or the first two with resume=false; one that wasn't running
  // gives update alone.
  const steps = [running && 'pause', 'update', running && resume && 'resume'].filter(Boolean)
  return {
    ok: true,
    steps: steps.map((step) => ({ ok: true, step, reason: '' })),
    note: '',
    instance: instanceRow(call, instance),
  }
}

function pause(instance: Instance) {
  endRuns(instance)
  instance.status = 'paused'
}

function stop(instance: Instance) {
  // pause sets the status to "paused", so "stopped" has to be written after it.
  pause(instance)
  instance.status = 'stopped'
}

/**
 * Serves both start and resume. The account is settled and stored first, because enable works with
 * the instance as it then is.
 */
function start(call: Call, instance: Instance) {
  instance.credentialId = startAccount(call, instance).id
  enable(call, instance)
}

function closeAll(call: Call, instance: Instance) {
  // Called only for its refusal: the result isn't used, and if it throws, no closing is requested.
  tradingAccount(call, instance.credentialId)
  requestFlatten(call, instance)
}

/**
 * Wraps a deed with what all of them share: finding the instance, the audit entry and the reply. A
 * deed that throws leaves no entry. The name "pause" is recorded as "instance.pause".
 */
const action = (name: string, deed: (call: Call, instance: Instance) => void) => (call: Call) => {
  const instance = oneInstance(call)
  deed(call, instance)
  record(call, `instance.${name}`, 'instance', instance.id)
  return { ok: true, ...instanceRow(call, instance) }
}

function remove(call: Call) {
  const instance = oneInstance(call)
  // Paused and stopped instances can both be removed; only an enabled one has to be paused first.
  if (instance.status === 'enabled') throw new Refusal(['请先暂停策略', 'Pause the strategy first'])
  removeInstance(call, instance)
  record(call, 'instance.delete', 'instance', instance.id)
  return { success: true }
}

function pauseAll(call: Call) {
  const credential = call.query.get('credential_id')
  // Ids are compared as text because the query has no numbers. Without credential_id every enabled
  // instance is paused, and the reply counts only those that were running.
  const running = instancesOf(call).filter(
    (instance) =>
      instance.status === 'enabled' && (!credential || String(instance.credentialId) === credential),
  )
  for (const instance of running) pause(instance)
  return { paused: running.length }
}

const I = '/api/bg/v1/instances'

export const bitgetInstanceCalls = [
  get('/api/bg/v1/strategies/mine', 'required', mine),
  get('/api/bg/v1/strategies/mine/overview', 'required', mineOverview),
  get('/api/bg/v1/overview', 'required', businessOverview),
  get(`${I}/quota`, 'required', (call) => {
    const current = instancesOf(call).length
    return { kind: 'instances', limit: MOST_INSTANCES, current, remaining: MOST_INSTANCES - current }
  }),
  get(I, 'required', (call) => ({ items: instancesOf(call).map((instance) => instanceRow(call, instance)) })),
  post(I, 'required', create),
  post(`${I}/pause-all`, 'required', pauseAll),
  get(`${I}/{id}`, 'required', (call) => instanceRow(call, oneInstance(call))),
  patch(`${I}/{id}`, 'required', (call) => {
    // Applies the same change as edit-apply, but ignores resume and reports no steps: a running
    // instance simply runs on.
    const instance = oneInstance(call)
    change(call, instance)
    return instanceRow(call, instance)
  }),
  del(`${I}/{id}`, 'required', remove),
  post(`${I}/{id}/edit-apply`, 'required', editApply),
  post(`${I}/{id}/start`, 'required', action('start', start)),
  post(`${I}/{id}/resume`, 'required', action('resume', start)),
  post(
    `${I}/{id}/pause`,
    'required',
    action('pause', (_, instance) => pause(instance)),
  ),
  post(
    `${I}/{id}/stop`,
    'required',
    action('stop', (_, instance) => stop(instance)),
  ),
  post(`${I}/{id}/close-positions`, 'required', action('close_positions', closeAll)),
  get(`${I}/{id}/start-options`, 'required', startOptions),
]
