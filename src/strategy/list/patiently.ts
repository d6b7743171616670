import { NetworkError } from '@/api/failure'
import { $tr } from '@/locale'

const PATIENCE = 15_000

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

/** Rejects if the answer takes longer than this many ms. */
export function inTime<Answer>(answer: Promise<Answer>, patience = PATIENCE): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const late = () => reject(new NetworkError($tr('utils_errorcode_utils_text10')))
    const timer = setTimeout(late, patience)
    answer.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
