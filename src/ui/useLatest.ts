import { getCurrentScope, onScopeDispose } from 'vue'

/**
 * Only the latest reply counts: `const wanted = latest()` before a call, `if (wanted())` after it. After the user has
 * left the page, none does.
 */
export function useLatest(): () => () => boolean {
  let current = 0
  const isLeft = useIsLeft()
  return () => {
    const mine = ++current
    return () => mine === current && !isLeft()
  }
}

/** Whether the user has left the page: a reply that comes later may belong to another user. */
export function useIsLeft(): () => boolean {
  let isLeft = false
  if (getCurrentScope()) onScopeDispose(() => (isLeft = true))
  return () => isLeft
}
