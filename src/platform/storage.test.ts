/*
 * Makes the browser's storage refuse a write, then checks that the new value outlives the refusal
 * in memory until another window writes the same key.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { onStoredElsewhere, storage } from './storage'

afterEach(() => vi.restoreAllMocks())

function setItem() {
  throw new DOMException('full', 'QuotaExceededError')
}

test('what the browser refuses to store lasts for this run, and replaces what it still has', () => {
  storage.set('mark', 'old')
  storage.set('other', 1)
  // Reading and removing still reach the real storage, so the outdated "old" can be deleted. They
  // are bound because they would otherwise run on the stub.
  const { getItem, removeItem } = localStorage
  vi.stubGlobal('localStorage', {
    getItem: getItem.bind(localStorage),
    removeItem: removeItem.bind(localStorage),
    setItem,
  })
  vi.spyOn(console, 'warn').mockReturnValue()
  storage.set('mark', 'new')
  expect([storage.get('mark'), storage.faultOf('mark'), storage.faultOf('other')]).toEqual([
    'new',
    'full',
    undefined,
  ])
  expect(localStorage.getItem('torvane:mark')).toBeNull()

  vi.unstubAllGlobals()
  onStoredElsewhere(() => {})
  // A window gets no storage event for its own writes, so the test sends one.
  localStorage.setItem('torvane:mark', '"of another window"')
  window.dispatchEvent(new StorageEvent('storage', { key: 'torvane:mark' }))
  expect([storage.get('mark'), storage.faultOf('mark')]).toEqual(['of another window', undefined])
})
