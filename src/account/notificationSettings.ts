import { readonly, ref } from 'vue'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'

const KEY = 'notificationSettings'

/** What the phone announces. Only two of these have a switch; the others stay as earlier versions wrote them. */
const DEFAULTS = {
  masterEnabled: true,
  strategyUpdate: true,
  marketAlert: true,
  securityAlert: true,
  aiBrief: false,
  systemNotice: true,
  versionUpdate: true,
  soundEnabled: true,
  vibrationEnabled: true,
  doNotDisturb: false,
  quietStart: '22:00',
  quietEnd: '08:00',
}

type NotificationSettings = typeof DEFAULTS
export type NotificationSwitch = 'strategyUpdate' | 'securityAlert'

export function readNotificationSettings(): NotificationSettings {
  const stored = storage.get(KEY)
  const members = isPlainObject(stored) ? stored : {}
  return Object.fromEntries(
    Object.entries(DEFAULTS).map(([name, byDefault]) => [name, readLike(byDefault, members[name])]),
  ) as NotificationSettings
}

/** Reads a switch or a time of day. */
function readLike(byDefault: boolean | string, value: unknown): boolean | string {
  if (typeof byDefault === 'boolean') return typeof value === 'boolean' ? value : byDefault
  const time = typeof value === 'string' ? value.trim() : ''
  return /^\d\d:\d\d$/.test(time) ? time : byDefault
}

const settings = ref(readNotificationSettings())

function turn(name: NotificationSwitch, on: boolean): void {
  settings.value = { ...readNotificationSettings(), [name]: on }
  storage.set(KEY, settings.value)
}

/** Which messages should pop up when they arrive. */
export const useNotificationSettings = () => ({ settings: readonly(settings), turn })

const SWITCHES = new Map<string, NotificationSwitch>([
  ['trade', 'strategyUpdate'],
  ['system', 'securityAlert'],
  ['activity', 'securityAlert'],
])

/** Whether messages of this category pop up. If there is no switch for it, they always do. */
export function isAnnounced(category: string): boolean {
  const name = SWITCHES.get(category.toLowerCase())
  return !name || settings.value[name]
}
