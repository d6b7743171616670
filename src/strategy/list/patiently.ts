import { NetworkError } from '@/api/failure'
import { inTime } from '@/api/inTime'

/** Asks a second time if there is no answer within 15 s, or if the network lost it. A refusal counts as an answer. */
export async function askPatiently<Answer>(
  ask: () => Promise<Answer>,
  isWanted: () => boolean,
): Promise<Answer> {
  try {
    return await inTime(ask())
  } catch (error) {
    if (!(error instanceof NetworkError) || !isWanted()) throw error
    return inTime(ask())
  }
}
