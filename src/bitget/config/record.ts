import { isPlainObject } from '@/api/reply'

/** An instance, or the defaults of a plaza strategy: the service writes both alike. */
export type ServiceRecord = Readonly<Record<string, unknown>>

/** The settings of an instance by the service's names, each as a text; "" is not set. Shares are ratios. */
export type InstanceForm = Readonly<Record<string, string>>

export const textOf = (value: unknown) => String(value ?? '').trim()

export const recordOf = (value: unknown): Record<string, unknown> => (isPlainObject(value) ? value : {})
