import { $tr } from '@/locale'
import { steadyNow } from '@/platform/steadyClock'
import { PATIENCE } from '@/ui/useIsSlow'

/** For a message that comes after the user has turned to something else: it names the strategy that it is about. */
export const lateText = (title: string, text: string): string =>
  $tr('strategy_late', { title, text: $tr(text) })

/** The same for messages that only may come late. Call it when the user begins to wait. */
export function nameIfLate(title: string): (text: string) => string {
  const since = steadyNow()
  return (text) => (text && title && steadyNow() - since >= PATIENCE ? lateText(title, text) : text)
}
