import { cleanDeviceId, getKeptDeviceId, keepDeviceId } from './identity'
import { getShell } from './shell'

/** The id that every request carries. It is made when first needed, and kept as long as the storage is. */
export function getDeviceId(): string {
  const kept = getKeptDeviceId()
  if (kept) return kept
  const id = cleanDeviceId(getShell()?.deviceId) || makeId()
  keepDeviceId(id)
  return id
}

function makeId(): string {
  const numbers = crypto.getRandomValues(new Uint32Array(8))
  return `tq-${[...numbers].map((number) => number.toString(16).padStart(8, '0')).join('')}`
}
