import { $tr } from '@/locale'
import { listOfTexts } from '@/ui/format'

/** Says which settings were changed elsewhere, so that the user looks at them before he saves; "" if there are none. */
export const newsText = (labels: readonly string[]): string =>
  labels.length ? $tr('strategy_edit_news', { what: listOfTexts(labels) }) : ''

/** The same before a start. */
export const startNewsText = (labels: readonly string[]): string =>
  labels.length ? $tr('strategy_start_news', { what: listOfTexts(labels) }) : ''
