/*
 * Turns touch and mouse events into lists of points, relative to the chart's corner, and passes
 * them to one gesture. Around that gesture it runs two timers, one for a long press and one that
 * delays the return of page scrolling. Both timers and the hold on scrolling end when the
 * component unmounts.
 */
import { onBeforeUnmount } from 'vue'
import { holdScroll } from '@/platform/scroll'
import { createGesture, type GestureEvents } from './gesture'
import type { Point } from './window'

/** Scrolling stays off a little longer, so that the next flick on the chart doesn't scroll the page. */
const SCROLL_RELEASE_MS = 180
const LONG_PRESS_MS = 250

interface FingerEvents extends Omit<GestureEvents, 'take'> {
  /** A finger has joined. */
  start: () => void
}

/**
 * Touches also send pointer events; counting those too would feed each finger in twice.
 */
const isDrag = (event: PointerEvent) => event.pointerType === 'mouse' && event.buttons === 1

/** Event listeners that feed touches, or the mouse, to a chart's gestures. */
export function useFingers(reach: () => number, events: FingerEvents) {
  let corner: Point = { x: 0, y: 0 }
  // Keeps its value after it has run, so the next `take` or the unmount may call it again.
  let release: (() => void) | undefined
  let scrollTimer: ReturnType<typeof setTimeout> | undefined
  let pressTimer: ReturnType<typeof setTimeout> | undefined

  const gesture = createGesture(reach, {
    ...events,
    take() {
      // A timer left from the gesture before would end the new hold in the middle of a drag.
      clearTimeout(scrollTimer)
      release?.()
      release = holdScroll()
    },
    // Replaces the `end` spread in above, so it has to pass the call on itself.
    end() {
      clearTimeout(pressTimer)
      scrollTimer = setTimeout(() => release?.(), SCROLL_RELEASE_MS)
      events.end()
    },
  })

  onBeforeUnmount(() => {
    clearTimeout(scrollTimer)
    clearTimeout(pressTimer)
    release?.()
  })

  const pointOf = ({ clientX, clientY }: Touch | MouseEvent) => ({
    x: clientX - corner.x,
    y: clientY - corner.y,
  })
  const fingersOn = (event: TouchEvent) => Array.from(event.targetTouches, pointOf)

  // `read` is a function because points depend on `corner`, which is measured first. A second
  // finger keeps the corner of the first, so that all points of a gesture share one origin.
  function down(element: HTMLElement, read: () => Point[]) {
    if (!gesture.active) {
      corner = element.getBoundingClientRect()
      pressTimer = setTimeout(gesture.rest, LONG_PRESS_MS)
    }
    if (gesture.down(read())) events.start()
  }
  return {
    restart: gesture.restart,
    listeners: {
      touchstart: (event: TouchEvent) => down(event.currentTarget as HTMLElement, () => fingersOn(event)),
      touchmove(event: TouchEvent) {
        if (gesture.move(fingersOn(event)) && event.cancelable) event.preventDefault()
      },
      touchend: (event: TouchEvent) => gesture.up(fingersOn(event)),
      touchcancel: (event: TouchEvent) => gesture.up(fingersOn(event), true),
      pointerdown(event: PointerEvent) {
        if (!isDrag(event)) return
        const element = event.currentTarget as HTMLElement
        // Moves and the release keep coming here when the mouse leaves the element.
        element.setPointerCapture(event.pointerId)
        down(element, () => [pointOf(event)])
      },
      pointermove: (event: PointerEvent) => void (isDrag(event) && gesture.move([pointOf(event)])),
      // The released button is no longer in `buttons`, so `isDrag` would be false here.
      pointerup: (event: PointerEvent) => void (event.pointerType === 'mouse' && gesture.up([])),
    },
  }
}
