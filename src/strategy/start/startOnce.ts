import { showFailure } from '@/api/failure'

let starting = false

/** A second tap while a start is under way must not buy twice. The user hears of a failure here. */
export async function startOnce<Result>(
  start: () => Promise<Result>,
  failure: string,
): Promise<Result | 'busy' | 'error'> {
  if (starting) return 'busy'
  starting = true
  try {
    return await start()
  } catch (error) {
    showFailure(error, failure)
    return 'error'
  } finally {
    starting = false
  }
}
