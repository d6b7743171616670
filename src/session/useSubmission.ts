import { ref } from 'vue'
import { untoldFailure } from '@/api/failure'

/** Sends a form, one call at a time. `problem` is what the service didn't accept, until the next try. */
export function useSubmission(fallback?: string, describe = untoldFailure) {
  const sending = ref(false)
  const problem = ref('')

  async function submit(send: () => Promise<unknown>): Promise<void> {
    if (sending.value) return
    sending.value = true
    problem.value = ''
    try {
      await send()
    } catch (error) {
      problem.value = describe(error, fallback)
    } finally {
      sending.value = false
    }
  }

  return { sending, problem, submit }
}
