import { existsSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import type { Plugin, PreviewServer, ViteDevServer } from 'vite'
import type { SandboxReply } from './call.ts'
import { handle } from './service.ts'
import { upgrade } from './sockets/upgrade.ts'

const MAX_BODY = 20 * 1024 * 1024
/** A shorter reply fits into one packet anyway. */
const WORTH_COMPRESSING = 1024

const compress = promisify(gzip)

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
  const { status, headers: answered, body: content } = await compressed(reply, headers['accept-encoding'])
  response.writeHead(status, answered)
  if (typeof content === 'string' || content instanceof Uint8Array) response.end(content)
  else await pipeline(content, response)
}

/** As any real service sends its texts, so that measured times mean something. */
async function compressed(reply: SandboxReply, accepted = ''): Promise<SandboxReply> {
  const { status, headers, body } = reply
  if (typeof body !== 'string' || body.length < WORTH_COMPRESSING || !/\bgzip\b/.test(accepted)) return reply
  return {
    status,
    headers: { ...headers, 'content-encoding': 'gzip', vary: 'accept-encoding' },
    body: await compress(body),
  }
}

function attach(server: ViteDevServer | PreviewServer) {
  server.middlewares.use((request, response, next) => {
    if (!/^\/(api|sandbox)([/?]|$)/.test(request.url ?? '')) return next()
    // Who hangs up in the middle of a reply is no fault of the service.
    serve(request, response).catch(() => response.destroy())
  })
  server.httpServer?.on('upgrade', upgrade)
}

/** What the build names after its content never changes: browsers keep it, as from any real server. */
function keepAssets(server: PreviewServer) {
  const { root, build } = server.config
  server.middlewares.use((request, response, next) => {
    const [path = ''] = (request.url ?? '').split('?')
    if (/^\/assets\/[\w.-]+$/.test(path) && existsSync(join(root, build.outDir, path))) {
      response.setHeader('Cache-Control', 'public, max-age=31536000, immutable')
    }
    next()
  })
}

/** Puts the service's sandbox into the web server, in development and for the built app. */
export function sandboxPlugin(): Plugin {
  return {
    name: 'torvane-sandbox',
    configureServer: attach,
    configurePreviewServer(server) {
      attach(server)
      keepAssets(server)
    },
  }
}
