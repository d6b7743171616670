import { unwrapData } from '@/api/reply'
import { idsNamed } from '@/strategy/editing/createOnce'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { readOwnRunStatus } from '@/strategy/record/runStatus'
import { differingFigures } from '@/strategy/settings/differingFigures'
import type { Figure } from '@/ui/FigureGrid.vue'
import { onlyKnown } from '@/ui/format'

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
    // What its record leaves out is as it was sent.
    .map((run) => onlyKnown(differingFigures(run as object, sent)))
    .sort((one, other) => one.length - other.length)
  return closest
}
