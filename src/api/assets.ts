import { readHosts } from '@/platform/links'
import { envConfig } from './environment'
import { fieldsOf } from './fields'
import { firstDefined } from './reply'

/** In its replies, the service uses the address of its own picture host, which phones may not reach. */
const REWRITE_HOSTS = readHosts(import.meta.env.TORVANE_ASSET_HOSTS)

/** Addresses on the phone itself. */
const LOCAL = /^(data:|blob:|file:|_doc\/|_www\/|wxfile:\/\/|content:\/\/)/i

const PICTURES = ['thumbnail', 'thumb', 'image_url', 'image', 'img_url', 'img', 'logo_url', 'logo']
const SMALL_PICTURES = ['icon_url', 'icon', 'cover_url', 'cover', 'poster_url', 'poster']

/** Scheme, host and port of the service, or the empty text. */
export const apiOrigin = () => readUrl(envConfig.baseURL)?.origin ?? ''

/** The address from which a picture loads; a path means one at the service. */
export function resolveAssetUrl(value: unknown, fallback = ''): string {
  const text = String(firstDefined(value, fallback) ?? '').trim()
  if (!text || LOCAL.test(text)) return text
  const origin = apiOrigin()
  const address = text.startsWith('//') ? `https:${text}` : text
  if (!/^https?:\/\//i.test(address))
    return (origin && `${origin}/${address.replace(/^(\.\/|\/)/, '')}`) || address

  const url = readUrl(address)
  if (!url) return address
  const isOwn = REWRITE_HOSTS.some((host) => url.hostname === host || url.hostname.endsWith(`.${host}`))
  return origin && isOwn ? origin + url.pathname + url.search + url.hash : url.href
}

/** The first picture in a row, whatever its field is called. */
export const pickImageUrl = (row: unknown, fallback = '') =>
  resolveAssetUrl(fieldsOf(row).value(...PICTURES, ...SMALL_PICTURES), fallback)

function readUrl(address: string): URL | undefined {
  return URL.canParse(address) ? new URL(address) : undefined
}
