import { unwrapData } from '@/api/reply'
import { fetchStrategy } from '@/strategy/card/fetchStrategy'
import { readOwnRunStatus } from '@/strategy/card/runStatus'
import { idsNamed } from '@/strategy/editing/createOnce'
import { differingSettings } from '@/strategy/settings/differingSettings'
import { normalizeStrategyForm, readStrategy } from '@/strategy/settings/form'
import type { Figure } from '@/ui/FigureGrid.vue'
import { buildMartingaleSummary, buildStartSettingRows, orderAmountRow } from './startSettings'

/**
 * The settings in which the running strategy of that name differs from those that were just sent. A strategy from the
 * library runs as a copy with settings of its own.
 */
export async function fetchEarlierSettings(name: string, sent: object): Promise<Figure[]> {
  const rows = await Promise.all(
    (await idsNamed(name)).map(async (id) => unwrapData(await fetchStrategy(id))),
  )
  const runs = rows.filter((row) => readOwnRunStatus(row) === 'active')
  const [closest = []] = runs
    .map((run) => earlierSettings(run as object, sent))
    .sort((one, other) => one.length - other.length)
  return closest
}

export function earlierSettings(run: object, sent: object): Figure[] {
  const wanted = settingRows(run, sent)
  return settingRows(run).filter(
    ({ label, value }) => !wanted.some((row) => row.label === label && row.value === value),
  )
}

function settingRows(run: object, sent: object = {}): Figure[] {
  const cycle = buildMartingaleSummary({ ...run, ...sent })
  if (cycle.length) return cycle
  const own = readStrategy(run).form
  const form = { ...own, ...normalizeStrategyForm(sent).form }
  // A share of the balance comes to another amount each time.
  const { order } = differingSettings(own, form).includes('order') ? form : own
  return [
    ...(order ? [orderAmountRow({ symbol: form.symbol ?? '', order })] : []),
    ...buildStartSettingRows({ ...form, order }),
  ]
}
