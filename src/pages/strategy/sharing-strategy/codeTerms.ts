import type { CodeTerms } from './accessCodes'

const MOST_DAYS = 365
export const LONGEST_LABEL = 64

/** As the user types it. */
export const emptyTerms = () => ({ days: '30', uses: '0', label: '' })
export type TypedTerms = ReturnType<typeof emptyTerms>

/** An empty field is 0. Anything but a whole number from 0 up is NaN. */
function readCount(typed: string): number {
  const text = typed.trim() || '0'
  return /^\d{1,15}(\.0*)?$/.test(text) ? Number(text) : NaN
}

/** What is wrong with the terms. */
export const termRules = (typed: TypedTerms, renews: boolean) => ({
  days() {
    const days = readCount(typed.days)
    if (days >= 1 && days <= MOST_DAYS) return ''
    return `share_strategy_${renews ? 'renew' : 'code'}_duration_invalid`
  },
  uses: () => (readCount(typed.uses) >= 0 ? '' : 'share_strategy_code_max_uses_invalid'),
  label: () => ([...typed.label.trim()].length <= LONGEST_LABEL ? '' : 'share_strategy_code_label_invalid'),
})

/** For terms without mistakes. */
export const readTerms = ({ days, uses, label }: TypedTerms): CodeTerms => ({
  duration_days: readCount(days),
  max_uses: readCount(uses),
  code_label: label.trim(),
})
