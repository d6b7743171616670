import { ref, shallowRef } from 'vue'
import { showFailure } from '@/api/failure'
import { fetchInstance, type BitgetInstance } from './instance'
import { whileInstanceBusy } from './instanceActions'
import { tellInstanceChange } from './instanceChanges'

/** For a screen with an `InstanceEditSheet`, which edits the settings as they are now. */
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
        showFailure(error, 'mine_index_pages_bitgetActionFailed')
      }
    })

  return { edited, show, edit, saved: () => edited.value && tellInstanceChange(edited.value) }
}
