import { config } from '@vue/test-utils'
import { vi } from 'vitest'
import { applyAppLocale, startLocale, $tr } from '@/locale'

/**
 * Unit tests run the app in Chinese: `$tr` knows every text, in code and in templates. `await applyAppLocale('en')`
 * switches to English.
 */
vi.mock('@/locale/texts', async () => {
  const { readTexts } = await import('./texts.ts')
  return {
    fetchTexts: async (locale: 'zh-Hans' | 'en') => readTexts(locale),
    readFirstTexts: () => undefined,
  }
})

await startLocale()
await applyAppLocale('zh-Hans', { persist: false })
config.global.mocks.$tr = $tr
