import addresses from 'virtual:texts'
import type { Locale } from '@/platform/identity'
import { getPageData } from '@/platform/system'

export type Texts = Readonly<Record<string, string>>

/**
 * Fetches the texts of a language. They are a data file next to the script: by key, and for English by the Chinese
 * text too.
 */
export async function fetchTexts(locale: Locale): Promise<Texts> {
  const reply = await fetch(addresses[locale])
  if (!reply.ok) throw new Error(`texts of ${locale}: ${reply.status}`)
  return reply.json()
}

/** The texts that came with the page: everything that the app's first script needs. See `scripts/page.ts`. */
export function readFirstTexts(locale: Locale): Texts | undefined {
  const texts = getPageData('texts')
  return texts ? JSON.parse(texts)[locale] : undefined
}
