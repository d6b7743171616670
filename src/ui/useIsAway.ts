import { foreground } from '@/platform/foreground'
import { useIsShown } from '@/platform/pages'

/** Whether the user has gone to another page: what he has begun on this one is then told in a message. */
export function useIsAway(): () => boolean {
  const isShown = useIsShown()
  return () => foreground.value && !isShown.value
}
