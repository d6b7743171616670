/*
 * Answers the WebSocket handshakes whose path begins with /ws/ and acknowledges each frame that
 * names a method, without sending any channel data. upgrade settles the world and its scenario
 * while the connection is still plain HTTP, and only then completes the handshake; appSocket takes
 * the connection from there. Until it closes, a handle in world.sockets lets others end it.
 */
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'
import { scenarioOf } from './scenarios.ts'
import { worldOfCookie, type World } from './world.ts'

const PING_EVERY = 20_000

const server = new WebSocketServer({ noServer: true })

function keepAlive(world: World, socket: WebSocket) {
  const handle = { close: () => socket.close(1012, 'sandbox') }
  world.sockets.add(handle)
  const ping = setInterval(() => socket.send('{"type":"ping"}'), PING_EVERY)
  socket.on('close', () => {
    clearInterval(ping)
    world.sockets.delete(handle)
  })
}

function readFrame(text: string): { method?: string; id?: unknown } {
  try {
    // The text "null" is valid JSON, so without the fallback, reading frame.method would throw.
    return JSON.parse(text) ?? {}
  } catch {
    return {}
  }
}

function appSocket(world: World, socket: WebSocket) {
  keepAlive(world, socket)
  socket.on('message', (data) => {
    const frame = readFrame(String(data))
    if (frame.method) socket.send(JSON.stringify({ result: null, id: frame.id }))
  })
}

/** Takes over the socket requests that are ours; others, such as the live reload's, pass by. */
export function upgrade(request: IncomingMessage, raw: Duplex, head: Buffer) {
  const { pathname } = new URL(request.url ?? '/', 'http://sandbox')
  if (!pathname.startsWith('/ws/')) return
  const world = worldOfCookie(request.headers.cookie)
  if (scenarioOf(world).socket === 'cut') {
    raw.end('HTTP/1.1 503 Service Unavailable\r\nconnection: close\r\n\r\n')
    return
  }
  server.handleUpgrade(request, raw, head, (socket) => appSocket(world, socket))
}
