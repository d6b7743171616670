import { reactive } from 'vue'
import { showFailure } from '@/api/failure'
import { confirm, toast } from '@/platform/dialogs'
import { sendOnce } from '@/session/sendOnce'

interface Revocation {
  /** Of what is taken back. */
  key: string
  /** The question. */
  content: string
  send: () => Promise<unknown>
  /** Whether the service says that it has been taken back. */
  isDone: () => Promise<boolean>
}

/** Takes back what an author has given to others, once he agrees. `texts` is how their names begin. */
export function useRevocation(texts: 'share_strategy_revoke' | 'share_grants_revoke') {
  /** The keys of what is being taken back: several may be under way. */
  const revoking = reactive(new Set<string>())

  /** Tells whether it has been taken back; the user has been told of both. */
  async function revoke({ key, content, send, isDone }: Revocation): Promise<boolean> {
    const agreed = await confirm({ title: `${texts}_title`, content, confirmText: texts, danger: true })
    if (!agreed || revoking.has(key)) return false
    revoking.add(key)
    try {
      await sendOnce<unknown>({ what: [texts, key], send, find: async () => (await isDone()) || null })
      toast(`${texts}_success`, { icon: 'success' })
      return true
    } catch (error) {
      showFailure(error, 'share_strategy_revoke_failed')
      return false
    } finally {
      revoking.delete(key)
    }
  }

  return { revoking, revoke }
}
