/*
 * Checks how stored notification settings are read, changed and applied to message categories. The
 * cases share the stored value and the module's own state, so the last assertion depends on the
 * switch turned off just before it.
 */
import { expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import { isAnnounced, readNotificationSettings, useNotificationSettings } from './notificationSettings'

test.each([
  ['nothing', undefined, { strategyUpdate: true, securityAlert: true, aiBrief: false }],
  ['a text for a switch', { strategyUpdate: 'false' }, { strategyUpdate: true }],
  ['a time among blanks', { quietStart: ' 23:30 ' }, { quietStart: '23:30' }],
  ['no time', { quietStart: '7:30', quietEnd: 9 }, { quietStart: '22:00', quietEnd: '08:00' }],
])('reads %s', (_, stored, settings) => {
  storage.set('notificationSettings', stored)
  expect(readNotificationSettings()).toMatchObject(settings)
})

test('a switch keeps what earlier versions have stored, and decides on its own messages only', () => {
  // This is stored after the module read its settings on loading, so both values survive only
  // because turn reads the storage again.
  storage.set('notificationSettings', { aiBrief: true, quietStart: '21:00' })
  useNotificationSettings().turn('securityAlert', false)
  expect(storage.get('notificationSettings')).toEqual({
    ...readNotificationSettings(),
    securityAlert: false,
    aiBrief: true,
    quietStart: '21:00',
  })
  // "Activity" finds its switch in lower case; "constructor" finds none, because the lookup is a
  // Map.
  const categories = ['system', 'Activity', 'trade', 'asset', '', 'constructor']
  expect(categories.filter(isAnnounced)).toEqual(['trade', 'asset', '', 'constructor'])
})
