import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { build, type Plugin, type ResolvedConfig } from 'vite'
import { readTextsOf, textsPlugin } from './texts.ts'

const EARLY = '<!-- early.ts -->'
/** The chunk of the app's first script. */
export const START = 'start'
/** The chunk of the home tab's sections. The page fetches it alongside the app's first script. */
export const HOME_SECTIONS = 'home-sections'

/**
 * Writes into the page what its first paint and its first calls would otherwise have to wait for: `src/early.ts`, the
 * style sheets and first texts of the app and its home tab, the start screen's picture, and the connection to the
 * service if that has its own host. A built page also says what the browser may let it do.
 */
export function pagePlugin(): Plugin {
  let config: ResolvedConfig
  return {
    name: 'torvane-page',
    configResolved(resolved) {
      config = resolved
    },
    transformIndexHtml: {
      order: 'post',
      async handler(html, { bundle }) {
        if (!html.includes(EARLY)) throw new Error(`index.html has no place for ${EARLY}`)
        const service = /^https?:\/\/[^/]+/.exec(String(config.env.API_BASE_URL ?? ''))?.[0]
        const connection = service ? `<link rel="preconnect" href="${service}" crossorigin>` : ''
        const icon = readFileSync(join(config.publicDir, 'icon.svg'), 'utf8').trim()
        const early = (await buildEarlyScript(config)).trim()
        // In development, the web server adds scripts of its own.
        const policy = bundle ? writePolicy(early, config.env) : ''
        return html
          .replace(EARLY, () => `${policy}${connection}<script>${early}</script>`)
          .replace('</head>', () => `${linkHomeSections()}</head>`)
          .replace('</body>', () => `${writeFirstTexts()}</body>`)
          .replace(/<img src="\/icon.svg" alt="(.+?)"(.*?) \/>/, (_, name, size) =>
            icon.replace('<svg', `<svg role="img" aria-label="${name}"${size}`),
          )
          .replace(/<link rel="stylesheet"[^>]* href="([^"]+)">/g, inline)

        function findChunk(name: string) {
          const chunk = Object.values(bundle ?? {}).find((it) => it.type === 'chunk' && it.name === name)
          return chunk?.type === 'chunk' ? chunk : undefined
        }

        /** In both languages, three kilobytes each. All other texts come later, in the chosen language. */
        function writeFirstTexts(): string {
          const chunks = [START, HOME_SECTIONS].flatMap((name) => findChunk(name) ?? [])
          if (!chunks.length) return ''
          const code = chunks.map((chunk) => chunk.code).join('\n')
          const texts = JSON.stringify(readTextsOf(code)).replaceAll('<', '\\u003c')
          return `<script type="application/json" id="data-texts">${texts}</script>`
        }

        function linkHomeSections(): string {
          const chunk = findChunk(HOME_SECTIONS)
          if (!chunk) return ''
          const sheets = [...(chunk.viteMetadata?.importedCss ?? [])]
          return [
            `<link rel="modulepreload" crossorigin href="${config.base}${chunk.fileName}">`,
            ...sheets.map((file) => `<link rel="stylesheet" href="${config.base}${file}">`),
          ].join('')
        }

        function inline(link: string, address: string): string {
          const sheet = bundle?.[address.slice(config.base.length)]
          if (sheet?.type !== 'asset') return link
          // The disabled link loads nothing. It tells later chunks that they needn't fetch this sheet either.
          return `<style>${String(sheet.source).trim()}</style>\n    <link rel="stylesheet" disabled href="${address}">`
        }
      },
    },
  }
}

/**
 * What the browser lets the app do, whatever gets into it: run its own scripts, and send data to the service only.
 * News and coins have pictures from hosts that no build knows.
 */
function writePolicy(early: string, settings: Record<string, string | undefined>): string {
  const hash = createHash('sha256').update(early).digest('base64')
  const anyPicture = '* data: blob:'
  const rules = {
    'default-src': "'self'",
    'script-src': `'self' 'sha256-${hash}'`,
    'style-src': "'self' 'unsafe-inline'",
    'connect-src': ["'self'", ...serviceHosts(settings), 'data:', 'blob:'].join(' '),
    'img-src': anyPicture,
    'media-src': anyPicture,
    'frame-src': "'none'",
    'object-src': "'none'",
    'base-uri': "'none'",
    'form-action': "'none'",
  }
  const content = Object.entries(rules).map((rule) => rule.join(' '))
  return `<meta http-equiv="Content-Security-Policy" content="${content.join('; ')}">`
}

/** The service's sockets are at the host of its API, unless a setting names another one. */
function serviceHosts({ API_BASE_URL, WS_BASE_URL, BG_MARKET_WS_URL }: Record<string, string | undefined>) {
  const addresses = [API_BASE_URL, API_BASE_URL?.replace(/^\s*http/i, 'ws'), WS_BASE_URL, BG_MARKET_WS_URL]
  const hosts = addresses.map((address) => /^\s*((?:http|ws)s?:\/\/[^/?#\s]+)/i.exec(address ?? '')?.[1])
  return new Set(hosts.filter((host) => host !== undefined))
}

/** One small script without modules, so that it runs as soon as the browser reaches it. */
async function buildEarlyScript({ root, base, mode, envPrefix, resolve }: ResolvedConfig): Promise<string> {
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    root,
    base,
    mode,
    envPrefix,
    resolve: { alias: resolve.alias },
    plugins: [textsPlugin()],
    build: {
      write: false,
      copyPublicDir: false,
      modulePreload: false,
      target: 'es2022',
      rolldownOptions: { input: 'src/early.ts', output: { format: 'iife' } },
    },
  })
  const [output] = [result].flat()
  if (!output || !('output' in output)) throw new Error('src/early.ts was not built')
  return output.output[0].code
}
