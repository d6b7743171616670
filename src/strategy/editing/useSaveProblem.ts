import { untoldFailure } from '@/api/failure'
import { toast } from '@/platform/dialogs'
import { useIsShown } from '@/platform/pages'
import { useIsLeft } from '@/ui/useLatest'
import { showConflict } from './saveFailure'

/**
 * Says why a save failed, for the editor's form; "" if a box says it. A lost answer may be looked for longer than the
 * user stays on the page: then a message tells him.
 */
export function useSaveProblem() {
  const isLeft = useIsLeft()
  const isShown = useIsShown()
  return (error: unknown, fallback?: string): string => {
    const text = untoldFailure(error, fallback)
    if (!text || showConflict(error)) return ''
    if (isLeft() || !isShown.value) toast(text)
    return text
  }
}
