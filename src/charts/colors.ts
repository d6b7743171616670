import type { ChartColor } from './value'

export type ColorReader = (color: ChartColor, opacity?: number) => string

/**
 * A canvas knows no variables: this reads what a colour comes to at the chart's own place on the page.
 * Good for one look; a change of theme, accent or venue needs a new reader.
 */
export function readColorsAt(element: HTMLElement): ColorReader {
  const style = getComputedStyle(element)
  const known = new Map<string, string>()

  return (color, opacity = 1) => {
    const key = `${color} ${opacity}`
    const found = known.get(key)
    if (found) return found
    const before = element.style.color
    element.style.color = color
    const [red = 0, green = 0, blue = 0, alpha = 1] = (style.color.match(/[\d.]+/g) ?? []).map(Number)
    element.style.color = before
    const read = `rgba(${red}, ${green}, ${blue}, ${Number((alpha * opacity).toFixed(3))})`
    known.set(key, read)
    return read
  }
}
