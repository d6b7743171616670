import { compactBody } from '@/api/reply'
import { hasSize, SIZING_FIELDS, NO_SIZE } from '../config/sizing'
import { instanceSize } from '../instanceSize'
import { configParts, NO_CATALOGUES, type Catalogues } from './configFigures'
import type { BitgetInstance } from './instance'

/**
 * The names of the settings that an instance no longer has as the user has seen them, among those that the confirmation
 * of a start lists. The rows of lists don't have them all; what such a row leaves out doesn't count.
 */
export function differingLabels(
  now: BitgetInstance,
  seen: BitgetInstance,
  catalogues: Catalogues = NO_CATALOGUES,
): string[] {
  const isSized = SIZING_FIELDS.some((field) => field in seen.record)
  const record = { ...now.record, ...(isSized && NO_SIZE), ...seen.record }
  const before = { ...now, ...compactBody(seen), isMartingale: now.isMartingale, record }
  const [current, known] = [listed(now), listed(before)]
  return [...new Set([...current.keys(), ...known.keys()])].filter(
    (name) => current.get(name) !== known.get(name),
  )

  function listed(instance: BitgetInstance): Map<string, string> {
    const figures = configParts(instance, catalogues).flatMap((part) => part.figures)
    const { record, isMartingale } = instance
    const size = isMartingale && !hasSize(record) ? null : instanceSize(record, catalogues.config)
    return new Map([
      ...figures
        .filter(({ label }) => label !== size?.label)
        .map(({ label, value }) => [label, value] as const),
      // Its label is only the way to size it, such as "By cost".
      ['mine_index_pages_bitgetStrategySize', size ? `${size.label} ${size.value}` : ''],
      // Two accounts may have the same name.
      ['mine_index_pages_bitgetInstanceCredential', instance.credentialId],
      // The user's own note changes no trade.
      ['mine_index_pages_bitgetStrategyNote', ''],
    ])
  }
}
