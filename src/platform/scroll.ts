let holders = 0
const refuse = (event: TouchEvent) => {
  if (event.cancelable) event.preventDefault()
}

/** Keeps all pages from scrolling by touch until the returned function is called. */
export function holdScroll(): () => void {
  let holding = true
  if (holders++ === 0) window.addEventListener('touchmove', refuse, { capture: true, passive: false })
  return () => {
    if (!holding) return
    holding = false
    if (--holders === 0) window.removeEventListener('touchmove', refuse, { capture: true })
  }
}
