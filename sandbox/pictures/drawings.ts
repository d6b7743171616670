import { randomFrom, seedOf } from '../random.ts'

const svg = (width: number, height: number, body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${body}</svg>`

/** A round badge with the first letter of what it stands for. */
export function badge(letters: string, colour: string): string {
  const size = letters.length > 1 ? 26 : 36
  return svg(
    64,
    64,
    `<defs><linearGradient id="g" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="#fff" stop-opacity=".28"/><stop offset="1" stop-color="#000" stop-opacity=".18"/></linearGradient></defs>
<circle cx="32" cy="32" r="32" fill="${colour}"/><circle cx="32" cy="32" r="32" fill="url(#g)"/>
<text x="32" y="33" fill="#fff" font-family="system-ui,sans-serif" font-weight="700" font-size="${size}" text-anchor="middle" dominant-baseline="central">${letters}</text>`,
  )
}

type Random = () => number

function candles(random: Random, width: number, height: number, colours: string[]): string {
  const step = width / 26
  let level = height * 0.72
  let body = ''
  for (let i = 1; i < 26; i += 1) {
    const move = (random() - 0.6) * height * 0.12
    const next = Math.min(height * 0.86, Math.max(height * 0.16, level + move))
    const top = Math.min(level, next)
    const tall = Math.max(4, Math.abs(next - level))
    const colour = colours[next < level ? 0 : 1]
    const x = i * step
    body += `<path d="M${x.toFixed(1)} ${(top - random() * 16).toFixed(1)}v${(tall + 26).toFixed(1)}" stroke="${colour}" stroke-width="2" opacity=".7"/>`
    body += `<rect x="${(x - step * 0.3).toFixed(1)}" y="${top.toFixed(1)}" width="${(step * 0.6).toFixed(1)}" height="${tall.toFixed(1)}" rx="2" fill="${colour}"/>`
    level = next
  }
  return body
}

function hills(random: Random, width: number, height: number, hue: number): string {
  let body = ''
  for (let layer = 0; layer < 4; layer += 1) {
    const base = height * (0.45 + layer * 0.14)
    const wave = Array.from({ length: 6 }, () => base - random() * height * 0.2)
    let path = `M0 ${height}V${wave[0].toFixed(1)}`
    for (let i = 1; i < wave.length; i += 1) {
      const from = ((i - 1) * width) / 5
      const to = (i * width) / 5
      const middle = ((from + to) / 2).toFixed(1)
      path += `C${middle} ${wave[i - 1].toFixed(1)} ${middle} ${wave[i].toFixed(1)} ${to.toFixed(1)} ${wave[i].toFixed(1)}`
    }
    body += `<path d="${path}V${height}Z" fill="hsl(${hue + layer * 14} 62% ${46 - layer * 9}%)" opacity=".62"/>`
  }
  return body
}

function orbits(random: Random, width: number, height: number, hue: number): string {
  const x = width * 0.7
  const y = height * 0.5
  let body = `<circle cx="${x}" cy="${y}" r="${height * 0.17}" fill="hsl(${hue + 30} 90% 66%)"/>`
  for (let i = 1; i <= 4; i += 1) {
    const r = height * (0.17 + i * 0.13)
    const angle = random() * Math.PI * 2
    const dot = `cx="${(x + Math.cos(angle) * r).toFixed(1)}" cy="${(y + Math.sin(angle) * r).toFixed(1)}"`
    body += `<circle cx="${x}" cy="${y}" r="${r}" fill="none" stroke="#fff" stroke-opacity="${0.42 - i * 0.07}" stroke-width="2"/>`
    body += `<circle ${dot} r="${6 + random() * 9}" fill="hsl(${hue + i * 40} 85% 72%)"/>`
  }
  return body
}

/** A picture for a banner or an article: always the same for the same name, and without words. */
export function scene(name: string, width = 750, height = 360): string {
  const random = randomFrom(seedOf(name))
  const hue = Math.floor(random() * 360)
  const sky = `<defs><linearGradient id="s" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="hsl(${hue} 70% 22%)"/><stop offset="1" stop-color="hsl(${hue + 48} 74% 40%)"/></linearGradient><radialGradient id="l"><stop offset="0" stop-color="#fff" stop-opacity=".5"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient></defs><rect width="${width}" height="${height}" fill="url(#s)"/>`
  const light = `<circle cx="${width * (0.15 + random() * 0.7)}" cy="${height * 0.25}" r="${height * 0.6}" fill="url(#l)"/>`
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
