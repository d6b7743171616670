import { DEMO_ID } from '../accounts.ts'
import { notFound, Refusal, type Call, type Text } from '../call.ts'
import { MARTINGALE, RANGE_GRID } from '../data/grids.ts'
import { nowSeconds } from '../market/coins.ts'
import { HOUR } from '../market/series.ts'
import {
  beginRun,
  endRuns,
  flatten,
  isRunning,
  tradesOfRuns,
  type Runner,
  type RunTrade,
} from '../trading/runs.ts'
import { sampleDay } from '../trading/history.ts'
import { worldState, type World } from '../world.ts'
import { officialStrategies } from './library.ts'
import { entriesOf } from './martingale.ts'
import { gridBudget, gridSettings } from './rangeGrid.ts'
import { DEFAULT_SETTINGS, librarySettings, marginOf, planOf, type Settings } from './settings.ts'

export type RunStatus = 'draft' | 'active' | 'paused' | 'stopped'

export interface LogLine {
  time: number
  event: string
  message: Text
  level: 'info' | 'warning' | 'error'
}

/** A strategy of a user. */
export interface OwnStrategy extends Runner {
  id: string
  ownerId: string
  name: Text
  about: Text
  settings: Settings
  source: string
  /** The library strategy that it copies. */
  templateId: string | null
  status: RunStatus
  log: LogLine[]
  /** What the account was worth when it started last. Shares refer to this. */
  equity?: number
  createdAt: number
  updatedAt: number
  isDeleted?: true
}

export interface OwnTrade extends RunTrade {
  strategy: OwnStrategy
}

interface Shelf {
  strategies: Map<string, OwnStrategy>
  lastId: number
  deleted: OwnStrategy[]
}

export function note(strategy: OwnStrategy, event: string, message: Text, time = nowSeconds()) {
  strategy.log.push({ time, event, message, level: event === 'order_failed' ? 'error' : 'info' })
}

function add(shelf: Shelf, ownerId: string, given: Partial<OwnStrategy>): OwnStrategy {
  shelf.lastId += 1
  const now = nowSeconds()
  const strategy: OwnStrategy = {
    id: String(shelf.lastId),
    ownerId,
    name: ['策略', 'Strategy'],
    about: ['', ''],
    settings: { ...DEFAULT_SETTINGS },
    source: 'user',
    templateId: null,
    status: 'draft',
    runs: [],
    flatAt: [],
    log: [],
    createdAt: now,
    updatedAt: now,
    ...given,
  }
  shelf.strategies.set(strategy.id, strategy)
  return strategy
}

/** The demo user's strategies: position in the library, status, and the days of the history on which they trade. */
const SAMPLES: [at: number, status: RunStatus, from?: number, to?: number][] = [
  [0, 'active', 8],
  [4, 'active', 21],
  [20, 'active', 50],
  [9, 'paused', 3, 55],
  [15, 'stopped', 0, 30],
  [13, 'draft'],
]

const SAMPLE_MARGIN = 400

/** Adds early, so that most of its cycles have several batches. */
const SAMPLE_LADDER = {
  ...MARTINGALE,
  batch_generation: { mode: 'explicit', costs: [100, 150, 220, 320] },
  add_thresholds_pct: [0.4, 1, 2],
  stop_loss_pct: 0.5,
}

/** The one that the demo user has shared with others. */
export const SHARED_SAMPLE_ID = '7009'

function runSample(strategy: OwnStrategy, from: number, to: number | null) {
  strategy.runs.push({ from, to, plan: planFor(strategy) })
  note(strategy, 'status_change', ['策略已启动', 'Strategy started'], from)
  if (to) note(strategy, 'status_change', ['策略已停止运行', 'Strategy no longer runs'], to)
}

function runAndClose(strategy: OwnStrategy, from: number, to: number) {
  runSample(strategy, from, to)
  strategy.flatAt.push(to)
}

const shelfOf = worldState<Shelf>(() => {
  const shelf: Shelf = { strategies: new Map(), lastId: 7000, deleted: [] }
  const now = nowSeconds()

  for (const [at, status, first, last] of SAMPLES) {
    const template = officialStrategies[at]
    const from = first === undefined ? now : sampleDay(first)
    const strategy = add(shelf, DEMO_ID, {
      name: template.name,
      about: template.about,
      settings: {
        ...librarySettings(template),
        initial_margin: SAMPLE_MARGIN,
        order_quantity_value: SAMPLE_MARGIN,
      },
      templateId: template.id,
      status,
      createdAt: from - 2 * HOUR,
      updatedAt: from,
    })
    if (last) runAndClose(strategy, from, sampleDay(last))
    else if (status === 'active') runSample(strategy, from, null)
  }
  const [eth, btc] = [officialStrategies[7], officialStrategies[0]]
  const ladder = add(shelf, DEMO_ID, {
    name: ['以太阶梯马丁', 'Ether Martingale Ladder'],
    about: [
      '价格逆向移动时分四档加仓，达到目标后整体止盈。',
      'Adds in four steps as price moves against it, and closes all at the target.',
    ],
    settings: {
      ...librarySettings(eth),
      leverage: 5,
      engine: 'martingale',
      martingale_config: SAMPLE_LADDER,
    },
    status: 'active',
    createdAt: sampleDay(43),
    updatedAt: sampleDay(44),
  })
  runSample(ladder, sampleDay(44), null)
  const grid = add(shelf, DEMO_ID, {
    name: ['BTC 区间网格', 'BTC Range Grid'],
    settings: {
      ...librarySettings(btc),
      ...gridSettings(RANGE_GRID),
    },
    status: 'paused',
    createdAt: sampleDay(46),
    updatedAt: now - 5 * HOUR,
  })
  runAndClose(grid, sampleDay(46), sampleDay(54))
  // It was paused today, right after its first entry, which is still open.
  const entered = Math.floor((now - 5 * HOUR) / (4 * HOUR)) * 4 * HOUR
  runSample(grid, entered, entered + HOUR)
  const shared = add(shelf, DEMO_ID, {
    id: SHARED_SAMPLE_ID,
    name: ['周末节奏', 'Weekend Rhythm'],
    about: [
      '我自己的小策略：周末成交清淡时低杠杆顺势，工作日休息。',
      'A small one of my own: follows quiet weekend trends at low leverage and rests during the week.',
    ],
    settings: {
      ...DEFAULT_SETTINGS,
      symbol: 'ATOM/USDT',
      timeframe: '1h',
      leverage: 3,
      exit_execution_mode: 'signal_close',
      label_ids: [1, 4],
    },
    status: 'paused',
    createdAt: sampleDay(1),
    updatedAt: sampleDay(53),
  })
  runAndClose(shared, sampleDay(2), sampleDay(53))
  return shelf
})

/** A user's strategies: running ones first, then by their last change. Of those made in one second, the newest first. */
export const ownStrategies = (world: World, userId: string) =>
  [...shelfOf(world).strategies.values()]
    .filter((it) => it.ownerId === userId)
    .sort(
      (a, b) =>
        Number(b.status === 'active') - Number(a.status === 'active') ||
        b.updatedAt - a.updatedAt ||
        Number(b.id) - Number(a.id),
    )

export const findOwn = (world: World, id: string) => shelfOf(world).strategies.get(id)

/** The strategy that a call names, if it is the caller's own. */
export function ownStrategy(call: Call, id = call.params.id): OwnStrategy {
  const strategy = findOwn(call.world, id)
  if (!strategy) throw notFound(['策略不存在', 'There is no such strategy'])
  if (strategy.ownerId !== call.visitor?.id)
    throw new Refusal(['当前操作没有权限', 'No permission'], { code: 20004 })
  return strategy
}

export const addOwn = (call: Call, given: Partial<OwnStrategy>) =>
  add(shelfOf(call.world), call.user.id, given)

const planFor = ({ id, settings, templateId, equity }: OwnStrategy) =>
  planOf(id, settings, templateId, equity)

export function startRun(strategy: OwnStrategy, equity: number) {
  strategy.equity = equity
  if (!isRunning(strategy)) note(strategy, 'status_change', ['策略已启动', 'Strategy started'])
  beginRun(strategy, planFor(strategy))
  strategy.status = 'active'
  strategy.updatedAt = nowSeconds()
}

/** Opens no more trades. Open positions stay open, unless the strategy is stopped for good. */
export function endRun(strategy: OwnStrategy, status: 'paused' | 'stopped') {
  endRuns(strategy)
  strategy.status = status
  strategy.updatedAt = nowSeconds()
  if (status === 'stopped') flatten(strategy)
  const paused = status === 'paused'
  note(
    strategy,
    'status_change',
    paused ? ['策略已暂停', 'Strategy paused'] : ['策略已停止', 'Strategy stopped'],
  )
}

export function saveSettings(strategy: OwnStrategy, settings: Settings) {
  strategy.settings = settings
  strategy.updatedAt = nowSeconds()
  note(strategy, 'config_update', ['策略配置已更新', 'Settings updated'])
  if (!isRunning(strategy)) return
  endRuns(strategy)
  beginRun(strategy, planFor(strategy))
}

/** Whether any of them has opened and closed a position. */
export const hasTraded = (strategies: OwnStrategy[]) =>
  strategies.some((strategy) => tradesOf(strategy).some((trade) => !trade.open))

export const tradesOf = (strategy: OwnStrategy, now = nowSeconds()): OwnTrade[] =>
  tradesOfRuns(strategy, now).map((trade) => ({ ...trade, strategy }))

/** The capital for its returns: enough for ten trades at once, with all that a martingale may add. */
export function capitalOf({ settings, equity }: Pick<OwnStrategy, 'settings' | 'equity'>): number {
  const entries = entriesOf(settings, equity).reduce((sum, entry) => sum + entry, 0)
  return gridBudget(settings) ?? (entries || marginOf(settings, equity) || 100) * 10
}

export const closedOnly = (trades: OwnTrade[]) => trades.filter((trade) => !trade.open)

/** Closes nothing: open positions stay on the account, and no strategy looks after them. */
export function removeOwn(world: World, strategy: OwnStrategy) {
  const { strategies, deleted } = shelfOf(world)
  endRuns(strategy)
  strategy.status = 'stopped'
  strategy.isDeleted = true
  strategies.delete(strategy.id)
  deleted.push(strategy)
}

/** They have earned or lost what they have, also after the user has deleted them. */
export const deletedStrategies = (world: World, userId: string) =>
  shelfOf(world).deleted.filter((strategy) => strategy.ownerId === userId)
