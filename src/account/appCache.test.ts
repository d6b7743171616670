/*
 * Checks what emptying the cache spares, and how its size is counted and shown. The first test
 * stores through the modules that own the keys, so a key renamed there but not in the kept set
 * shows up as a size above 0.
 */
import { expect, test } from 'vitest'
import { storeTokens } from '@/api/session'
import { keepLocaleChoice } from '@/platform/identity'
import { storage } from '@/platform/storage'
import { useTheme } from '@/platform/theme'
import { clearCache, formatBytes, measureCache } from './appCache'
import { useNotificationSettings } from './notificationSettings'
import { noteUser, replaceUserInfo } from '@/session/userInfo'
import { storeForUser } from '@/session/userState'

test('the cache is what is neither the login nor a setting nor a try without an answer; it is measured in bytes of UTF-8', () => {
  storeTokens('token', 'refresh')
  replaceUserInfo({ id: 1 })
  noteUser('1')
  keepLocaleChoice('en')
  useTheme().toggleTheme('light')
  useTheme().setThemeVars('primary')
  useNotificationSettings().turn('strategyUpdate', false)
  // Something may have started, although no answer came.
  storeForUser('open-tries', [{ name: 'start', at: 1 }])
  storeForUser('seen-settings', { 7: { leverage: 5 } })
  const kept = { ...localStorage }
  expect(measureCache()).toBe(0)

  storage.set('note', '中')
  // 3 bytes for the character and 2 for its JSON quotes; the key doesn't count. The emoji below
  // adds 4 + 2.
  expect(measureCache()).toBe(5)
  storage.set('smile', '😀')
  expect(measureCache()).toBe(11)

  clearCache()
  expect({ ...localStorage }).toEqual(kept)
})

// The unit is chosen before rounding: 1,048,575 bytes are still KB, and 1023.999 rounds to 1024.
// Nothing goes beyond GB.
test.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1536, '1.5 KB'],
  [1_048_575, '1024 KB'],
  [1_048_576, '1 MB'],
  [5 * 1024 ** 4, '5120 GB'],
])('%i bytes are %s', (bytes, text) => expect(formatBytes(bytes)).toBe(text))
