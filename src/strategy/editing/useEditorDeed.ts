import { ref } from 'vue'
import { useSaveProblem } from './useSaveProblem'

/**
 * Saves or starts what an editor shows. From the tap on, it is `busy` until that has failed, the user has cancelled, or
 * the page is left: once it is done, another tap would do it again.
 */
export function useEditorDeed() {
  const busy = ref(false)
  /** Why it couldn't be done, until the next try. */
  const problem = ref('')
  const saveProblem = useSaveProblem()

  /** `work` gives whether the page is being left. `recover` follows a failure, before the user can try again. */
  async function run(
    work: () => Promise<boolean>,
    failure: string,
    recover?: (error: unknown) => unknown,
  ): Promise<void> {
    if (busy.value) return
    busy.value = true
    problem.value = ''
    try {
      busy.value = await work()
    } catch (error) {
      problem.value = saveProblem(error, failure)
      await recover?.(error)
      busy.value = false
    }
  }

  return { busy, problem, run }
}
