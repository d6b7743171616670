import { ref } from 'vue'
import { ensureExchangeConnected } from '@/account/gates'
import { open, pageUrl } from '@/platform/pages'
import { forgetEdit } from '@/session/useEditedForm'
import { useLatest } from '@/ui/useLatest'
import { begun, type Way } from './begun'
import { readOrigin } from './origin'

const WIZARD = '/pages/strategy/create-strategy'

/** Opens the page where the strategy is set up. `leave` runs once nothing keeps the user here any more. */
export function useCreatePage(way: Way, leave: () => void) {
  const leaving = ref(false)
  const latest = useLatest()

  async function goOn(query: { id?: string; draft?: string; name: string }): Promise<void> {
    if (leaving.value) return
    const wanted = latest()
    leaving.value = true
    const mayLeave = await ensureExchangeConnected()
    leaving.value = false
    // Users who have closed the sheet in the meantime stay where they are.
    if (!mayLeave || !wanted()) return
    settleName(way, readOrigin({ ...query }).subject)
    leave()
    await open(pageUrl(WIZARD, query))
  }

  return { leaving, goOn }
}

/** The name that was typed last counts: here, or on the page since an earlier visit. */
function settleName(way: Way, subject: string): void {
  const name = begun.names[way]?.trim() ?? ''
  const before = begun.handed[way]
  if (name && (before?.subject !== subject || before.name !== name)) forgetEdit(WIZARD, subject, 'name')
  begun.handed[way] = { subject, name }
}
