import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { formatUtc8Date } from '@/platform/days'
import { dayRangeBounds, type DayRange } from '@/ui/dayRange'
import { auditActionText, auditOutcomeText, fetchAuditLog, type AuditEntry } from '../auditLog'
import { healthText, wordsOf } from './recordTexts'

/** The service sends no more at a time. */
export const MOST_LOGGED = 200

/** What has happened to an instance on these days, the latest first. */
export function fetchSignalLog(instanceId: string, range: DayRange): Promise<AuditEntry[] | null> {
  const { start, end } = dayRangeBounds(range)
  return fetchAuditLog({
    instance_id: instanceId,
    since_ms: start,
    until_ms: end - 1,
    limit: MOST_LOGGED,
  })
}

export interface LogLine {
  id: string
  title: string
  time: string
  text: string
}

/** The times follow the same clock as the days that the log can be filtered by. */
export function logLine(entry: AuditEntry): LogLine {
  const bar = fieldsOf(entry.detail).time('bar_ms')
  return {
    id: entry.id,
    title: auditActionText(entry),
    time: entry.time ? formatUtc8Date(entry.time, '{m}-{d} {h}:{i}:{s}') : '',
    text: wordsOf(
      auditOutcomeText(entry),
      bar !== null && $tr('bg_log_bar', { time: formatUtc8Date(bar, '{m}-{d} {h}:{i}') }),
    ).join(' · '),
  }
}

/** The state of the program that trades for an instance: "Runner: healthy · reported 3 s ago". */
export async function fetchRunnerText(instanceId: string): Promise<string | null> {
  const data = unwrapData(await bitgetApi.getInstanceRuntime(instanceId))
  if (!isPlainObject(data)) return null
  const runner = fieldsOf(fieldsOf(data).record('runner'))
  const seconds = runner.number('age_seconds')
  return wordsOf(
    $tr('bg_log_runner', { health: healthText(runner.line('health')) }),
    seconds !== null && $tr('bg_log_runner_seen', { seconds: Math.round(seconds) }),
  ).join(' · ')
}
