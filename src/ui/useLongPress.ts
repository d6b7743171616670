/*
 * Turns a finger that rests, or a right click, into a call of `onPress` with its subject and
 * point. A touch starts a timer; moving too far, lifting the finger or the end of the scope clears
 * it. The timer and the start point belong to one call of the composable, so all elements that get
 * their listeners from it share them, and a new touch on one replaces the press on another.
 */
import { onScopeDispose } from 'vue'
import { lightTick } from '@/platform/haptics'

export interface Point {
  x: number
  y: number
}

const HOLD_MS = 500
const TOLERANCE_PX = 10

/** Listeners for an element on which a finger can rest; a right click does the same. */
export function useLongPress<Subject>(onPress: (subject: Subject, at: Point) => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let start: Point = { x: 0, y: 0 }
  const cancel = () => clearTimeout(timer)
  onScopeDispose(cancel)

  return (subject: Subject) => ({
    onTouchstartPassive({ touches }: TouchEvent) {
      cancel()
      const [touch] = touches
      // A second finger brings another touch start with two touches. The timer has just been
      // cleared and no new one starts, so a pinch is no long press.
      if (!touch || touches.length > 1) return
      start = { x: touch.clientX, y: touch.clientY }
      timer = setTimeout(() => {
        lightTick()
        onPress(subject, start)
      }, HOLD_MS)
    },
    onTouchmovePassive({ touches: [touch] }: TouchEvent) {
      // Measured along each axis: 10 px right and 10 px up is still at rest, 11 px to one side is
      // not.
      const way = touch && [touch.clientX - start.x, touch.clientY - start.y]
      if (way?.some((distance) => Math.abs(distance) > TOLERANCE_PX)) cancel()
    },
    onTouchend: cancel,
    onTouchcancel: cancel,
    onContextmenu(event: MouseEvent) {
      event.preventDefault()
      // Phone browsers send it for the same finger.
      if (!(event instanceof PointerEvent && event.pointerType === 'touch'))
        onPress(subject, { x: event.clientX, y: event.clientY })
    },
  })
}
