import { RawReply, Refusal, type Call } from '../call.ts'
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

/** The pictures that sample data points to, drawn by name. */
export const pictureCalls = [
  get('/api/pictures/coins/{name}', 'none', coinIcon),
  get('/api/pictures/scenes/{name}', 'none', (call) => drawn(scene(call.params.name))),
  get('/api/pictures/frames/{name}', 'none', (call) => drawn(frame(call.params.name))),
]
