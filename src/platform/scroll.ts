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

/** Smaller moves are ignored. */
const READING_PX = 12

/** Says which way the user moves through any page or popup: down while reading on, or back up. */
export function onReading(run: (isDown: boolean) => void): void {
  const places = new WeakMap<Element, number>()
  const follow = ({ target }: Event) => {
    if (!(target instanceof Element)) return
    const way = target.scrollTop - (places.get(target) ?? 0)
    if (Math.abs(way) < READING_PX) return
    places.set(target, target.scrollTop)
    run(way > 0)
  }
  window.addEventListener('scroll', follow, { capture: true, passive: true })
}
