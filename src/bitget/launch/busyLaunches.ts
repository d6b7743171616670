import { isBusy, whileBusy } from '@/strategy/record/busyCards'

/** A key among those of all strategies, whose ids may be the same. */
const markOf = (strategyId: string) => ({ id: `plaza ${strategyId}` })

/** On all its cards, the button of a plaza strategy that is being launched shows that, and further taps do nothing. */
export const isLaunching = (strategyId: string): boolean => isBusy(markOf(strategyId))

/** Marks a plaza strategy while some work is being done. Undefined if it is busy already: then nothing is done. */
export const whileLaunching = <Result>(
  strategyId: string,
  work: () => Promise<Result>,
): Promise<Result | undefined> => whileBusy(markOf(strategyId), work)
