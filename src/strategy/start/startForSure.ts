import { fieldsOf } from '@/api/fields'
import { searchFor } from '@/api/sendForSure'
import { isTryOpen, tryOnce } from '@/session/sendOnce'
import { rowsNamed } from '@/strategy/editing/createOnce'
import { hasSettings } from '@/strategy/editing/hasSettings'
import { runStatusOf } from '@/strategy/record/fetchRunStatus'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { readOwnRunStatus } from '@/strategy/record/runStatus'
import { forgetSeen } from '@/strategy/record/seenSettings'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { strategyRowOf } from '@/strategy/settings/form'
import { fetchEarlierSettings } from './earlierSettings'
import type { OwnRun } from './libraryRun'
import type { StartSettings } from './loadStartSettings'
import { summarizeStart, type StartSuccessSummary } from './startSummary'

const startOf = (id: string) => ['start', id]
/** What the user has asked for. */
export const START = { what: 'strategy_detail_pages_text25' }

/**
 * Whether the user's run may come from an earlier tap of his, whose answer was lost. Then the start goes on: it asks
 * first what has come of that tap.
 */
export const isByEarlierTap = (id: string, run: OwnRun) => run === 'active' && isTryOpen(startOf(id))

/** What runs by now; null if nothing does. Rejects if nobody knows. */
export type FindRun = () => Promise<StartSuccessSummary | null>

/**
 * Never starts anything twice: whichever answer is lost, `find` asks the service whether the strategy is running, now or
 * before the next try. By then, the user may have changed the settings that are `sent`.
 */
export async function startForSure(
  id: string,
  settings: StartSettings,
  send: (find: FindRun) => Promise<StartSuccessSummary>,
  sent: object = {},
): Promise<StartSuccessSummary> {
  const isRepeated = isTryOpen(startOf(id))
  // They may be saved even if it doesn't start.
  forgetSeen(id)
  const find = async (body = sent) => {
    const run = await findRun(id, settings, body)
    const earlier = run && isRepeated ? await fetchEarlierSettings(settings.strategyName, sent) : []
    return run && { ...run, earlier }
  }
  try {
    const started = await tryOnce({
      what: startOf(id),
      look: async () => sent,
      send: () => send(() => find()),
      async find(earlier, since) {
        const run = await searchFor(START, async () => (await find()) ?? find(earlier), { since })
        // From here on, the new settings are on their way.
        if (!run) Object.assign(earlier ?? {}, sent)
        return run
      },
    })
    tellStrategyChange({ id, status: 'active' })
    return started
  } catch (error) {
    // The lists may find out more when they reload.
    tellStrategyChange({ id })
    throw error
  }
}

/** What runs of the strategy now, or with the settings that were `sent`; null if nothing does. Rejects if nobody knows. */
export async function findRun(
  id: string,
  settings: StartSettings,
  sent: object,
): Promise<StartSuccessSummary | null> {
  const row = strategyRowOf(await fetchStrategy(id))
  const run = (await runStatusOf(id, row)) === 'active' ? id : await findCopy(settings.strategyName, sent)
  return run ? summarizeStart(run, settings, fieldsOf(row).record('metrics')) : null
}

/** A strategy from the library runs as a copy, of which its own status may know nothing. "" if there is none. */
async function findCopy(name: string, sent: object): Promise<string> {
  if (!Object.keys(sent).length) return ''
  const runs = (await rowsNamed(name)).filter((row) => readOwnRunStatus(row) === 'active')
  for (const run of runs) {
    const id = fieldsOf(run).id('id')
    if (hasSettings(await fetchStrategy(id), sent, { isNew: true })) return id
  }
  return ''
}
