import { $tr } from '@/locale'
import { NetworkError } from './failure'

/** Rejects if the answer takes longer than this many ms. */
export function inTime<Answer>(answer: Promise<Answer>, patience = 15_000): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const late = () => reject(new NetworkError($tr('utils_errorcode_utils_text10')))
    const timer = setTimeout(late, patience)
    answer.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
