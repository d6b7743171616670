import { onBeforeUnmount } from 'vue'
import { holdScroll } from '@/platform/scroll'
import { createGesture, type GestureEvents } from './gesture'
import type { Point } from './window'

/** The page stays still a moment longer, so that the next flick on the chart doesn't scroll it by mistake. */
const CALM = 180
const REST = 250

interface FingerEvents extends Omit<GestureEvents, 'take'> {
  /** A finger has joined. */
  start: () => void
}

const isDrag = (event: PointerEvent) => event.pointerType === 'mouse' && event.buttons === 1

/** Listeners that hand the fingers on an element, or the mouse, to the gestures of a chart. */
export function useFingers(reach: () => number, events: FingerEvents) {
  let corner: Point = { x: 0, y: 0 }
  let release: (() => void) | undefined
  let calm: ReturnType<typeof setTimeout> | undefined
  let rest: ReturnType<typeof setTimeout> | undefined

  const gesture = createGesture(reach, {
    ...events,
    take() {
      clearTimeout(calm)
      release?.()
      release = holdScroll()
    },
    end() {
      clearTimeout(rest)
      calm = setTimeout(() => release?.(), CALM)
      events.end()
    },
  })

  onBeforeUnmount(() => {
    clearTimeout(calm)
    clearTimeout(rest)
    release?.()
  })

  const pointOf = ({ clientX, clientY }: Touch | MouseEvent) => ({
    x: clientX - corner.x,
    y: clientY - corner.y,
  })
  const fingersOn = (event: TouchEvent) => Array.from(event.targetTouches, pointOf)

  function down(element: HTMLElement, read: () => Point[]) {
    if (!gesture.active) {
      corner = element.getBoundingClientRect()
      rest = setTimeout(gesture.rest, REST)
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
        element.setPointerCapture(event.pointerId)
        down(element, () => [pointOf(event)])
      },
      pointermove: (event: PointerEvent) => void (isDrag(event) && gesture.move([pointOf(event)])),
      pointerup: (event: PointerEvent) => void (event.pointerType === 'mouse' && gesture.up([])),
    },
  }
}
