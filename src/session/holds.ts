import { hasValue, isPlainObject } from '@/api/reply'
import { decimalText } from '@/ui/decimal'

/**
 * Whether the service has everything that was sent to it, whatever else it has: "4.50" and 4.5 are the same number,
 * "Name " and "Name" the same name. What wasn't sent doesn't matter.
 */
export function holds(stored: unknown, sent: unknown): boolean {
  if (sent === undefined) return true
  if (!hasValue(sent)) return !hasValue(stored)
  if (Array.isArray(sent))
    return (
      Array.isArray(stored) &&
      stored.length === sent.length &&
      sent.every((item, at) => holds(stored[at], item))
    )
  if (isPlainObject(sent))
    return isPlainObject(stored) && Object.entries(sent).every(([name, value]) => holds(stored[name], value))
  return wordOf(stored) === wordOf(sent)
}

const wordOf = (value: unknown) => decimalText(value) ?? String(value ?? '').trim()
