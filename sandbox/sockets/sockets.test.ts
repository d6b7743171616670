/*
 * Runs the upgrade handler behind a real HTTP server and talks to it with ws clients. connect
 * collects incoming frames in a queue from the start, and next takes them out in order until one
 * fits, dropping the others, so a test has to ask for frames in the order in which they are sent.
 * The world name in the cookie ties a socket to the world that the test changes by other means,
 * and each test has its own.
 */
import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { visitSandbox } from '../client.ts'
import { sendNextMessage } from '../messages.ts'
import { getWorld } from '../world.ts'
import { upgrade } from './upgrade.ts'

let server: Server
let address = ''

beforeAll(async () => {
  // Port 0 lets the system pick a free one, which is read back once the server listens.
  server = createServer().on('upgrade', upgrade).listen(0, '127.0.0.1')
  await once(server, 'listening')
  address = `ws://127.0.0.1:${(server.address() as AddressInfo).port}`
})

afterAll(() => server.close())

/** Opens a socket in a world, and reads its frames one after the other. */
function connect(path: string, world: string) {
  const socket = new WebSocket(address + path, { headers: { cookie: `sandbox-world=${world}` } })
  const frames: string[] = []
  socket.on('message', (data) => frames.push(String(data)))
  return {
    socket,
    opened: once(socket, 'open'),
    send: (frame: object) => socket.send(JSON.stringify(frame)),
    /** The next frame that contains a text. Prices may arrive in between at any time. */
    async next(text: string) {
      for (;;) {
        // The listener above was added first, so the frame is already in the queue when this wait
        // ends.
        while (!frames.length) await once(socket, 'message')
        const frame = frames.shift() ?? ''
        if (frame.includes(text)) return JSON.parse(frame)
      }
    },
  }
}

test('a channel is acknowledged, then tells its price and the notices of its user', async () => {
  const app = visitSandbox('sockets')
  const { access_token } = await app.signIn()
  const { socket, opened, send, next } = connect(`/ws/?token=${access_token}`, 'sockets')
  await opened
  send({ method: 'SUBSCRIBE', params: ['BTCUSDT@ticker', 'notify'], id: 7 })
  expect(await next('result')).toEqual({ result: null, id: 7 })
  expect(await next('ticker')).toMatchObject({ channel: 'BTCUSDT@ticker', data: { symbol: 'BTCUSDT' } })
  send({ method: 'UNSUBSCRIBE', params: ['BTCUSDT@ticker'], id: 8 })
  expect(await next('result')).toEqual({ result: null, id: 8 })

  // Called directly, so that the test needn't wait for the 8 seconds that the first message takes
  // on its own.
  sendNextMessage(getWorld('sockets'), '10001')
  expect(await next('notify')).toMatchObject({ channel: 'notify', data: { id: expect.any(Number) } })

  // Listened for before the request, since the socket may close before the answer arrives.
  const closed = once(socket, 'close')
  await app.post('/sandbox/scenario', { socket: 'cut' })
  await closed
})

test('the market stream begins with every pair of its address, and refuses an unknown one', async () => {
  const path = '/api/bg/v1/market/ws?symbols=BTCUSDT,ETHUSDT&granularities=1m,1H'
  const { socket, next } = connect(path, 'stream')
  const { items }: { items: { symbol: string; granularity: string }[] } = await next('snapshot')
  expect(items.map((item) => `${item.symbol}|${item.granularity}`)).toEqual([
    'BTCUSDT|1m',
    'BTCUSDT|1H',
    'ETHUSDT|1m',
    'ETHUSDT|1H',
  ])
  socket.terminate()

  // ws reports a refused handshake as an error that names the status, and once turns it into a
  // rejection.
  const refused = connect('/api/bg/v1/market/ws?symbols=NONE&granularities=1m', 'stream').opened
  await expect(refused).rejects.toThrow('403')
})
