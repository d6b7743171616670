/*
 * Serves images and short films: SVGs drawn on request from the name in the path, and video files
 * with their posters read from disk. Drawings go through drawn, which sets their type and an hour
 * of caching. video checks the name, reads the whole file and then answers with all of it or the
 * byte range asked for.
 */
import { readFile } from 'node:fs/promises'
import { resolve } from 'node:path'
import { notFound, RawReply, Refusal, type Call } from '../call.ts'
import { findCoin } from '../market/coins.ts'
import { badge, frame, scene } from '../pictures/drawings.ts'
import { get } from '../router.ts'

const drawn = (body: string) =>
  new RawReply('image/svg+xml', body, { headers: { 'cache-control': 'max-age=3600' } })

function coinIcon(call: Call) {
  const coin = findCoin(call.params.name.replace(/\.svg$/, ''))
  if (!coin) throw new Refusal(['图片不存在', 'No such picture'], { status: 404, code: 404 })
  return drawn(badge(coin.symbol[0], coin.colour))
}

const VIDEOS = resolve(import.meta.dirname, '../pictures/videos')

/** Films and their posters. iPhones ask for a film piece by piece, and play no other kind. */
async function video(call: Call) {
  // Only word characters and hyphens may precede the extension. A slash or a second dot leaves
  // type undefined, so the path stays inside VIDEOS.
  const [, type] = /^[\w-]+\.(mp4|webp)$/.exec(call.params.name) ?? []
  const whole = type && (await readFile(resolve(VIDEOS, call.params.name)).catch(() => null))
  if (!whole) throw notFound()
  const mime = type === 'mp4' ? 'video/mp4' : 'image/webp'
  const headers = { 'accept-ranges': 'bytes', 'cache-control': 'max-age=3600' }
  // Understands "bytes=5-" and "bytes=5-9". Other forms, such as "bytes=-500" or a list, do not
  // match and get the whole file.
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(call.request.headers?.range ?? '') ?? []
  if (!from)
    return new RawReply(mime, whole, { headers: { ...headers, 'content-length': `${whole.length}` } })

  // Both ends are inclusive. For a file of 1000 bytes, "bytes=900-" becomes 900 to 999, and an end
  // past the file is cut to 999.
  const [start, end] = [Number(from), Math.min(Number(to || Infinity), whole.length - 1)]
  if (start > end) {
    return new RawReply(mime, '', { status: 416, headers: { 'content-range': `bytes */${whole.length}` } })
  }
  // subarray leaves out its end index, hence the + 1: 900 to 999 is 100 bytes.
  const piece = whole.subarray(start, end + 1)
  const range = {
    'content-range': `bytes ${start}-${end}/${whole.length}`,
    'content-length': `${piece.length}`,
  }
  return new RawReply(mime, piece, { status: 206, headers: { ...headers, ...range } })
}

/** The pictures that the sample data refers to, drawn from their names. */
export const pictureCalls = [
  get('/api/pictures/coins/{name}', 'none', coinIcon),
  get('/api/pictures/scenes/{name}', 'none', (call) => drawn(scene(call.params.name))),
  get('/api/pictures/videos/{name}', 'none', video),
  get('/api/pictures/frames/{name}', 'none', (call) => drawn(frame(call.params.name))),
]
