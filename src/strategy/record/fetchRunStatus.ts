import { codeOf, isMissing, isTrouble, ReplyError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { fetchStrategy } from './fetchStrategy'
import { normalizeRunStatus, readOwnRunStatus, readSaidRunStatus, type RunStatus } from './runStatus'

/** The current status of the user's run at the service; "" if there is none. Rejects if nobody can say. */
export async function fetchRunStatus(id: string): Promise<RunStatus | 'deleted'> {
  try {
    return await runStatusOf(id, unwrapData(await fetchStrategy(id)))
  } catch (error) {
    if (isMissing(error)) return 'deleted'
    throw error
  }
}

/** The same for a strategy whose record was just read. Not every record names the user's run. */
export async function runStatusOf(id: string, row: unknown): Promise<RunStatus> {
  return readOwnRunStatus(row) || askForRun(id)
}

/** A strategy's record, and the status of the user's run. Both are asked for at once, though most records name the run. */
export async function fetchWithRunStatus(id: string): Promise<{ record: unknown; status: RunStatus }> {
  const reply = fetchStrategy(id)
  const asked = askForRun(id)
  asked.catch(() => {})
  const record = await reply
  return { record, status: readOwnRunStatus(unwrapData(record)) || (await asked) }
}

async function askForRun(id: string): Promise<RunStatus> {
  try {
    return readStatusReply(await strategyApi.getStatus(id)) ?? ''
  } catch (error) {
    if (isAboutNoRun(error)) return ''
    throw error
  }
}

/** The user's run in a reply that is only about a strategy's status; null if it doesn't say. */
export function readStatusReply(reply: unknown): RunStatus | null {
  const row = unwrapData(reply)
  const field = fieldsOf(row)
  const status = fieldsOf(field.record('runtime')).value('status') ?? field.value('status')
  return readSaidRunStatus(row) ?? (normalizeRunStatus(status) || null)
}

/** The service may know no status of strategies that the user doesn't run. */
const isAboutNoRun = (error: unknown) =>
  error instanceof ReplyError &&
  !error.leadsToLogin &&
  ![error.statusCode, Number(codeOf(error))].some(isTrouble)
