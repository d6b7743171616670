import { storage } from '@/platform/storage'
import { forgetFormDrafts } from '@/session/formDraft'

/**
 * Emptying the cache keeps these: the login, the user's settings, what waits for him after his login has run out, what
 * may have started without an answer, so that trying again doesn't start it twice, and what he has seen of his strategies.
 */
const KEPT = new Set([
  'token',
  'refresh_token',
  'login_mark',
  'userInfor',
  'user_id',
  'user-put-away',
  'open-tries',
  'seen-settings',
  'theme',
  'Theme_Style',
  'notificationSettings',
  'app-locale',
  'personal-center-language',
])

const isKept = (key: string) => KEPT.has(key) || key.startsWith('user-keys/')
const cached = () => storage.entries().filter(({ key }) => !isKept(key))

export const measureCache = () => cached().reduce((sum, { size }) => sum + size, 0)

/** The names under which forms keep what the user has typed and not sent. */
const TYPED = /^(draft|edited|bitget-settings):/
export const hasTyped = () => cached().some(({ key }) => TYPED.test(key))

export function clearCache(): void {
  forgetFormDrafts()
  storage.remove(...cached().map(({ key }) => key))
}

const UNITS = ['B', 'KB', 'MB', 'GB']

export function formatBytes(bytes: number): string {
  const unit = bytes > 0 ? Math.min(UNITS.length - 1, Math.floor(Math.log2(bytes) / 10)) : 0
  return `${Number((bytes / 1024 ** unit).toFixed(2))} ${UNITS[unit]}`
}
