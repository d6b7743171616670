import type { ChartColor } from './value'

export type ColorReader = (color: ChartColor, opacity?: number) => string

/** Converts any CSS colour to one notation. */
let pen: CanvasRenderingContext2D | null = null

/**
 * Resolves CSS variables at an element, since a canvas doesn't know them. After a change of theme, accent or venue a
 * new reader is needed.
 */
export function readColorsAt(element: HTMLElement): ColorReader {
  const style = getComputedStyle(element)
  const known = new Map<string, string>()
  pen ??= document.createElement('canvas').getContext('2d')!

  return (color, opacity = 1) => {
    const key = `${color} ${opacity}`
    const found = known.get(key)
    if (found) return found
    const variable = /^var\((--[\w-]+)\)$/.exec(color)?.[1]
    pen!.fillStyle = variable ? style.getPropertyValue(variable).trim() : color
    const [red, green, blue, alpha = 1] = partsOf(String(pen!.fillStyle))
    const read = `rgba(${red}, ${green}, ${blue}, ${Number((alpha * opacity).toFixed(3))})`
    known.set(key, read)
    return read
  }
}

/** A canvas returns "#e4b24d", or "rgba(0, 0, 0, 0.5)" for transparent colours. */
function partsOf(color: string): number[] {
  if (!color.startsWith('#')) return (color.match(/[\d.]+/g) ?? []).map(Number)
  return [1, 3, 5].map((start) => Number.parseInt(color.slice(start, start + 2), 16))
}
