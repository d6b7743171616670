import type { Point } from '@/ui/useLongPress'

export const MENU = { width: 156, height: 180 }
const MARGIN = 16

/** Above the finger if there is room, otherwise below, and always within the screen. */
export function menuPlace(
  press: Point,
  frame: { left: number; width: number; height: number; statusBarHeight: number },
): { left: number; top: number } {
  const right = frame.width - MENU.width - MARGIN
  const left = Math.max(MARGIN, Math.min(press.x - frame.left - MENU.width / 2, right))
  const above = press.y - MENU.height - MARGIN
  const bottom = frame.height - MENU.height - MARGIN
  return { left, top: above > frame.statusBarHeight + 40 ? above : Math.min(press.y + MARGIN, bottom) }
}
