import { findForSure, UnansweredError } from './sendForSure'

/** Each takes as long as `findForSure` looks: together some minutes. */
const TURNS = 15

/**
 * Finds out what has come of something after the user has turned to other things: nobody waits for it, so the line may
 * be down for minutes. Null only if nothing has. Rejects with an `UnansweredError` if nobody knows even then, or if its
 * user has left (`isTold`): that must never be told as "nothing has happened".
 */
export async function findLater<Result>(find: () => Promise<Result | null>): Promise<Result | null> {
  for (let turn = 1; ; turn++) {
    try {
      return await findForSure(find)
    } catch (error) {
      if (!(error instanceof UnansweredError) || error.isTold || turn === TURNS) throw error
    }
  }
}
