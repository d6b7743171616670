/*
 * Routes WebSocket handshakes by path, to the app socket or to the market stream. Refusals are
 * written as plain HTTP answers on the raw connection, so they have to come before handleUpgrade.
 * After it, hold registers the socket with the world before the stream opens and sends its first
 * data.
 */
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'
import { scenarioOf } from '../scenarios.ts'
import { worldOfCookie, type World } from '../world.ts'
import { openAppSocket } from './appSocket.ts'
import { openMarketSocket, readTargets } from './marketSocket.ts'

const server = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 })

function refuse(raw: Duplex, status: string) {
  // An error event without a listener would be thrown and could end the process, for instance when
  // the client has already hung up.
  raw.on('error', () => raw.destroy())
  raw.end(`HTTP/1.1 ${status}\r\nconnection: close\r\ncontent-length: 0\r\n\r\n`)
}

/** Lets the world close this socket together with its others. */
function hold(world: World, socket: WebSocket) {
  const handle = { close: () => socket.close(1012, 'sandbox') }
  world.sockets.add(handle)
  socket.on('close', () => world.sockets.delete(handle))
  socket.on('error', () => socket.terminate())
}

/** Takes over the socket requests that are ours. Others, such as the live reload's, pass through. */
export function upgrade(request: IncomingMessage, raw: Duplex, head: Buffer) {
  const url = new URL(request.url ?? '/', 'http://sandbox')
  const market = url.pathname === '/api/bg/v1/market/ws'
  // Matches /ws, /ws/ and what lies below, but not /wsx.
  if (!market && !/^\/ws(\/|$)/.test(url.pathname)) return
  const world = worldOfCookie(request.headers.cookie)
  if (scenarioOf(world).socket === 'cut') return refuse(raw, '503 Service Unavailable')

  const targets = market ? readTargets(url.searchParams) : []
  if (market && !targets.length) return refuse(raw, '403 Forbidden')
  server.handleUpgrade(request, raw, head, (socket) => {
    hold(world, socket)
    if (market) openMarketSocket(world, socket, targets)
    else
      openAppSocket(world, socket, url.searchParams.get('token') ?? request.headers.token?.toString() ?? '')
  })
}
