/** The second tap of a double tap comes sooner. */
const DOUBLE_TAP_MS = 350

let frameRequest = 0
let timer: ReturnType<typeof setTimeout> | undefined

/**
 * To be called when something else comes to lie under the finger, such as the next question or what a popup has
 * covered: the app takes no touch until a double tap is over. Keyboards and screen readers go on as ever.
 */
export function ignoreDoubleTap(): void {
  takeTouches(false)
  cancelAnimationFrame(frameRequest)
  clearTimeout(timer)
  // A slow phone shows the change late, and until then keeps the taps in a queue.
  frameRequest = requestAnimationFrame(() => {
    timer = setTimeout(() => takeTouches(true), DOUBLE_TAP_MS)
  })
}

function takeTouches(takes: boolean) {
  const value = takes ? '' : 'none'
  document.getElementById('app')?.style.setProperty('pointer-events', value)
  // A swipe that the app leaves to the page behind it would make the browser go back.
  document.documentElement.style.touchAction = value
}
