import type { CodeTerms } from './accessCodes'

const MOST_DAYS = 365
export const LONGEST_LABEL = 64

/** As it is typed. */
export const emptyTerms = () => ({ days: '30', uses: '0', label: '' })
export type TypedTerms = ReturnType<typeof emptyTerms>

/** Nothing typed is 0; NaN for anything but a whole number from 0 on. */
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

/** Of terms that are in order. */
export const readTerms = ({ days, uses, label }: TypedTerms): CodeTerms => ({
  duration_days: readCount(days),
  max_uses: readCount(uses),
  code_label: label.trim(),
})
