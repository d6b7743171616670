import { foreground } from '@/platform/foreground'
import { usePage } from '@/platform/pages'

/** Whether the user has gone to another page: what he has begun on this one is then told in a message. */
export function useIsAway(): () => boolean {
  const { visible } = usePage()
  return () => foreground.value && !visible.value
}
