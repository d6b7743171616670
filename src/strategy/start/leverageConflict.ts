import { fieldsOf, readNumber } from '@/api/fields'
import { unwrapList } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { cleanMarketSymbol } from '@/market/pair'
import { confirm } from '@/platform/dialogs'

interface RunningStrategy {
  id: string
  name: string
  symbol: string
  leverage: string
}

/**
 * The user's running strategies on the same pair with another leverage. While one of them holds a position, the
 * exchange doesn't let the other open any. If the list can't be read, there is no conflict: that mustn't prevent a
 * start. A strategy that hasn't been created yet has no id.
 */
export async function findLeverageConflicts(
  strategyId: string,
  symbol: string,
  leverage: string,
): Promise<RunningStrategy[]> {
  const pair = cleanMarketSymbol(symbol)
  const wanted = plainLeverage(leverage)
  if (!pair || !wanted) return []
  const reply = await strategyApi.getMine({ page: 1, size: 200, status: 'active' }).catch(() => null)
  return unwrapList(reply)
    .map(readRunningStrategy)
    .filter(
      (running) =>
        running.id !== strategyId.trim() &&
        cleanMarketSymbol(running.symbol) === pair &&
        running.leverage !== wanted,
    )
}

/** The last gate of a start. */
export async function confirmLeverageConflict(
  symbol: string,
  conflicts: RunningStrategy[],
): Promise<boolean> {
  if (!conflicts.length) return true
  const list = conflicts
    .map(({ id, name, leverage }) =>
      $tr('strategy_leverage_conflict_entry', {
        name: name || id,
        leverage: leverage ? `${leverage}x` : '--',
      }),
    )
    .join($tr('strategy_leverage_conflict_separator'))
  return confirm({
    title: 'strategy_leverage_conflict_title',
    content: $tr('strategy_leverage_conflict_content', { symbol, list }),
    confirmText: 'strategy_leverage_conflict_confirm',
    steady: true,
  })
}

function readRunningStrategy(row: unknown): RunningStrategy {
  const field = fieldsOf(row)
  return {
    id: field.id('id'),
    name: field.line('name', 'title'),
    symbol: field.line('symbol', 'coin'),
    leverage: plainLeverage(field.line('leverage')),
  }
}

/** "10x", 10 and 10.0 are the same. */
const plainLeverage = (leverage: string) => String(readNumber(leverage.replace(/\s*x\s*$/i, '')) ?? '')
