import { firstPlainText } from '@/ui/plainText'

/** The service wants a description, so a strategy without one gets this. No screen shows it. */
const NONE = 'Created from '
const IS_NONE = /^\s*Created from (strategy|[A-Z\d/_-]+)\s*$/

/** A range grid may trade several pairs, with a blank between them. */
export const descriptionToSend = (text = '', symbol = '') =>
  text.trim() || NONE + (symbol.split(' ')[0] || 'strategy')

export const readDescription = (text: string) => (IS_NONE.test(text) ? '' : text)

/** The first of several values that describes something, as plain text; "" if none does. */
export const firstDescription = (...values: unknown[]) =>
  values.map((value) => readDescription(firstPlainText(value))).find(Boolean) ?? ''
