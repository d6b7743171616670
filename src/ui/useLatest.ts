import { getCurrentScope, onScopeDispose } from 'vue'

/**
 * Only the latest reply counts: `const wanted = latest()` before a call, `if (wanted())` after it.
 * Once the page is left, none does.
 */
export function useLatest(): () => () => boolean {
  let current = 0
  const isLeft = useIsLeft()
  return () => {
    const mine = ++current
    return () => mine === current && !isLeft()
  }
}

/** Whether the page has been left: a reply that comes after that may be of another user. */
export function useIsLeft(): () => boolean {
  let isLeft = false
  if (getCurrentScope()) onScopeDispose(() => (isLeft = true))
  return () => isLeft
}
