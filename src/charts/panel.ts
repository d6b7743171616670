import type { Point } from './window'

interface Size {
  width: number
  height: number
}

const MARGIN = 12

/** On the other half of the chart, a little above the finger. */
export function placeAway(finger: Point, panel: Size, chart: Size): Point {
  const farSide = Math.max(chart.width - panel.width - MARGIN, MARGIN)
  const lowest = Math.max(chart.height - panel.height - MARGIN, MARGIN)
  return {
    x: finger.x >= chart.width / 2 ? MARGIN : farSide,
    y: Math.min(Math.max(finger.y - panel.height * 0.4, MARGIN), lowest),
  }
}

/** Right of the point, or left of it where there is no room. */
export function placeBeside(point: Point, panel: Size, chart: Size): Point {
  const fits = point.x + panel.width + 2 * MARGIN <= chart.width
  const lowest = Math.max(chart.height - panel.height - MARGIN, MARGIN)
  return {
    x: fits ? point.x + MARGIN : Math.max(point.x - panel.width - MARGIN, MARGIN),
    y: Math.min(Math.max(point.y - panel.height / 2, MARGIN), lowest),
  }
}

/** A gain or loss with its sign and up to four decimals, such as "+12.5"; "--" when unknown. */
export function formatSignedTooltipValue(value: number | null | undefined): string {
  if (value === null || value === undefined || !Number.isFinite(value)) return '--'
  if (value === 0) return '0'
  return `${value > 0 ? '+' : '-'}${Math.round(Math.abs(value) * 10_000) / 10_000}`
}
