import { cutText } from '@/assistant/cutText'

const LETTERS = 5
const EVERY = 30

/** Types out a text that arrives in pieces. */
export function typeOut(show: (text: string) => void) {
  let received = ''
  let shown = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let caughtUp: (() => void) | undefined

  /** Half an emoji waits for its other half. */
  const end = () => received.length - (/[\uD800-\uDBFF]$/.test(received) ? 1 : 0)

  function type() {
    timer = undefined
    shown += cutText(received.slice(shown, Math.min(shown + 60, end())), LETTERS).length
    show(received.slice(0, shown))
    goOn()
  }

  function goOn() {
    if (shown >= end()) caughtUp?.()
    else timer ??= setTimeout(type, EVERY)
  }

  function stop() {
    clearTimeout(timer)
    caughtUp?.()
  }

  return {
    add(piece: string) {
      received += piece
      goOn()
    },
    /** Resolves when everything that has arrived is shown. */
    finish: () =>
      new Promise<void>((resolve) => {
        caughtUp = resolve
        goOn()
      }),
    /** Shows the rest at once. */
    showAll() {
      stop()
      shown = received.length
      show(received)
    },
    stop,
  }
}
