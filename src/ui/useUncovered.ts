import { computed, type ComputedRef } from 'vue'
import { dialogs } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { hasPopup } from '@/platform/pageStack'

const hasDialog = () => dialogs.loading || dialogs.questions.length > 0 || dialogs.choices.length > 0

/** Whether nothing lies over a page that shows. */
export const isUncovered = (pageId: number) => !hasPopup(pageId) && !hasDialog()

/** Whether the page shows and nothing lies over it: only then may it do anything by itself. */
export function useUncovered(): ComputedRef<boolean> {
  const { id, visible } = usePage()
  return computed(() => visible.value && isUncovered(id))
}
