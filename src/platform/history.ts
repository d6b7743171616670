/* The browser's history below the page stack. Each entry knows its position, even after a reload. */

/** The browser doesn't react to every move. */
const TIMEOUT_MS = 1000

/** The app's own moves, one after the other. */
let travels = Promise.resolve()
/** Ends the move that is under way. */
let arrive: (() => void) | undefined

export const historyPosition = () => Number(window.history.state?.position ?? 0)

export function writeHistory(how: 'push' | 'replace', position: number, address?: string): void {
  window.history[how === 'push' ? 'pushState' : 'replaceState']({ position }, '', address)
}

/** Resolves when the browser has arrived there. */
export const travelTo = (position: number) => (travels = travels.then(() => travel(position)))

async function travel(position: number): Promise<void> {
  const steps = position - historyPosition()
  if (!steps) return
  await new Promise<void>((resolve) => {
    arrive = resolve
    setTimeout(resolve, TIMEOUT_MS)
    window.history.go(steps)
  })
  arrive = undefined
}

/** Runs when the browser moves by itself. It may already have shown the move, as after a swipe. */
export function onBrowserMove(run: (isShown: boolean) => void): void {
  let last = historyPosition()
  window.addEventListener('popstate', ({ state, hasUAVisualTransition }) => {
    // A changed fragment adds an entry, but the page is the same.
    if (!state) writeHistory('replace', last)
    last = historyPosition()
    if (arrive) arrive()
    else run(hasUAVisualTransition)
  })
}
