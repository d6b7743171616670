import { ref, shallowRef } from 'vue'
import { failureText } from '@/api/failure'
import { toast } from '@/platform/dialogs'
import { fetchInstance, type BitgetInstance } from './instance'
import { whileInstanceBusy } from './instanceActions'
import { tellInstanceChange } from './instanceChanges'

/** For a screen with an `InstanceEditSheet`. Loads the current settings before it opens. */
export function useInstanceEditor() {
  const edited = shallowRef<BitgetInstance | null>(null)
  const show = ref(false)

  const edit = ({ id }: BitgetInstance) =>
    whileInstanceBusy(id, 'edit', async () => {
      try {
        const instance = await fetchInstance(id)
        if (!instance) throw new Error('the reply has no instance')
        edited.value = instance
        show.value = true
      } catch (error) {
        toast(failureText(error, 'mine_index_pages_bitgetActionFailed'))
      }
    })

  return { edited, show, edit, saved: () => edited.value && tellInstanceChange(edited.value) }
}
