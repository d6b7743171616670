import { toast } from '@/platform/dialogs'
import { isBusy, whileBusy, type Deed, type MarkOptions, type UrgentDeed } from '@/strategy/record/busyCards'
import { expectAnswer, isAwaited } from '@/strategy/record/urgentCalls'

/** A key among those of all strategies, whose ids may be the same. */
export const instanceKey = (id: string) => `bitget ${id}`
const markOf = (id: string) => ({ id: instanceKey(id) })

/** On cards and pages alike, the button of a running action shows that, and further taps do nothing. */
export const isInstanceBusy = (id: string, ...deeds: Deed[]): boolean => isBusy(markOf(id), ...deeds)

/**
 * Marks an instance while some work is being done. Undefined if it is busy already: then nothing is done, and who taps on
 * something else than its turning button is told why.
 */
export async function whileInstanceBusy<Result>(
  id: string,
  deed: Deed,
  work: () => Promise<Result>,
  mark?: MarkOptions,
): Promise<Result | undefined> {
  const result = await whileBusy(markOf(id), work, deed, mark)
  if (result === undefined && deed !== 'start' && isInstanceBusy(id, 'start')) toast('bg_busy')
  return result
}

/**
 * Marks an instance while it is edited. The service pauses one that runs and starts it again, so it is as busy as during a
 * start: a pause would be undone.
 */
export const whileInstanceEdited = <Result>(
  { id, status }: { id: string; status: string },
  work: () => Promise<Result>,
  mark?: MarkOptions,
): Promise<Result | undefined> => whileInstanceBusy(id, status === 'enabled' ? 'start' : 'edit', work, mark)

/** For a pause or a closing: see `expectAnswer`. */
export const expectInstanceAnswer = (id: string, deed: UrgentDeed) => expectAnswer(markOf(id), deed)
export const isInstanceAwaited = (id: string, deed: UrgentDeed) => isAwaited(markOf(id), deed)
