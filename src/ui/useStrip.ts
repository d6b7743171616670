import { onBeforeUnmount, onMounted, type ShallowRef } from 'vue'

interface Strip {
  /** From one place to the next, in px. */
  step: () => number
  /** The chosen place, counted from the left. */
  chosen: () => number
  choose: (place: number) => void
  /** A screen reader or the keyboard can choose too, since it has no other way from place to place. */
  open?: boolean
  /** Where the strip stands while it moves; 1.5 is halfway from the second place to the third. */
  onMove?: (at: number) => void
}

/**
 * After this long without a scroll event, a strip may have stopped: older browsers don't say when a scroll is over.
 */
const REST_MS = 90
/** On a busy phone, a strip follows the finger with a delay of up to this. */
const LATE_MS = 500

/**
 * Places side by side that snap, one of them chosen. Only a finger, or a wheel that goes sideways, chooses another,
 * unless the strip is `open`. After any other scroll, such as by a screen reader or a turned phone, it goes back.
 */
export function useStrip(
  element: Readonly<ShallowRef<HTMLElement | null>>,
  { step, chosen, choose, open = false, onMove }: Strip,
) {
  let mover: 'user' | 'app' | undefined
  let held = false
  let steeredAt = -Infinity
  let rest: ReturnType<typeof setTimeout> | undefined

  const place = () => (element.value ? element.value.scrollLeft / step() : chosen())

  /** Says that the next scroll comes from the user. */
  function steer() {
    steeredAt = performance.now()
  }

  function show(behavior: ScrollBehavior) {
    mover = behavior === 'smooth' ? 'app' : undefined
    element.value?.scrollTo({ left: chosen() * step(), behavior })
  }

  function noteScroll() {
    if (open || performance.now() - steeredAt < LATE_MS) mover = 'user'
    if (mover) awaitRest()
    else show('instant')
    onMove?.(place())
  }

  function awaitRest() {
    clearTimeout(rest)
    rest = setTimeout(settle, REST_MS)
  }

  function settle() {
    if (!mover || held) return
    if (mover === 'app') return show('instant')
    const at = Math.round(place())
    // Scroll events may pause while the strip is still moving.
    if (Math.abs(place() - at) * step() > 2) return awaitRest()
    mover = undefined
    steeredAt = -Infinity
    choose(at)
  }

  function noteTouch({ type }: TouchEvent) {
    held = type === 'touchstart'
    if (!held) awaitRest()
  }

  onMounted(() => {
    const strip = element.value!
    const passive = { passive: true }
    strip.addEventListener('scroll', noteScroll, passive)
    strip.addEventListener('scrollend', settle, passive)
    for (const type of ['touchstart', 'touchend', 'touchcancel'] as const)
      strip.addEventListener(type, noteTouch, passive)
    strip.addEventListener('touchmove', steer, passive)
    strip.addEventListener(
      'wheel',
      (event) => Math.abs(event.deltaX) > Math.abs(event.deltaY) && steer(),
      passive,
    )
    let width = 0
    const resized = new ResizeObserver(() => {
      // A keyboard that comes or goes changes the height alone.
      if (strip.clientWidth === width) return
      width = strip.clientWidth
      show('instant')
    })
    resized.observe(strip)
    onBeforeUnmount(() => {
      resized.disconnect()
      clearTimeout(rest)
    })
  })

  return { show, isHeld: () => held }
}
