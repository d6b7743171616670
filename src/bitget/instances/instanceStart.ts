import { isMissing } from '@/api/failure'
import { compactBody } from '@/api/reply'
import { DELETED } from '@/session/sharedChanges'
import { differingLabels } from './differingLabels'
import { completeWith, fetchInstance, readInstance, type BitgetInstance } from './instance'
import type { InstanceCall } from './instanceCall'
import { knownRecord } from './knownInstance'
import { chooseStartAccount, settleRefusedAccount, type StartAccountChoice } from './startAccount'

/** True once it runs. The instance as it is now, if it isn't as the user has seen it: then nothing was sent. */
export type StartResult = boolean | BitgetInstance

/** Starts a new instance, or resumes a paused one, unless it has changed since the user saw it. */
export async function startAsSeen(seen: BitgetInstance, call: InstanceCall): Promise<StartResult> {
  const send = async ({ body, isChosen }: StartAccountChoice) => {
    const now = await readAgain(seen)
    if (now instanceof Error) return now
    const known = isChosen ? { ...seen, credentialId: now.credentialId } : seen
    const isAsSeen = now.status === seen.status && differingLabels(now, known).length === 0
    return isAsSeen ? call.send(body) : now
  }
  const choice = await chooseStartAccount(seen)
  if (!choice) return false
  const outcome = await send(choice)
  const settled = outcome instanceof Error && (await settleRefusedAccount(outcome))
  const last = settled ? await send(settled) : outcome
  return typeof last === 'string' || last instanceof Error ? call.tell(last) : last
}

/** As the user knows it, which is more than its card has. */
export function asKnown(listed: BitgetInstance): BitgetInstance {
  const record = knownRecord(listed.id)
  if (!record) return listed
  const { credentialId, symbol, timeframe, leverage } = readInstance(record)
  return {
    ...listed,
    ...compactBody({ credentialId, symbol, timeframe, leverage }),
    record: { ...listed.record, ...record },
  }
}

/** Reads what the user still has to see. */
export async function readForStart(listed: BitgetInstance, { tell }: InstanceCall): Promise<StartResult> {
  const now = await readAgain(listed)
  return now instanceof Error ? tell(now) : now
}

/** Its status is `DELETED` if it is gone. */
export async function readAgain(seen: BitgetInstance): Promise<BitgetInstance | Error> {
  try {
    const now = await fetchInstance(seen.id)
    return now ? completeWith(seen, now) : new Error()
  } catch (error) {
    return isMissing(error) ? { ...seen, status: DELETED } : (error as Error)
  }
}
