import { fetchWeexSnapshot } from '@/account/records/snapshot'
import { bitgetApi } from '@/api/bitget'
import { readList } from '@/api/reply'
import { runningInstances } from '@/bitget/instances/listedInstances'
import { readHeldPosition } from '@/bitget/records/attributedPositions'
import { $tr } from '@/locale'
import { inTime } from '@/api/inTime'
import { heldPositionText, type HeldPosition } from '@/strategy/own/openPositions'
import { fetchRunningNames } from '@/strategy/own/runningStrategies'

/** What users should know before they remove an account from the app. Each part is a call of its own, and may fail. */
interface Stakes {
  /** Names of the strategies that run on it. */
  running: Promise<readonly string[]>
  positions: Promise<readonly HeldPosition[]>
}

export const stakesAtWeex = (): Stakes => ({
  running: fetchRunningNames(),
  positions: fetchWeexSnapshot({ force: true }).then(({ positions }) =>
    positions.map((position) => ({ ...position, pair: position.contract.name })),
  ),
})

export const stakesAtBitget = (credentialId: string): Stakes => ({
  running: runningInstances
    .get({ force: true })
    .then((all) => all.filter((it) => it.credentialId === credentialId).map(({ title }) => title)),
  positions: fetchPositionsAtBitget(credentialId),
})

const fetchPositionsAtBitget = async (credentialId: string) =>
  readList(await bitgetApi.getPositions(credentialId)).map(readHeldPosition)

/** In ms. The user is waiting for the question. */
const PATIENCE = 8000
const MOST_NAMED = 3

/** In words, one paragraph each. If something can't be found out, it says "unknown", not "none". */
export async function describeStakes({ running, positions }: Stakes): Promise<string> {
  const [names, open] = await Promise.all([known(running), known(positions)])
  return [
    describe(names, 'unlink_running', 'unlink_running_unknown'),
    describe(open?.map(heldPositionText), 'unlink_open', 'unlink_open_unknown'),
  ]
    .filter(Boolean)
    .join('\n\n')
}

const known = <Answer>(answer: Promise<Answer>) => inTime(answer, PATIENCE).catch(() => undefined)

function describe(rows: readonly string[] | undefined, text: string, unknown: string): string {
  if (!rows) return $tr(unknown)
  if (rows.length === 0) return ''
  const more = rows.length - MOST_NAMED
  // Instead of "and 1 more", it can just as well name that one.
  const named = more > 1 ? [...rows.slice(0, MOST_NAMED), $tr('unlink_more', { count: more })] : rows
  return $tr(text, { count: rows.length, list: named.join('\n') })
}
