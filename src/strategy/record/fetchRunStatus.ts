import { isMissing } from '@/api/failure'
import { unwrapData } from '@/api/reply'
import { fetchStrategy } from './fetchStrategy'
import { readOwnRunStatus, type RunStatus } from './runStatus'

/** The current status of one of the user's own strategies at the service. */
export async function fetchRunStatus(id: string): Promise<RunStatus | 'deleted'> {
  try {
    return readOwnRunStatus(unwrapData(await fetchStrategy(id)))
  } catch (error) {
    if (isMissing(error)) return 'deleted'
    throw error
  }
}
