/*
 * Builds one check per field of the range grid's form, keyed by the field's key. Each check is a
 * function that reads the form when it is called, so it sees the current values. Ordinary fields
 * are judged alone, but those of an optional part are judged together.
 */
import { $tr } from '@/locale'
import { rangeGridText } from './fieldTexts'
import { isBlank, splitList, splitPercents, type GridForm } from './gridForm'
import { layOut, OPTIONAL_PARTS, type GridField, type RangeGridProfile } from './layout'
import { isDecimalText, isValidPercentText } from '@/ui/decimal'

/**
 * What is wrong with each field, as a text for the user; "" if a field is fine. Fields that the user hasn't changed
 * aren't checked.
 */
export function gridRules(
  profile: RangeGridProfile,
  form: GridForm,
  isChanged: (key: string) => boolean,
): Record<string, () => string> {
  const { account, coins } = layOut(profile)
  const ruleOf = (field: GridField) => [
    field.key,
    () => (isChanged(field.key) ? problemOf(field, String(form[field.key])) : ''),
  ]
  const partRuleOf = (field: GridField, fields: GridField[]) => [
    field.key,
    () => {
      // One changed field and one filled field, not necessarily the same, are enough to check the
      // whole part, even its unchanged fields. A part that is entirely blank is fine.
      const isUsed = fields.some(({ key }) => isChanged(key)) && fields.some(({ key }) => !isBlank(form[key]))
      return isUsed ? partProblemOf(field, String(form[field.key])) : ''
    },
  ]
  return Object.fromEntries([
    ...account.map(ruleOf),
    ...coins.flatMap(({ groups }) =>
      groups.flatMap(({ key, fields }) =>
        fields.map((field) => (key in OPTIONAL_PARTS ? partRuleOf(field, fields) : ruleOf(field))),
      ),
    ),
  ])
}

function problemOf({ kind }: GridField, text: string): string {
  if (kind === 'list') return splitList(text).every(isDecimalText) ? '' : 'strategy_range_grid_wrong_list'
  if (kind === 'whole') return isWholeText(text) ? '' : 'strategy_range_grid_wrong_whole'
  // Other kinds pass here without a check.
  return kind !== 'amount' || isDecimalText(text) ? '' : 'strategy_range_grid_wrong_amount'
}

/** For a part with at least one filled field. */
function partProblemOf({ name, kind }: GridField, text: string): string {
  const field = rangeGridText('field', name)
  if (kind === 'specification') {
    if (isBlank(text)) return 'strategy_range_grid_wrong_specification'
    // A zero such as "0.00" is a decimal too, so a digit from 1 to 9 is also required.
    const isPositive = isDecimalText(text) && /[1-9]/.test(text)
    return isPositive ? '' : $tr('strategy_range_grid_wrong_specified', { field })
  }
  if (kind === 'percents') {
    // The index is -1 if every item is valid. If the second item is wrong, it is 1 and the message
    // names step 2.
    const wrong = splitPercents(text).findIndex((item) => !isValidPercentText(item))
    const step = $tr('strategy_range_grid_add_step', { step: wrong + 1 })
    return wrong < 0 ? '' : $tr('strategy_range_grid_wrong_percent', { field: step })
  }
  // Of the shares, only the first is required.
  const isMissing = isBlank(text) && name !== 'entry_pct'
  return isMissing || isValidPercentText(text) ? '' : $tr('strategy_range_grid_wrong_percent', { field })
}

/**
 * Refuses blanks, signs, fractions, zero and leading zeros, and numbers too large to be held
 * exactly.
 */
const isWholeText = (text: string) => /^[1-9]\d*$/.test(text) && Number.isSafeInteger(Number(text))
