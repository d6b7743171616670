import { bitgetApi } from '@/api/bitget'
import { fieldsOf, readNumber } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { cycleCost, cycleSum, cycleTotal, readCycle } from '@/strategy/settings/cycleSum'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatTrimmedNumber, onlyKnown, withUnit } from '@/ui/format'

/** A note to go below the rows. */
export const MARTINGALE_NOTE = 'bg_martingale_config_note'

const percent = (value: unknown) => withUnit(formatTrimmedNumber(value), '%')

const paramsIn = (reply: unknown) => fieldsOf(unwrapData(reply)).record('params')
/** How a plaza strategy, or an instance, adds to its positions. */
export const fetchPlazaParams = async (id: string) => paramsIn(await bitgetApi.getStrategyPlazaDetail(id))
export const fetchInstanceParams = async (id: string) => paramsIn(await bitgetApi.getInstanceMartingale(id))

/** What all batches of a cycle put in together. They may be shares of the available funds. */
export const martingaleSum = (params: unknown, funds: number | null, leverage: string) =>
  cycleSum(readCycle(fieldsOf(params).record('martingale')), leverage, funds)

/** The same as a number; null if it is a share of the funds, or if it isn't known. */
export const martingaleCost = (params: unknown) =>
  cycleCost(readCycle(fieldsOf(params).record('martingale')), null).usdt

/**
 * How a martingale adds to its positions and ends them, from the `params` of a strategy; empty for any other strategy.
 */
export function buildMartingaleRows(params: unknown): Figure[] {
  const given = fieldsOf(params).record('martingale')
  const config = fieldsOf(given)
  const funding = fieldsOf(config.record('funding')).line('mode')
  const cycle = readCycle(given)
  const { costs, isShare, cap } = cycle
  const entries = onlyKnown(
    costs.map((cost) => ({ value: isShare ? percent(cost) : formatTrimmedNumber(cost) })),
  )
  const thresholds = config.list('add_thresholds_pct').map(percent)
  const cooldown = config.number('cooldown_seconds')
  return onlyKnown([
    { label: 'strategy_martingale_all_in', value: cycleTotal(cycle) },
    {
      label: 'bg_martingale_funding_mode',
      value: funding
        ? $tr(isShare ? 'bg_martingale_funding_account_pct' : 'bg_martingale_funding_fixed')
        : '--',
    },
    {
      label: 'bg_martingale_batch_costs',
      value: withUnit(entries.map(({ value }) => value).join(' / ') || '--', isShare ? '' : ' USDT'),
    },
    { label: 'bg_martingale_thresholds', value: thresholds.join(' / ') || '--' },
    { label: 'bg_martingale_tp_pct', value: percent(config.value('take_profit_pct')) },
    stopLossOf(given),
    {
      label: 'bg_martingale_cooldown',
      value:
        cooldown !== null && cooldown <= 0
          ? $tr('bg_martingale_cooldown_none')
          : withUnit(formatTrimmedNumber(cooldown), ` ${$tr('bg_martingale_seconds')}`),
    },
    {
      label: 'bg_martingale_max_total_cost',
      value: withUnit(formatTrimmedNumber(cap), ' USDT'),
    },
  ])
}

/** Only the stop loss that applies: by the money of a cycle, or by what has been put in. */
function stopLossOf(config: object): Figure {
  const field = fieldsOf(config)
  const ofCost =
    field.line('stop_loss_basis').toLowerCase() !== 'equity_budget' && field.value('stop_loss_return_pct')
  return readNumber(ofCost) === undefined
    ? { label: 'bg_martingale_sl_pct', value: percent(field.value('stop_loss_pct')) }
    : { label: 'bg_martingale_sl_return_pct', value: percent(ofCost) }
}
