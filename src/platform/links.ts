const WEB = /^https?:\/\//i
const STORE = /^(itms-apps|itms-appss|itms-services|market):\/\//i

export const isWebLink = (url: string) => WEB.test(url.trim())

/** Scheme and host of a web address; empty for anything else. */
export function getWebOrigin(url: string): string {
  try {
    return isWebLink(url) ? new URL(url.trim()).origin : ''
  } catch {
    return ''
  }
}

/** Opens a link outside the app: web addresses and app stores only. Returns whether it did. */
export function openExternal(url: string): boolean {
  const target = url.trim()
  if (!WEB.test(target) && !STORE.test(target)) return false
  window.open(target, '_blank', 'noopener,noreferrer')
  return true
}

/** Opens the phone's mail app with a letter to this address. */
export function writeMail(address: string): void {
  window.location.href = `mailto:${encodeURIComponent(address)}`
}

/** The hosts named in a setting, separated by commas or spaces. */
export const readHosts = (setting = '') =>
  setting
    .toLowerCase()
    .split(/[\s,]+/)
    .filter(Boolean)
