import { isPlainObject } from '@/api/reply'
import { movePoint } from '@/ui/decimal'

/** An instance, or the defaults of a plaza strategy: both have the same form. */
export type ServiceRecord = Readonly<Record<string, unknown>>

/** The settings of an instance under the service's names, all as texts; "" means not set. Shares are ratios. */
export type InstanceForm = Readonly<Record<string, string>>

export const textOf = (value: unknown) => String(value ?? '').trim()

export const recordOf = (value: unknown): Record<string, unknown> => (isPlainObject(value) ? value : {})

/** One text for every way to write a value: "4.50" is 4.5. Notes must match exactly. */
export const plainSetting = (key: string, value: unknown) =>
  key === 'note' ? textOf(value) : movePoint(textOf(value), 0)

export const isSameSetting = (key: string, one: unknown, other: unknown) =>
  plainSetting(key, one) === plainSetting(key, other)
