/** The visible part of something that scrolls, in px. */
export interface ScrollView {
  top: number
  height: number
  content: number
}

const SMALLEST = 32

/** Size and place of a scroll bar's thumb, and how far it can move; null when there is nothing to scroll. */
export function thumbOf({ top, height, content }: ScrollView) {
  if (!height || content <= height + 2) return null
  const size = Math.max(SMALLEST, Math.round((height / content) * height))
  const travel = Math.max(0, height - size)
  const offset = Math.min(Math.max((top / (content - height)) * travel, 0), travel)
  return { size, travel, offset }
}

/** How far to scroll when the thumb is at this offset. */
export function scrollTopAt(offset: number, view: ScrollView): number {
  const travel = thumbOf(view)?.travel
  if (!travel) return 0
  return Math.round((Math.min(Math.max(offset, 0), travel) / travel) * (view.content - view.height))
}
