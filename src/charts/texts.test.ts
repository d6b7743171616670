/*
 * Runs `paintTexts` on a hand-built scene and checks where its texts land. The fake canvas context
 * records each filled text instead of drawing it, and `textsOn` returns the list. Both tests
 * reckon in pixels: 6 for a character, 20 from bar to bar, 10 for one unit of price.
 */
import { expect, test, vi } from 'vitest'
import type { Scene } from './scene'
import { paintTexts } from './texts'
import type { Candle } from './value'

interface Text {
  text: string
  x: number
  y: number
}

/** The texts that a frame with these candles shows, each with the place where it begins. */
function textsOn(bars: readonly Candle[], latest: number, label = ''): Text[] {
  const texts: Text[] = []
  const context = {
    fillText(text: string, x: number, y: number) {
      // Turns the anchor into the left end: a centred text of 6 characters at 100 begins at 82.
      const part = { left: 0, center: 0.5, right: 1 }[context.textAlign] ?? 0
      texts.push({ text, x: x - part * text.length * 6, y })
    },
    textAlign: 'left',
  }
  // Methods that the context lacks become mocks that do nothing. What the painter sets still lands
  // on `context`, which is how `fillText` sees the current `textAlign`.
  const silent = new Proxy(context, { get: (known, key) => Reflect.get(known, key) ?? vi.fn<() => void>() })
  const main = { top: 0, bottom: 200, axis: {}, ticks: [4, 8, 12, 16], toY: (at: number) => 200 - at * 10 }
  const scene: Scene = {
    value: {
      count: bars.length,
      label: () => label,
      series: [{ kind: 'candles', bars }],
      extremes: { high: 'High', low: 'Low' },
      levels: [{ at: latest, color: 'red', text: 'Latest' }],
    },
    colors: (color) => color,
    candles: bars,
    main,
    lower: null,
    first: 0,
    last: bars.length - 1,
    slot: 20,
    toX: (index) => index * 20 + 10,
    widthOf: (text) => text.length * 6,
    width: 300,
    height: 220,
    left: 0,
    right: 300,
    labelWidth: 40,
    joined: 0,
    mark: null,
  }
  paintTexts(silent as unknown as CanvasRenderingContext2D, scene)
  return texts.filter(({ text }) => text)
}

const bar = (low: number, high: number): Candle => ({ open: low, high, low, close: high })
const quiet = bar(9, 11)

// In the second case "Latest" takes x 2 to 48 around y 80. The label of the high would begin at x
// 31 on that same height, so it has to move up.
test.each([
  ['a single bar', [bar(10, 10.5)], 10.2],
  ['the latest price at its high, at the left edge', [bar(9, 12), ...Array(14).fill(quiet)], 12],
  ['the latest price at its low, at the right edge', [...Array(14).fill(quiet), bar(8, 11)], 8],
])('no text lies on another: %s', (_, bars, latest) => {
  const texts = textsOn(bars, latest)
  // Without this, labels left out altogether would pass the check below.
  expect(texts.map(({ text }) => text)).toEqual(
    expect.arrayContaining(['Latest', expect.stringMatching(/^High/)]),
  )
  for (const a of texts) {
    for (const b of texts) {
      const meet = a.x < b.x + b.text.length * 6 && b.x < a.x + a.text.length * 6 && Math.abs(a.y - b.y) < 11
      // On failure this shows the two texts that meet, rather than just `true`.
      expect(a !== b && meet && [a, b]).toBe(false)
    }
  }
})

test('a date that does not fit whole under its candle is left out', () => {
  // Centred at 10 and 290, the outer dates would reach from -5 and to 305, past the edges at 0 and
  // 300.
  const dates = textsOn(Array(15).fill(quiet), 10, '05-01').filter(({ text }) => text === '05-01')
  // Every second bar has one, from the first at 10 on; each date is 30 wide.
  expect(dates.map(({ x }) => x + 15)).toEqual([50, 90, 130, 170, 210, 250])
})
