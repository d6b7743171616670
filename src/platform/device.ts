import { getShell } from './shell'
import { storage } from './storage'

const KEY = 'tq_device_id'

/** The identity that every request carries; made at the first need, and kept for as long as the storage is. */
export function getDeviceId(): string {
  const kept = clean(storage.get(KEY))
  if (kept) return kept
  const id = clean(getShell()?.deviceId) || makeId()
  storage.set(KEY, id)
  return id
}

function clean(value: unknown): string {
  const text = String(value ?? '').trim()
  return text === 'null' || text === 'undefined' ? '' : text.slice(0, 128)
}

function makeId(): string {
  const numbers = crypto.getRandomValues(new Uint32Array(8))
  return `tq-${[...numbers].map((number) => number.toString(16).padStart(8, '0')).join('')}`
}
