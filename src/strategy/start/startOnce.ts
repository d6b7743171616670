import { showStrategySaveError } from '@/strategy/editing/savePaused'

let starting = false

/**
 * A second tap while a start is under way must not buy twice. Null when nothing has started; the user hears of a
 * failure here.
 */
export async function startOnce<Result>(
  start: () => Promise<Result | null>,
  failure: string,
): Promise<Result | null> {
  if (starting) return null
  starting = true
  try {
    return await start()
  } catch (error) {
    showStrategySaveError(error, failure)
    return null
  } finally {
    starting = false
  }
}
