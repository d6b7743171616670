import { untoldFailure } from '@/api/failure'
import { toast } from '@/platform/dialogs'
import { useIsAway } from '@/ui/useIsAway'
import { showConflict } from './saveFailure'

/**
 * Says why a save failed, for the editor's form; "" if a box says it. A lost answer may be looked for longer than the
 * user stays on the page: then a message tells him.
 */
export function useSaveProblem() {
  const isAway = useIsAway()
  return (error: unknown, fallback?: string): string => {
    const text = untoldFailure(error, fallback)
    if (!text || showConflict(error)) return ''
    if (isAway()) toast(text)
    return text
  }
}
