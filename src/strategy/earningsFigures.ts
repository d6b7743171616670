/*
 * Turns counts from the user's earnings into labelled figures that lead to the matching page. A
 * count that is null or missing shows as '--' without a unit, while 0 is a real count and keeps
 * its unit.
 */
import { $tr, getCurrentLocale } from '@/locale'
import { open, switchTab } from '@/platform/pages'
import type { LinkedFigure } from '@/ui/FigureButtons.vue'
import type { Earnings } from './earnings'
import { requestMineStatus } from './tabRequests'

/** How many strategies of the user run. */
export const runningFigure = (earnings: Pick<Earnings, 'running'> | null): LinkedFigure => ({
  label: $tr('index_index_pages_text38'),
  ...countOf(earnings?.running, '个'),
  open() {
    // Comes before the switch, because the path of the tab carries no query that could name the
    // status.
    requestMineStatus('active')
    return switchTab('/pages/strategy/personal-strategy')
  },
})

export const yesterdayFigure = (
  earnings: Pick<Earnings, 'yesterdayTrades'> | null,
  positions: '/pages/mine/positions' | '/pages/mine/bitget-positions' = '/pages/mine/positions',
): LinkedFigure => ({
  label: $tr('index_index_pages_text39'),
  ...countOf(earnings?.yesterdayTrades, '笔'),
  // This page takes its tab and date from the query instead.
  open: () => open(`${positions}?tab=history&date=yesterday`),
})

/** English has no such words: the label says what is counted. */
const countOf = (count: number | null | undefined, measure: string) =>
  count == null ? { value: '--' } : { value: `${count}`, unit: getCurrentLocale() === 'en' ? '' : measure }
