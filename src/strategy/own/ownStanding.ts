import { useWeexConnection } from '@/account/weexConnection'
import { isMissing } from '@/api/failure'
import { fieldsOf, readJson } from '@/api/fields'
import { inTime } from '@/api/inTime'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { fetchExitsAtWeex } from '@/strategy/performance/exitsAtWeex'
import { expectPositions, pnlNow, readPosition } from '@/strategy/performance/positions'
import { isBusy } from '@/strategy/record/busyCards'
import { isClosing } from '@/strategy/record/closing'
import { runStatusOf } from '@/strategy/record/fetchRunStatus'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { rangeGridCoins } from '@/strategy/record/rangeGridAmounts'
import { readStrategyKind } from '@/strategy/record/strategyKind'
import type { HeldPosition, Standing } from './openPositions'

/** In ms. What is open matters more than what waits to close it. */
const EXITS_WITHIN = 5000

/**
 * What one of the user's own strategies is doing and holds, according to the service's books; with `withExits`, also
 * what waits at WEEX to close that.
 */
export async function fetchOwnStanding(id: string, { withExits = false } = {}): Promise<Standing> {
  try {
    const row = unwrapData(await fetchStrategy(id))
    const status = await runStatusOf(id, row)
    const isGrid = readStrategyKind(row) === 'range-grid'
    const { lacksAccount } = useWeexConnection()
    const exits = withExits
      ? inTime(
          fetchExitsAtWeex({ id, name: fieldsOf(row).line('title', 'name', 'strategy_name') }),
          EXITS_WITHIN,
        ).catch(() => [])
      : undefined
    const { positions, pnl }: Held =
      status === 'draft'
        ? { positions: [], pnl: 0 }
        : await (isGrid ? fetchGridPositions(id) : fetchPositions(id, fieldsOf(row).line('symbol')))
    return {
      runs: status === 'active',
      positions,
      pnl,
      exits: positions?.length ? await exits : undefined,
      obstacle: lacksAccount ? 'strategy_open_no_account' : isGrid ? 'strategy_open_grid' : undefined,
      isUnsure: lacksAccount,
      // The answer may also be on its way, or being looked for. Until then, another tap would do nothing.
      isClosing: isClosing(id) || isBusy({ id }, 'close'),
    }
  } catch (error) {
    if (isMissing(error)) return { runs: false, positions: [] }
    throw error
  }
}

type Held = Pick<Standing, 'positions' | 'pnl'>

const isOpen = ({ size }: HeldPosition) => size !== 0

async function fetchPositions(id: string, symbol: string): Promise<Held> {
  const note = expectPositions(id)
  const reply = await strategyApi.getPerformance(id, { window: '7d' })
  const positions = reportedRows(unwrapData(reply))
    .map((row) => readPosition(row, symbol))
    .filter(isOpen)
  note(positions)
  return { positions, pnl: pnlNow(positions) }
}

/** A report leaves out the positions if there are none. Without its summary, a reply is no report. */
function reportedRows(report: unknown): unknown[] {
  const field = fieldsOf(report)
  const position = readJson(field.value('position') ?? {})
  const saysNone = isPlainObject(position) && fieldsOf(position).value('items') === undefined
  return saysNone && isPlainObject(field.value('summary')) ? [] : rowsOf(position, 'items')
}

/** Each side of a range grid has its own book. */
async function fetchGridPositions(id: string): Promise<Held> {
  const grid = unwrapData(await strategyApi.getRangeGrid(id))
  const profile = fieldsOf(grid).record('profile')
  const positions = rowsOf(grid, 'legs').map((leg) => {
    const field = fieldsOf(leg)
    // The exchange's own figure, if the service has compared its book with that.
    const isSeen = field.line('venue_state') !== 'NOT_VERIFIED'
    const contracts = field.number(...(isSeen ? ['venue_remaining', 'remaining'] : ['remaining']))
    return {
      ...readPosition(leg, ''),
      size: rangeGridCoins(profile, field.line('symbol'), contracts),
      entryPrice: field.number('average_price'),
    }
  })
  const pnl = fieldsOf(fieldsOf(grid).record('summary')).number('marked_net_unrealized')
  return { positions: positions.filter(isOpen), pnl }
}

/** Without a list, it isn't known what there is. */
function rowsOf(record: unknown, name: string): unknown[] {
  const rows = fieldsOf(record).value(name)
  if (!Array.isArray(rows)) throw new Error(`no ${name}`)
  return rows
}
