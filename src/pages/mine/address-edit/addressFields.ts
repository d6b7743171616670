/*
 * Treats the six region fields of an address as one: naming one of them brings in all, and they
 * share a label.
 */
import type { Address } from '@/account/addresses'

type Field = keyof Address

const REGION: readonly Field[] = [
  'province_code',
  'province',
  'city_code',
  'city',
  'district_code',
  'district',
]

/** A district only makes sense in its city. */
export const withRegion = (names: readonly Field[]): readonly Field[] =>
  names.some((name) => REGION.includes(name)) ? [...new Set([...names, ...REGION])] : names

const LABELS: Partial<Record<Field, string>> = {
  receiver_name: 'mine.address.receiver',
  phone: 'mine.address.phone',
  detail: 'mine.address.detail',
  postal_code: 'mine.address.postal',
  is_default: 'mine.address.setDefault',
}

/**
 * A name without an entry in LABELS gets the region's label, and the Set keeps each label once.
 */
export const labelsOf = (names: readonly Field[]): string[] => [
  ...new Set(names.map((name) => LABELS[name] ?? 'mine.address.region')),
]
