import { fieldsOf } from '@/api/fields'

/** A strategy's name; without one, the code that stands for it. Empty if there is neither. */
export function strategyName(row: unknown): string {
  const field = fieldsOf(row)
  return (
    field.line('display_name', 'name') ||
    fieldsOf(field.record('strategy')).line('display_name', 'name') ||
    field.line('strategy') ||
    fieldsOf(field.record('instance')).line('strategy')
  )
}
