import { $tr } from '@/locale'

/** For a message that comes after the user has turned to something else: it names the strategy that it is about. */
export const lateText = (title: string, text: string): string =>
  $tr('strategy_late', { title, text: $tr(text) })
