/*
 * Follows the device id through its sources: the stored one first, then the phone's, else a random
 * one that is kept.
 */
import { beforeEach, expect, test } from 'vitest'
import { getDeviceId } from './device'
import { storage } from './storage'

beforeEach(() => storage.remove('tq_device_id'))

test('a device keeps the identity that it was given at first', () => {
  const id = getDeviceId()
  // Eight 32-bit numbers, each padded to 8 hex digits, make 64.
  expect(id).toMatch(/^tq-[0-9a-f]{64}$/)
  expect(getDeviceId()).toBe(id)
})

test('a stored identity is cleaned for use and stays as it is in storage', () => {
  storage.set('tq_device_id', ` ${'x'.repeat(200)} `)
  expect(getDeviceId()).toBe('x'.repeat(128))
  // 200 letters and two spaces: reading cleans the id but writes nothing back.
  expect(storage.text('tq_device_id')).toHaveLength(202)
})

test('a stored "null" is no identity', () => {
  storage.set('tq_device_id', 'null')
  // The call on the left runs first and stores the new id.
  expect(getDeviceId()).toBe(storage.text('tq_device_id'))
  expect(getDeviceId()).toMatch(/^tq-/)
})

test("a phone's own id is taken over, as far as it fits", () => {
  window.torvaneShell = { deviceId: 'x'.repeat(200) }
  expect(getDeviceId()).toBe('x'.repeat(128))
  delete window.torvaneShell
  expect(storage.text('tq_device_id')).toHaveLength(128)
})
