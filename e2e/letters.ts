import { readFile } from 'node:fs/promises'
import type { BrowserContext } from '@playwright/test'

/** From now on, pages show as on a phone whose user has enlarged its text. */
export async function enlargeLetters(context: BrowserContext) {
  const tokens = await readFile('src/app/tokens.css', 'utf8')
  const sizes = [...tokens.matchAll(/(--text-\w+): (\d+)px/g)].map(
    ([, name, size]) => `${name}: ${Number(size) * 1.3}px !important;`,
  )
  await context.addInitScript(
    (rule) => {
      const sheet = new CSSStyleSheet()
      sheet.replaceSync(rule)
      document.adoptedStyleSheets = [sheet]
    },
    `:root { ${sizes.join(' ')} }`,
  )
}
