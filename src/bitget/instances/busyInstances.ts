import { toast } from '@/platform/dialogs'
import { isBusy, whileBusy, type Deed, type MarkOptions, type UrgentDeed } from '@/strategy/record/busyCards'
import { expectAnswer, isAwaited, wasSentSince } from '@/strategy/record/urgentCalls'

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
  if (result === undefined && !isInstanceBusy(id, deed) && isInstanceBusy(id, 'start', 'edit'))
    toast('bg_busy')
  return result
}

/** For a pause or a closing: see `expectAnswer`. */
export const expectInstanceAnswer = (id: string, deed: UrgentDeed) => expectAnswer(markOf(id), deed)
export const isInstanceAwaited = (id: string, deed: UrgentDeed) => isAwaited(markOf(id), deed)
export const wasClosedSince = (id: string, time: number) => wasSentSince(markOf(id), 'close', time)
