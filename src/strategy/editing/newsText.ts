import { $tr } from '@/locale'

/** Says which settings were changed elsewhere, so that the user looks at them before he saves; "" if there are none. */
export const newsText = (labels: readonly string[]): string =>
  labels.length ? $tr('strategy_edit_news', { what: labels.map((label) => $tr(label)).join($tr('、')) }) : ''
