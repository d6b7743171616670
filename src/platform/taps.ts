/** In ms. The second tap of a double tap comes sooner. */
const DOUBLE_TAP_MS = 350

let frameRequest = 0
let timer: ReturnType<typeof setTimeout> | undefined

/**
 * Call it when something new appears under the finger, such as the next question, or what a popup had covered. The app
 * then ignores touches until a double tap would be over. Keyboards and screen readers still work.
 */
export function ignoreDoubleTap(): void {
  takeTouches(false)
  cancelAnimationFrame(frameRequest)
  clearTimeout(timer)
  // A slow phone shows the change late, and keeps the taps in a queue until then.
  frameRequest = requestAnimationFrame(() => {
    timer = setTimeout(() => takeTouches(true), DOUBLE_TAP_MS)
  })
}

function takeTouches(takes: boolean) {
  const value = takes ? '' : 'none'
  document.getElementById('app')?.style.setProperty('pointer-events', value)
  // If the app left this swipe to the page behind it, the browser would go back.
  document.documentElement.style.touchAction = value
}
