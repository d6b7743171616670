import { isPlainObject } from '@/api/reply'
import { movePoint } from '@/ui/decimal'

/** An instance, or the defaults of a plaza strategy: the service writes both alike. */
export type ServiceRecord = Readonly<Record<string, unknown>>

/** The settings of an instance by the service's names, each as a text; "" is not set. Shares are ratios. */
export type InstanceForm = Readonly<Record<string, string>>

export const textOf = (value: unknown) => String(value ?? '').trim()

export const recordOf = (value: unknown): Record<string, unknown> => (isPlainObject(value) ? value : {})

/** Whether two texts of a setting say the same: "4.50" is 4.5, but a note is taken at its word. */
export const isSameSetting = (key: string, one: unknown, other: unknown) =>
  key === 'note' ? textOf(one) === textOf(other) : movePoint(textOf(one), 0) === movePoint(textOf(other), 0)
