/*
 * Draws badges, scenes and avatar rings as SVG text, without image files. A scene takes all its
 * random numbers from one generator seeded by its name: first for the palette, then for the light,
 * the motif and the motif's details. So the order of draws is part of the result, and an added or
 * moved call to random() changes the pictures of existing names. In all drawings y grows
 * downwards, so a smaller y is higher up.
 */
import { randomFrom, seedOf } from '../random.ts'

/**
 * The viewBox equals the size, so one unit is one pixel until the picture is scaled. Browsers need
 * the xmlns to show an SVG that is loaded as an image of its own.
 */
const svg = (width: number, height: number, body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${body}</svg>`

/** A round badge with the first letter of its subject. */
export function badge(letters: string, colour: string): string {
  // Several letters get a smaller type to fit into the circle.
  const size = letters.length > 1 ? 26 : 36
  return svg(
    64,
    64,
    `<defs><linearGradient id="g" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="#fff" stop-opacity=".28"/><stop offset="1" stop-color="#000" stop-opacity=".18"/></linearGradient></defs>
<circle cx="32" cy="32" r="32" fill="${colour}"/><circle cx="32" cy="32" r="32" fill="url(#g)"/>
<text x="32" y="33" fill="#fff" font-family="system-ui,sans-serif" font-weight="700" font-size="${size}" text-anchor="middle" dominant-baseline="central">${letters}</text>`,
  )
}

/**
 * Must give numbers from 0 up to, but not including, 1: scene uses them to pick list entries, and
 * a 1 would point past the end.
 */
type Random = () => number

function candles(random: Random, width: number, height: number, colours: string[]): string {
  // 25 candles at 26 steps leave a margin of one step on both sides.
  const step = width / 26
  let level = height * 0.72
  let body = ''
  for (let i = 1; i < 26; i += 1) {
    // Subtracting 0.6 instead of 0.5 makes the chart climb on average. At a height of 360, a move
    // lies between about 26 up and 17 down.
    const move = (random() - 0.6) * height * 0.12
    const next = Math.min(height * 0.86, Math.max(height * 0.16, level + move))
    const top = Math.min(level, next)
    // A candle that hardly moved, or was stopped at the edge, still gets a visible body.
    const tall = Math.max(4, Math.abs(next - level))
    // A smaller y is a rise and takes the first colour.
    const colour = colours[next < level ? 0 : 1]
    const x = i * step
    // The wick starts up to 16 above the body and is 26 longer than it, so it always sticks out
    // below by at least 10.
    body += `<path d="M${x.toFixed(1)} ${(top - random() * 16).toFixed(1)}v${(tall + 26).toFixed(1)}" stroke="${colour}" stroke-width="2" opacity=".7"/>`
    body += `<rect x="${(x - step * 0.3).toFixed(1)}" y="${top.toFixed(1)}" width="${(step * 0.6).toFixed(1)}" height="${tall.toFixed(1)}" rx="2" fill="${colour}"/>`
    level = next
  }
  return body
}

/** Sky above, sky below, and the hue of what stands before it. */
const PALETTES: [top: string, bottom: string, hue: number][] = [
  ['#0d1b3a', '#1f5f8b', 196],
  ['#15122e', '#5a3fa0', 262],
  ['#1a1424', '#a3763a', 38],
  ['#0c2226', '#1f7d6c', 166],
  ['#24122a', '#a8486b', 338],
  ['#101a2c', '#3d63c9', 222],
]

function hills(random: Random, width: number, height: number, hue: number): string {
  let body = ''
  for (let layer = 0; layer < 4; layer += 1) {
    // Each layer sits lower and is darker than the one before, which it partly covers. That gives
    // depth, and makes the painting order matter.
    const base = height * (0.5 + layer * 0.14)
    const wave = Array.from({ length: 6 }, () => base - random() * height * 0.22)
    let path = `M0 ${height}V${wave[0].toFixed(1)}`
    for (let i = 1; i < wave.length; i += 1) {
      const from = ((i - 1) * width) / 5
      const to = (i * width) / 5
      const middle = ((from + to) / 2).toFixed(1)
      // Both control points lie halfway across, each at the height of its own end. The curve is
      // therefore level at every point, and the pieces join without a kink.
      path += `C${middle} ${wave[i - 1].toFixed(1)} ${middle} ${wave[i].toFixed(1)} ${to.toFixed(1)} ${wave[i].toFixed(1)}`
    }
    body += `<path d="${path}V${height}Z" fill="hsl(${hue} ${52 - layer * 6}% ${44 - layer * 10}%)" opacity=".72"/>`
  }
  return body
}

function orbits(random: Random, width: number, height: number, hue: number): string {
  const x = width * 0.7
  const y = height * 0.5
  let body = `<circle cx="${x}" cy="${y}" r="${height * 0.15}" fill="hsl(${hue} 78% 68%)"/>`
  for (let i = 1; i <= 4; i += 1) {
    // Radii run from 0.29 to 0.68 of the height. The outer two rings exceed half of it, so they
    // run off the picture at the top and bottom.
    const r = height * (0.16 + i * 0.13)
    const angle = random() * Math.PI * 2
    const dot = `cx="${(x + Math.cos(angle) * r).toFixed(1)}" cy="${(y + Math.sin(angle) * r).toFixed(1)}"`
    body += `<circle cx="${x}" cy="${y}" r="${r}" fill="none" stroke="#fff" stroke-opacity="${0.36 - i * 0.06}" stroke-width="2"/>`
    body += `<circle ${dot} r="${6 + random() * 8}" fill="hsl(${hue + i * 12} 70% 78%)"/>`
  }
  return body
}

/** A picture for a banner or an article, without words. The same name always gives the same picture. */
export function scene(name: string, width = 750, height = 360): string {
  const random = randomFrom(seedOf(name), 3)
  const [top, bottom, hue] = PALETTES[Math.floor(random() * PALETTES.length)]
  const sky = `<defs><linearGradient id="s" x1="0" y1="0" x2=".6" y2="1"><stop offset="0" stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient><radialGradient id="l"><stop offset="0" stop-color="#fff" stop-opacity=".26"/><stop offset=".5" stop-color="#fff" stop-opacity=".07"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient></defs><rect width="${width}" height="${height}" fill="url(#s)"/>`
  const light = `<circle cx="${(width * (0.2 + random() * 0.6)).toFixed(0)}" cy="${height * 0.2}" r="${height * 0.9}" fill="url(#l)"/>`
  // Functions rather than finished strings, so that only the chosen motif is drawn and takes
  // random numbers.
  const parts = [
    () => hills(random, width, height, hue),
    () => candles(random, width, height, ['#5ee0a0', '#ff8a8a']),
    () => orbits(random, width, height, hue),
  ]
  return svg(width, height, sky + light + parts[Math.floor(random() * parts.length)]())
}

/** A ring to wear around an avatar. */
export function frame(name: string): string {
  const hue = seedOf(name) % 360
  const gems = Array.from({ length: 8 }, (_, i) => {
    // Eight gems, 45 degrees apart, sit on the middle of the ring, large and small in turn. The
    // large ones reach 95 from the centre, just inside the edge at 100.
    const angle = (i * Math.PI) / 4
    return `<circle cx="${(100 + Math.cos(angle) * 88).toFixed(1)}" cy="${(100 + Math.sin(angle) * 88).toFixed(1)}" r="${i % 2 ? 4 : 7}" fill="hsl(${hue + i * 12} 95% 78%)"/>`
  })
  return svg(
    200,
    200,
    `<defs><linearGradient id="r" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="hsl(${hue} 90% 64%)"/><stop offset="1" stop-color="hsl(${hue + 60} 90% 48%)"/></linearGradient></defs>
<circle cx="100" cy="100" r="88" fill="none" stroke="url(#r)" stroke-width="12"/>${gems.join('')}`,
  )
}
