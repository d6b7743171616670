import { $tr } from '@/locale'

export const listOfSettings = (labels: readonly string[]) => labels.map((label) => $tr(label)).join($tr('、'))

/** Says which settings were changed elsewhere, so that the user looks at them before he saves; "" if there are none. */
export const newsText = (labels: readonly string[]): string =>
  labels.length ? $tr('strategy_edit_news', { what: listOfSettings(labels) }) : ''

/** The same before a start. */
export const startNewsText = (labels: readonly string[]): string =>
  labels.length ? $tr('strategy_start_news', { what: listOfSettings(labels) }) : ''
