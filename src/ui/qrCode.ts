import { encodeQR } from 'qr'

/** Large enough for a phone's scanner to find it in a picture from the album. */
const SIZE = 640
/** Scanners need white around the code, as wide as four of its squares. */
const MARGIN = 4

/** Draws a text as a QR code and gives the address of a PNG with it. */
export function drawQrCode(text: string): string {
  const rows = encodeQR(text, 'raw', { ecc: 'high', border: MARGIN })
  const canvas = document.createElement('canvas')
  canvas.width = SIZE
  canvas.height = SIZE
  const context = canvas.getContext('2d')
  if (!context) throw new Error('nothing to draw on')
  context.fillStyle = '#fff'
  context.fillRect(0, 0, SIZE, SIZE)
  context.fillStyle = '#000'
  const edge = (place: number) => Math.round((place * SIZE) / rows.length)
  for (const [y, row] of rows.entries()) {
    for (const [x, isDark] of row.entries()) {
      if (isDark) context.fillRect(edge(x), edge(y), edge(x + 1) - edge(x), edge(y + 1) - edge(y))
    }
  }
  return canvas.toDataURL('image/png')
}
