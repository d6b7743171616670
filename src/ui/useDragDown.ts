import { watchEffect, type Ref } from 'vue'

interface DragDown {
  /** How far the finger has moved down, in px. */
  move(distance: number): void
  /** The finger was lifted. The speed is in px per ms. */
  end(distance: number, speed: number): void
  cancel(): void
}

/** A shorter move has no clear direction. */
const SHORTEST_DRAG_PX = 4

/**
 * Follows a finger that drags something down by its content: a list past its top, a sheet towards the edge. Moves that
 * go sideways or up, or start inside something that is already scrolled, are left to the browser. The listener that
 * can delay scrolling exists only while `ready` is true.
 */
export function useDragDown(
  element: Readonly<Ref<HTMLElement | null>>,
  ready: () => boolean,
  drag: DragDown,
): void {
  let start: { x: number; y: number } | null = null
  let dragging = false
  let last = { distance: 0, at: 0, speed: 0 }

  function onStart(event: TouchEvent) {
    const [touch, second] = event.touches
    if (dragging && second) return
    const free = touch && !second && !isScrolledWithin(event.target as Element, element.value)
    start = free ? { x: touch.clientX, y: touch.clientY } : null
  }

  function onMove(event: TouchEvent) {
    const touch = event.touches[0]
    if (!start || !touch) return
    const across = Math.abs(touch.clientX - start.x)
    const down = touch.clientY - start.y
    if (!dragging) {
      if (Math.max(across, Math.abs(down)) < SHORTEST_DRAG_PX) return
      if (down <= across || event.defaultPrevented || !event.cancelable) {
        start = null
        return
      }
      dragging = true
      last = { distance: 0, at: event.timeStamp, speed: 0 }
    }
    if (event.cancelable) event.preventDefault()
    const distance = Math.max(0, down)
    const time = event.timeStamp - last.at
    if (time > 0) last = { distance, at: event.timeStamp, speed: (distance - last.distance) / time }
    drag.move(distance)
  }

  function onEnd(event: TouchEvent) {
    if (event.touches.length > 0) return
    start = null
    if (!dragging) return
    dragging = false
    if (event.type === 'touchcancel') drag.cancel()
    // A finger that stopped before it lifted has no speed.
    else drag.end(last.distance, event.timeStamp - last.at > 80 ? 0 : last.speed)
  }

  watchEffect(
    (onCleanup) => {
      const target = element.value
      if (!target || !ready()) return
      const listening = new AbortController()
      const { signal } = listening
      target.addEventListener('touchstart', onStart, { signal, passive: true })
      target.addEventListener('touchmove', onMove, { signal, passive: false })
      target.addEventListener('touchend', onEnd, { signal, passive: true })
      target.addEventListener('touchcancel', onEnd, { signal, passive: true })
      onCleanup(() => listening.abort())
    },
    { flush: 'post' },
  )
}

function isScrolledWithin(from: Element | null, root: Element | null): boolean {
  for (let at = from; at; at = at.parentElement) {
    if (at.scrollTop > 0) return true
    if (at === root) return false
  }
  return false
}
