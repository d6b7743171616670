import { onBeforeUnmount, shallowRef, type ShallowRef } from 'vue'
import { placeAfter } from './rowOrder'

interface Drag {
  from: number
  to: number
  /** How far the row has moved, in px. */
  distance: number
  /** How far the other rows move to make room. */
  room: number
}

/** A drag this close to the edge scrolls the list. The page's bars lie over it there. */
const EDGE_PX = 96
/** The most that it scrolls in one frame. */
const FASTEST_PX = 10

/** Lets a finger move a list's rows by their handles, even to places that are out of sight. */
export function useRowDrag(
  list: Readonly<ShallowRef<HTMLElement | null>>,
  move: (from: number, to: number) => void,
) {
  const drag = shallowRef<Drag | null>(null)
  let stop: (() => void) | undefined
  onBeforeUnmount(() => stop?.())

  function start(event: PointerEvent, from: number) {
    const box = list.value
    if (!box || drag.value || box.children.length < 2) return
    const handle = event.currentTarget as HTMLElement
    handle.setPointerCapture(event.pointerId)

    const topOf = () => box.getBoundingClientRect().top
    const rows = [...box.children].map((row) => {
      const { top, height } = row.getBoundingClientRect()
      return { top: top - topOf(), height }
    })
    const begin = event.clientY - topOf()
    const firstTouch = event.clientY
    let finger = firstTouch

    const follow = () => {
      const distance = finger - topOf() - begin
      const to = placeAfter(rows, from, distance)
      drag.value = { from, to, distance, room: rows[from]!.height }
    }
    follow()

    const scroller = scrollerOf(box)
    let frame = requestAnimationFrame(function scroll() {
      const way = scroller ? scrollWay(scroller, finger) : 0
      // Just putting a finger down near an edge scrolls nothing.
      if (way * (finger - firstTouch) > 0) {
        scroller!.scrollTop += way
        follow()
      }
      frame = requestAnimationFrame(scroll)
    })

    const listening = new AbortController()
    const { signal } = listening
    stop = () => {
      cancelAnimationFrame(frame)
      listening.abort()
      drag.value = null
    }
    const end = () => {
      const { to } = drag.value!
      stop?.()
      if (to !== from) move(from, to)
    }
    handle.addEventListener(
      'pointermove',
      (moved) => {
        finger = moved.clientY
        follow()
      },
      { signal },
    )
    handle.addEventListener('pointerup', end, { signal })
    handle.addEventListener('pointercancel', () => stop?.(), { signal })
  }

  /** Where a row shows during a drag. */
  function styleOf(at: number) {
    if (!drag.value) return undefined
    const { from, to, distance, room } = drag.value
    const shift = at === from ? distance : at > from && at <= to ? -room : at < from && at >= to ? room : 0
    return { transform: `translateY(${shift}px)` }
  }

  return { drag, start, styleOf }
}

function scrollerOf(element: HTMLElement): HTMLElement | null {
  for (let at = element.parentElement; at; at = at.parentElement) {
    if (at.scrollHeight > at.clientHeight && /auto|scroll/.test(getComputedStyle(at).overflowY)) return at
  }
  return null
}

/** The closer the finger is to the edge, the faster it scrolls. */
function scrollWay(scroller: HTMLElement, finger: number): number {
  const { top, bottom } = scroller.getBoundingClientRect()
  const speed = (depth: number) => Math.min(1, Math.max(0, depth / EDGE_PX)) * FASTEST_PX
  return Math.round(speed(finger - bottom + EDGE_PX) - speed(top + EDGE_PX - finger))
}
