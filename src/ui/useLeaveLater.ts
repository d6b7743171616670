import { onScopeDispose } from 'vue'
import { foreground } from '@/platform/foreground'
import { usePage } from '@/platform/pages'

/**
 * Leaves the page after a moment, so that a message can be read first. Does nothing when the user has meanwhile
 * gone elsewhere by himself; the app in the background for a while is still here. Resolves once it is settled.
 */
export function useLeaveLater(): (leave: () => unknown, delay?: number) => Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined
  let settle: (() => void) | undefined

  function stay() {
    clearTimeout(timer)
    settle?.()
  }

  usePage().onHide(() => {
    if (foreground.value) stay()
  })
  onScopeDispose(stay)

  return async (leave, delay = 800) => {
    stay()
    let isDue = false
    await new Promise<void>((resolve) => {
      settle = resolve
      timer = setTimeout(() => {
        isDue = true
        resolve()
      }, delay)
    })
    if (isDue) await leave()
  }
}
