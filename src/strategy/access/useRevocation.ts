import { reactive } from 'vue'
import { showFailure } from '@/api/failure'
import { confirm, toast } from '@/platform/dialogs'
import { sendOnce } from '@/session/sendOnce'

interface Revocation {
  /** Identifies what is revoked. */
  key: string
  /** The question. */
  content: string
  send: () => Promise<unknown>
  /** Whether the service confirms that it has been revoked. */
  isDone: () => Promise<boolean>
}

/** Revokes something that an author has given to others, after asking. `texts` is how the keys of its texts begin. */
export function useRevocation(texts: 'share_strategy_revoke' | 'share_grants_revoke') {
  /** The keys of everything that is being revoked. There may be several. */
  const revoking = reactive(new Set<string>())

  /** Returns whether it has been revoked. A message tells the user either way. */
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
