import { findForSure, UnansweredError } from '@/api/sendForSure'

/** Each takes as long as `findForSure` looks: together some minutes. */
const TURNS = 15

/**
 * Finds out what has come of something after the user has turned to other things: nobody waits for it, so the line may
 * be down for minutes. Null if nothing has, or if nobody knows even then.
 */
export async function findLater<Result>(find: () => Promise<Result | null>): Promise<Result | null> {
  for (let turn = 0; turn < TURNS; turn++) {
    try {
      return await findForSure(find)
    } catch (error) {
      // Its user has left.
      if (!(error instanceof UnansweredError) || error.isTold) return null
    }
  }
  return null
}
