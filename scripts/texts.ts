import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { Plugin } from 'vite'

type Locale = 'zh-Hans' | 'en'
type Family = Record<string, [chinese: string, english: string]>

const FOLDER = resolve(import.meta.dirname, '../src/locale/texts')
const KEYED = ['top-level', 'dotted', 'groups']
/** The order matters: if several phrases have the same Chinese text, the last one gives its English. */
const PHRASES = ['core', 'account', 'activity', 'home', 'strategy', 'authoring', 'bitget', 'chinese-keys']
const LOCALES: Locale[] = ['zh-Hans', 'en']

/**
 * Every text of a language by its key and, in English, by its Chinese text too, so that `$tr` needs only one look-up.
 */
export function readTexts(locale: Locale): Record<string, string> {
  const keyed = readFamilies(KEYED)
  const phrases = readFamilies(PHRASES)
  if (locale === 'zh-Hans') {
    const translated = [...keyed, ...phrases].filter(([key, [chinese]]) => key !== chinese)
    return Object.fromEntries(translated.map(([key, [chinese]]) => [key, chinese]))
  }
  const keyOf = new Map(phrases.map(([key, [chinese]]) => [chinese, key]))
  return Object.fromEntries([
    ...keyed.map(([key, [, english]]) => [key, english]),
    // The text comes right after its key, so that the compression finds both copies of the English in one place.
    ...phrases.flatMap(([key, [chinese, english]]) =>
      keyOf.get(chinese) === key
        ? [
            [key, english],
            [chinese, english],
          ]
        : [[key, english]],
    ),
  ])
}

function readFamilies(names: string[]): [string, Family[string]][] {
  return names.flatMap((name) =>
    Object.entries(JSON.parse(readFileSync(`${FOLDER}/${name}.json`, 'utf8')) as Family),
  )
}

/** The texts, in each language, that some code names as literals or as `family_name${number}`. */
export function readTextsOf(code: string) {
  const literals = new Set([...code.matchAll(/[`'"]([^`'"]+)(?=[`'"])/g)].map(([, literal]) => literal))
  const families = [...code.matchAll(/`(\w+_\w+)\$\{/g)].map(([, start = '']) => start)
  const isNamed = (key: string) => literals.has(key) || families.some((start) => key.startsWith(start))
  const named = (locale: Locale) => Object.entries(readTexts(locale)).filter(([key]) => isNamed(key))
  return Object.fromEntries(LOCALES.map((locale) => [locale, Object.fromEntries(named(locale))]))
}

function files() {
  return LOCALES.map((locale) => {
    const source = JSON.stringify(readTexts(locale))
    const hash = createHash('sha256').update(source).digest('hex').slice(0, 8)
    return { locale, source, name: `assets/texts-${locale}-${hash}.json` }
  })
}

/**
 * `virtual:texts` gives the address of each language's texts: a data file next to the script, fetched when the
 * language is used.
 */
export function textsPlugin(): Plugin {
  const id = 'virtual:texts'
  let base = '/'
  let serving = false

  const addresses = () =>
    JSON.stringify(Object.fromEntries(files().map(({ locale, name }) => [locale, base + name])))

  return {
    name: 'torvane-texts',
    configResolved(config) {
      base = config.base
      serving = config.command === 'serve'
    },
    resolveId: (source) => (source === id ? `\0${id}` : null),
    load: (source) => (source === `\0${id}` ? `export default ${addresses()}` : null),
    buildStart() {
      if (serving) return
      for (const { name, source } of files()) this.emitFile({ type: 'asset', fileName: name, source })
    },
    configureServer(server) {
      server.watcher.on('change', (file) => {
        if (!file.startsWith(FOLDER)) return
        const module = server.moduleGraph.getModuleById(`\0${id}`)
        if (module) server.moduleGraph.invalidateModule(module)
        server.ws.send({ type: 'full-reload' })
      })
      server.middlewares.use((request, response, next) => {
        const file = request.url?.startsWith(`${base}assets/texts-`)
          ? files().find(({ name }) => request.url === base + name)
          : undefined
        if (!file) return next()
        response.setHeader('Content-Type', 'application/json')
        response.end(file.source)
      })
    },
  }
}
