import { onScopeDispose } from 'vue'
import { foreground } from '@/platform/foreground'
import { usePage } from '@/platform/pages'

/**
 * Leaves the page after a moment, so that a message can be read first, unless the user leaves it sooner. An app in the
 * background doesn't count as left. Resolves once it has left or no longer will.
 */
export function useLeaveLater(): (leave: () => unknown, delay?: number) => Promise<void> {
  const page = usePage()
  let isHere = true
  let timer: ReturnType<typeof setTimeout> | undefined
  let settle: (() => void) | undefined

  function drop() {
    clearTimeout(timer)
    settle?.()
  }

  function noteLeft() {
    isHere = false
    drop()
  }

  page.onShow(() => (isHere = true))
  page.onHide(() => {
    if (foreground.value) noteLeft()
  })
  onScopeDispose(noteLeft)

  return async (leave, delay = 800) => {
    drop()
    if (!isHere) return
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
