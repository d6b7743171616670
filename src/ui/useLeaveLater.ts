import { onScopeDispose } from 'vue'
import { foreground } from '@/platform/foreground'
import { usePage } from '@/platform/pages'

/**
 * Leaves the page after a moment, so that a message can be read first. Does nothing when the user has meanwhile
 * gone elsewhere by himself; the app in the background for a while is still here.
 */
export function useLeaveLater(): (leave: () => unknown, delay?: number) => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stay = () => clearTimeout(timer)

  usePage().onHide(() => {
    if (foreground.value) stay()
  })
  onScopeDispose(stay)

  return (leave, delay = 800) => {
    stay()
    timer = setTimeout(leave, delay)
  }
}
