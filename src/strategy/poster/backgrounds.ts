/**
 * The pictures behind a poster's texts, the same in both themes. Anything eye-catching is on the right and at the
 * bottom, because the texts begin at the top left.
 */
export const POSTER = { width: 540, height: 720 }

type Pen = CanvasRenderingContext2D
export type PosterBackground = (pen: Pen) => void

const { width: W, height: H } = POSTER

/**
 * A number from 0 to 1, always the same for the same input, so that a poster looks alike in the preview and in the
 * album.
 */
const chance = (number: number) => {
  const value = Math.sin(number * 127.1 + 11.7) * 43_758.5453
  return value - Math.floor(value)
}

const range = (count: number) => Array.from({ length: count }, (_, i) => i)

function sky(pen: Pen, top: string, bottom: string) {
  const fill = pen.createLinearGradient(0, 0, 0, H)
  fill.addColorStop(0, top)
  fill.addColorStop(1, bottom)
  pen.fillStyle = fill
  pen.fillRect(0, 0, W, H)
}

/** A soft light. `color` is its red, green and blue. */
function glow(pen: Pen, x: number, y: number, radius: number, color: string, strength: number) {
  const fill = pen.createRadialGradient(x, y, 0, x, y, radius)
  fill.addColorStop(0, `rgba(${color}, ${strength})`)
  fill.addColorStop(1, `rgba(${color}, 0)`)
  pen.fillStyle = fill
  pen.fillRect(0, 0, W, H)
}

function disc(pen: Pen, x: number, y: number, radius: number) {
  pen.beginPath()
  pen.arc(x, y, radius, 0, Math.PI * 2)
  pen.fill()
}

function stars(pen: Pen, count: number, lowest: number) {
  for (const i of range(count)) {
    pen.fillStyle = `rgba(255, 255, 255, ${0.12 + chance(i) * 0.4})`
    disc(pen, chance(i + 100) * W, chance(i + 200) * lowest, 0.6 + chance(i + 300))
  }
}

/** The area below a line of heights, from the left edge to the right. */
function ground(pen: Pen, heightAt: (x: number) => number) {
  pen.beginPath()
  pen.moveTo(0, H)
  for (let x = 0; x <= W; x += 4) pen.lineTo(x, heightAt(x))
  pen.lineTo(W, H)
  pen.fill()
}

/** Candles that climb to a gold light. */
const rally: PosterBackground = (pen) => {
  sky(pen, '#0c0f16', '#17130a')
  glow(pen, W, 330, 330, '228, 178, 77', 0.34)
  for (const i of range(15)) {
    const rises = chance(i + 5) > 0.28
    const x = 20 + i * 36
    const middle = 655 - (i / 14) ** 1.7 * 330 + (chance(i + 40) - 0.5) * 34
    const body = 22 + chance(i + 60) * 44
    pen.globalAlpha = 0.16 + (i / 14) * 0.74
    pen.fillStyle = rises ? '#e4b24d' : '#6d5a33'
    pen.fillRect(x + 8, middle - body, 2, body * 2)
    pen.fillRect(x, middle - body / 2, 18, body)
  }
  pen.globalAlpha = 1
}

/** Ridges one behind the other, under a moon. */
const ridges: PosterBackground = (pen) => {
  sky(pen, '#08101d', '#1c3a4f')
  stars(pen, 70, 400)
  glow(pen, 472, 404, 210, '173, 216, 230', 0.4)
  pen.fillStyle = '#e6f1f5'
  disc(pen, 472, 404, 42)
  for (const [i, color] of ['#23495d', '#193849', '#102735', '#0a1922'].entries()) {
    pen.fillStyle = color
    ground(pen, (x) => {
      const far = x / (86 - i * 9) + i * 2.3
      return 468 + i * 56 - Math.abs(Math.sin(far)) * (86 - i * 12) - Math.sin(far * 3.1) * 9
    })
  }
}

/** A low sun over a plain of lines. */
const horizon: PosterBackground = (pen) => {
  const line = 520
  sky(pen, '#0e0a1f', '#2a1238')
  stars(pen, 50, 420)
  glow(pen, 400, line, 300, '255, 122, 89', 0.44)
  const sun = pen.createLinearGradient(0, line - 110, 0, line)
  sun.addColorStop(0, '#ffd27a')
  sun.addColorStop(1, '#f0527a')
  pen.fillStyle = sun
  pen.beginPath()
  pen.arc(400, line, 108, Math.PI, 0)
  pen.fill()
  pen.fillStyle = '#140b26'
  pen.fillRect(0, line, W, H - line)
  pen.strokeStyle = 'rgba(226, 108, 190, 0.5)'
  pen.beginPath()
  for (const i of range(9)) {
    const y = line + (i / 8) ** 2 * (H - line)
    pen.moveTo(0, y)
    pen.lineTo(W, y)
  }
  for (const i of range(25)) {
    pen.moveTo(400 + (i - 12) * 20, line)
    pen.lineTo(400 + (i - 12) * 130, H)
  }
  pen.stroke()
}

/** A planet with its ring. */
const orbit: PosterBackground = (pen) => {
  sky(pen, '#070b14', '#0b1a2b')
  stars(pen, 130, H)
  glow(pen, 430, 520, 260, '46, 194, 176', 0.3)
  const ring = (from: number, to: number) => {
    for (const i of range(4)) {
      pen.strokeStyle = `rgba(245, 209, 118, ${0.75 - i * 0.17})`
      pen.lineWidth = 3
      pen.beginPath()
      pen.ellipse(430, 520, 178 + i * 9, 44 + i * 4, -0.36, from, to)
      pen.stroke()
    }
  }
  ring(Math.PI, Math.PI * 2)
  const ball = pen.createRadialGradient(396, 470, 10, 430, 520, 118)
  ball.addColorStop(0, '#7fe8d4')
  ball.addColorStop(0.5, '#1c8c86')
  ball.addColorStop(1, '#062a33')
  pen.fillStyle = ball
  disc(pen, 430, 520, 104)
  ring(0, Math.PI)
}

/** Ribbons of light that swing upwards. */
const currents: PosterBackground = (pen) => {
  sky(pen, '#06110f', '#08231f')
  glow(pen, 520, 400, 320, '8, 232, 177', 0.22)
  for (const i of range(26)) {
    const ribbon = pen.createLinearGradient(0, 0, W, 0)
    ribbon.addColorStop(0, 'rgba(8, 232, 177, 0.06)')
    ribbon.addColorStop(1, i % 5 ? 'rgba(8, 232, 177, 0.62)' : 'rgba(245, 209, 118, 0.9)')
    pen.strokeStyle = ribbon
    pen.lineWidth = i % 5 ? 1.2 : 2.2
    pen.beginPath()
    for (let x = 0; x <= W; x += 6) {
      const swing = Math.sin(x / 92 + i * 0.09) * (52 - i)
      pen.lineTo(x, 650 - (x / W) ** 2 * 250 + swing + (i - 13) * (2 + (x / W) * 7))
    }
    pen.stroke()
  }
}

/** A city at night, its towers taller to the right. */
const skyline: PosterBackground = (pen) => {
  sky(pen, '#0a0d1a', '#2b2140')
  stars(pen, 50, 330)
  glow(pen, 430, 640, 380, '247, 147, 26', 0.34)
  for (const row of [0, 1]) {
    for (const i of range(11)) {
      const x = i * 51 - row * 22
      const top = 640 - (i / 10) ** 1.5 * (250 - row * 70) - chance(i + row * 50) * 66 + row * 44
      pen.fillStyle = row ? '#0b0e1b' : '#1c1a35'
      pen.fillRect(x, top, 46, H - top)
      for (const window of range(row * 72)) {
        const [column, floor] = [window % 4, Math.floor(window / 4)]
        const [left, high] = [x + 6 + column * 9, top + 10 + floor * 14]
        const isBehindTexts = left < 320 && high > 630
        if (isBehindTexts || chance(i * 90 + window) < 0.62) continue
        pen.fillStyle = `rgba(255, 205, 120, ${0.35 + chance(window + i) * 0.55})`
        pen.fillRect(left, high, 5, 7)
      }
    }
  }
}

export const POSTER_BACKGROUNDS: readonly PosterBackground[] = [
  rally,
  ridges,
  horizon,
  orbit,
  currents,
  skyline,
]
