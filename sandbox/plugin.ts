import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import type { Plugin, PreviewServer, ViteDevServer } from 'vite'
import { handle } from './service.ts'
import { upgrade } from './sockets/upgrade.ts'

const MAX_BODY = 20 * 1024 * 1024

async function readBody(request: IncomingMessage): Promise<Buffer | null> {
  const parts: Buffer[] = []
  let size = 0
  for await (const part of request as AsyncIterable<Buffer>) {
    size += part.length
    if (size > MAX_BODY) return null
    parts.push(part)
  }
  return Buffer.concat(parts)
}

async function serve(request: IncomingMessage, response: ServerResponse) {
  const body = await readBody(request)
  if (!body) {
    response.writeHead(413, { connection: 'close' }).end()
    return
  }
  const headers = Object.fromEntries(
    Object.entries(request.headers).map(([name, value]) => [name, value?.toString()]),
  )
  const reply = await handle({ method: request.method ?? 'GET', url: request.url ?? '/', headers, body })
  response.writeHead(reply.status, reply.headers)
  if (typeof reply.body === 'string' || reply.body instanceof Uint8Array) response.end(reply.body)
  else await pipeline(reply.body, response)
}

function attach(server: ViteDevServer | PreviewServer) {
  server.middlewares.use((request, response, next) => {
    if (!/^\/(api|sandbox)([/?]|$)/.test(request.url ?? '')) return next()
    // Who hangs up in the middle of a reply is no fault of the service.
    serve(request, response).catch(() => response.destroy())
  })
  server.httpServer?.on('upgrade', upgrade)
}

/** Puts the service's sandbox into the web server, in development and for the built app. */
export function sandboxPlugin(): Plugin {
  return { name: 'torvane-sandbox', configureServer: attach, configurePreviewServer: attach }
}
