import { expectAnswer, isBusy, whileBusy, type Deed } from '@/strategy/record/busyCards'

/** A key among those of all strategies, whose ids may be the same. */
export const instanceKey = (id: string) => `bitget ${id}`
const markOf = (id: string) => ({ id: instanceKey(id) })

/** On cards and pages alike, the button of a running action shows that, and further taps do nothing. */
export const isInstanceBusy = (id: string, ...deeds: Deed[]): boolean => isBusy(markOf(id), ...deeds)

/** Marks an instance while some work is being done. Undefined if it is busy already: then nothing is done. */
export async function whileInstanceBusy<Result>(
  id: string,
  deed: Deed,
  work: () => Promise<Result>,
): Promise<Result | undefined> {
  let result: Result | undefined
  await whileBusy(markOf(id), async () => (result = await work()), deed)
  return result
}

/** For a pause: see `expectAnswer`. */
export const expectInstanceAnswer = (id: string) => expectAnswer(markOf(id))
