/*
 * Fetches an instance's martingale parameters and the state of its cycle in one request, and turns
 * both into labelled figures. Where there are no figures, a note is chosen by the reason in the
 * reply, with a general note for reasons that the tables don't list. `readCycle` handles the
 * runtime part by itself, so either part can be missing without the other.
 */
import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { hasValue, isPlainObject, unwrapData } from '@/api/reply'
import { formatDecimalText } from '@/bitget/format'
import { buildMartingaleRows, MARTINGALE_NOTE } from '@/bitget/martingale'
import { $tr } from '@/locale'
import type { Figure } from '@/ui/FigureGrid.vue'
import { onlyKnown, withUnit } from '@/ui/format'

const NO_PARAMS: Record<string, string> = {
  params_missing: 'bg_martingale_params_missing',
  strategy_missing: 'bg_martingale_strategy_missing',
}

/**
 * How an instance adds to its positions and ends, and the state of its cycle. If that isn't known, a note says why.
 */
export async function fetchInstanceMartingale(id: string) {
  const field = fieldsOf(unwrapData(await bitgetApi.getInstanceMartingale(id)))
  const figures = buildMartingaleRows(field.record('params'))
  return {
    isMartingale: field.value('is_martingale') === true,
    figures,
    note: figures.length
      ? MARTINGALE_NOTE
      : (NO_PARAMS[field.line('params_source')] ?? 'bg_martingale_params_pending'),
    cycle: readCycle(field.value('runtime')),
  }
}

const CYCLE_STATES = ['opening', 'active', 'closed']
const UNAVAILABLE: Record<string, string> = {
  no_cycle: 'bg_martingale_runtime_no_cycle',
  state_unreadable: 'bg_martingale_runtime_unreadable',
  read_failed: 'bg_martingale_runtime_read_failed',
}

/** If there are no figures, the note says why. Null if the service says nothing at all. */
function readCycle(runtime: unknown): { figures: Figure[]; note: string } | null {
  if (!isPlainObject(runtime)) return null
  const field = fieldsOf(runtime)
  // Only a literal true counts as available; a missing flag leads to a note as well.
  if (field.value('available') !== true)
    return { figures: [], note: UNAVAILABLE[field.line('reason')] ?? 'bg_martingale_runtime_unavailable' }
  // Both counts are needed: 2 and 5 read `2 / 5`, but one without the other reads `--`.
  const filled = [field.line('filled_batches'), field.line('total_batches')]
  // Upper case for the comparison, lower case for the text key, so `long` and `LONG` read the
  // same. An unknown word shows in capitals, and an empty one becomes `--` further down.
  const direction = field.line('direction').toUpperCase()
  const status = field.line('status')
  const number = (name: string) => formatDecimalText(field.value(name))
  const money = (name: string) => withUnit(number(name), ' USDT')
  // The cost is shown only beside a price: `100` and `20 USDT` give `100 (20 USDT)`. Without the
  // cost the price stands alone, and without the price the row is `--` even if the cost is known.
  const next = [number('next_add_price'), money('next_batch_cost_usdt')] as const
  const rows: Record<string, string> = {
    batches: filled.every(hasValue) ? filled.join(' / ') : '--',
    direction: ['LONG', 'SHORT'].includes(direction)
      ? $tr(`bg_martingale_direction_${direction.toLowerCase()}`)
      : direction,
    status: CYCLE_STATES.includes(status.toLowerCase())
      ? $tr(`bg_martingale_status_${status.toLowerCase()}`)
      : status.toUpperCase(),
    total_size: number('total_size'),
    avg_price: number('avg_price'),
    filled_cost: money('filled_cost_usdt'),
    tp_price: number('take_profit_price'),
    sl_price: number('stop_loss_price'),
    next_add: next.includes('--') ? next[0] : `${next[0]} (${next[1]})`,
  }
  // The label keys are made from the names in `rows`, so renaming one there changes which text is
  // looked up. Empty values become `--` before `onlyKnown` gets them.
  return {
    figures: onlyKnown(
      Object.entries(rows).map(([name, value]) => ({
        label: `bg_martingale_runtime_${name}`,
        value: value || '--',
      })),
    ),
    note: 'bg_martingale_runtime_note',
  }
}
