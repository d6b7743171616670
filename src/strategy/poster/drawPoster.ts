import { $tr } from '@/locale'
import { POSTER, type PosterBackground } from './backgrounds'
import type { PosterFigure } from './posterFigures'

export interface PosterContent {
  title: string
  /** What the figures are about, such as "BTC/USDT · 15m". */
  scope: string
  figures: readonly PosterFigure[]
  /** When it is shared, as text. */
  time: string
}

const LEFT = 32
const ROOM = POSTER.width - 2 * LEFT
const FACE = "-apple-system, 'PingFang SC', 'Noto Sans SC', 'Noto Sans CJK SC', Roboto, sans-serif"
const WHITE = '#ffffff'
const LABEL = '#ffe2a8'
const TONES = { up: '#2ff0bd', down: '#ff8585' }
const SMALLEST = 16

interface TextLook {
  size: number
  color?: string
  weight?: number
  /** A text that is too long gets smaller. With this, it also ends in "…" before it is too small for a title. */
  cut?: boolean
}

/** Draws at twice the size, so that it is sharp in an album. */
export function drawPoster(canvas: HTMLCanvasElement, background: PosterBackground, content: PosterContent) {
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error('no canvas to draw on')
  canvas.width = POSTER.width * 2
  canvas.height = POSTER.height * 2
  pen.scale(2, 2)
  pen.save()
  background(pen)
  pen.restore()
  shade(pen)
  drawTexts(pen, content)
}

/** Darkens the side with the texts on every picture. */
function shade(pen: CanvasRenderingContext2D) {
  const fill = pen.createLinearGradient(0, 0, POSTER.width, 0)
  fill.addColorStop(0, 'rgba(4, 6, 12, 0.62)')
  fill.addColorStop(0.55, 'rgba(4, 6, 12, 0.3)')
  fill.addColorStop(1, 'rgba(4, 6, 12, 0)')
  pen.fillStyle = fill
  pen.fillRect(0, 0, POSTER.width, POSTER.height)
}

function drawTexts(pen: CanvasRenderingContext2D, { title, scope, figures, time }: PosterContent) {
  const write = (text: string, x: number, y: number, look: TextLook) => writeText(pen, text, x, y, look)
  write('TORVANE', LEFT, 54, { size: 20, color: '#e4b24d' })
  write(title, LEFT, 108, { size: 38, cut: true })
  write(scope, LEFT, 142, { size: 22, weight: 500, color: 'rgba(255, 255, 255, 0.8)', cut: true })

  /** Writes a label, and below it the value in this size. */
  const writeFigure = (figure: PosterFigure, x: number, y: number, size: number) => {
    write($tr(figure.label), x, y, { size: Math.max(20, size * 0.36), weight: 500, color: LABEL })
    write(figure.value, x, y + size * 0.95 + 5, {
      size,
      color: figure.tone ? TONES[figure.tone] : WHITE,
    })
  }
  const inPlace = (place: PosterFigure['place']) => figures.filter((figure) => figure.place === place)
  let y = 200
  for (const figure of inPlace('main').slice(0, 1)) {
    writeFigure(figure, LEFT, y, 78)
    y += 128
  }
  for (const figure of inPlace('second').slice(0, 1)) {
    writeFigure(figure, LEFT, y, 46)
    y += 94
  }
  // There is no room for more above the time.
  for (const figure of inPlace('more').slice(0, 3)) {
    writeFigure(figure, LEFT, y, 34)
    y += 76
  }

  write($tr('strategy.poster.sharedAt'), LEFT, POSTER.height - 58, { size: 18, weight: 500, color: LABEL })
  write(time, LEFT, POSTER.height - 30, { size: 24 })
}

function writeText(
  pen: CanvasRenderingContext2D,
  given: string,
  x: number,
  y: number,
  { size, color = WHITE, weight = 700, cut = false }: TextLook,
) {
  const measure = (text: string, px: number) => {
    pen.font = `${weight} ${px}px ${FACE}`
    return pen.measureText(text).width
  }
  let text = given.trim()
  let px = size
  const smallest = cut ? size * 0.7 : SMALLEST
  while (px > smallest && measure(text, px) > ROOM) px -= 1
  const letters = cut ? [...text] : []
  while (letters.length > 1 && measure(text, px) > ROOM) {
    letters.pop()
    text = `${letters.join('').trimEnd()}…`
  }
  pen.font = `${weight} ${px}px ${FACE}`
  pen.shadowColor = 'rgba(0, 0, 0, 0.6)'
  pen.shadowBlur = 8
  pen.fillStyle = color
  pen.fillText(text, x, y)
  pen.shadowBlur = 0
}
