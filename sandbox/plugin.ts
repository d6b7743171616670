import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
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
/** In bytes. A shorter reply fits into one packet anyway. */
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
  // Node's own date ignores the clock that journeys set. What browsers keep for a while has to have theirs.
  if (reply.headers['cache-control'] === 'no-store') response.setHeader('Date', new Date().toUTCString())
  await answer(response, reply, headers['accept-encoding'])
}

async function answer(response: ServerResponse, reply: SandboxReply, accepted?: string) {
  const { status, headers, body: content } = await compressed(reply, accepted)
  response.writeHead(status, headers)
  if (typeof content === 'string' || content instanceof Uint8Array) response.end(content)
  else await pipeline(content, response)
}

/** Compresses texts, as any real service does, so that measured times mean something. */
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
    // It isn't the service's fault if somebody hangs up in the middle of a reply.
    serve(request, response).catch(() => response.destroy())
  })
  server.httpServer?.on('upgrade', upgrade)
}

/** No other site may show the app in a frame, where users would tap what they don't see. Only a header can say so. */
function forbidFrames(server: PreviewServer) {
  server.middlewares.use((_request, response, next) => {
    response.setHeader('Content-Security-Policy', "frame-ancestors 'none'")
    next()
  })
}

/** Files named after their content never change, so browsers keep them, as they would from any real server. */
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

/** The page with which the app starts. Browsers keep it for a day, and the app fetches a new one at each start. */
function keepPage(server: PreviewServer) {
  const { root, build } = server.config
  server.middlewares.use((request, response, next) => {
    if (request.url !== '/') return next()
    void readFile(join(root, build.outDir, 'index.html'), 'utf8').then(async (body) => {
      const etag = `"${createHash('sha256').update(body).digest('hex').slice(0, 16)}"`
      const headers = { 'content-type': 'text/html', 'cache-control': 'max-age=86400', etag }
      const isKnown = request.headers['if-none-match'] === etag
      const reply = isKnown ? { status: 304, headers, body: '' } : { status: 200, headers, body }
      await answer(response, reply, String(request.headers['accept-encoding']))
    }, next)
  })
}

/** Adds the service's sandbox to the web server, in development and for the built app. */
export function sandboxPlugin(): Plugin {
  return {
    name: 'torvane-sandbox',
    configureServer: attach,
    configurePreviewServer(server) {
      forbidFrames(server)
      attach(server)
      keepAssets(server)
      keepPage(server)
    },
  }
}
