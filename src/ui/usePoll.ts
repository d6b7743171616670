import { watch } from 'vue'
import { usePage } from '@/platform/pages'

interface PollOptions {
  /** In ms, from the end of one call to the next. */
  every: number
  /** Nothing is asked while this is false. */
  when?: () => boolean
}

/** Asks again and again while the page is visible, but never before the last answer has come. */
export function usePoll(ask: () => Promise<unknown>, { every, when = () => true }: PollOptions): void {
  const { visible } = usePage()
  let isAsking = false

  async function askOnce() {
    if (isAsking) return
    isAsking = true
    await ask().catch(() => {})
    isAsking = false
  }

  watch(
    () => visible.value && when(),
    (isWanted, _before, onCleanup) => {
      if (!isWanted) return
      let timer: ReturnType<typeof setTimeout>
      let isOver = false
      const wait = () => {
        timer = setTimeout(() => void askOnce().then(() => isOver || wait()), every)
      }
      wait()
      onCleanup(() => {
        isOver = true
        clearTimeout(timer)
      })
    },
    { immediate: true },
  )
}
