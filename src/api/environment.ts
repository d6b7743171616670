import { readBaseURL } from '@/platform/identity'
import { getOrigin } from '@/platform/system'

export interface Endpoints {
  /** The start of every call's address; empty if no service is configured. */
  readonly baseURL: string
  readonly wsURL: string
  readonly bgMarketWsURL: string
}

/** The addresses of the service from the build's settings, however these were written. */
export function readEndpoints(settings: Partial<ImportMetaEnv>, origin: string): Endpoints {
  const baseURL = readBaseURL(settings.API_BASE_URL, origin)
  const ws = (settings.WS_BASE_URL ?? '').trim()
  const marketWs = (settings.BG_MARKET_WS_URL ?? '').trim()
  return {
    baseURL,
    wsURL: ws ? withOneSlash(ws) : socketOf(baseURL, '/ws/'),
    bgMarketWsURL: marketWs ? trimEnd(marketWs) : socketOf(baseURL, '/api/bg/v1/market/ws'),
  }
}

export const envConfig = readEndpoints(
  {
    API_BASE_URL: import.meta.env.API_BASE_URL,
    WS_BASE_URL: import.meta.env.WS_BASE_URL,
    BG_MARKET_WS_URL: import.meta.env.BG_MARKET_WS_URL,
  },
  getOrigin(),
)

function trimEnd(text: string): string {
  return text.replace(/\/+$/, '')
}

function withOneSlash(address: string): string {
  const url = readAddress(address)
  if (!url) return `${trimEnd(address)}/`
  url.pathname = `${trimEnd(url.pathname)}/`
  return url.href
}

/** A socket on the service's host; empty without a host. */
function socketOf(baseURL: string, path: string): string {
  const url = readAddress(baseURL)
  if (!url?.host) return ''
  return `${url.protocol === 'https:' ? 'wss:' : 'ws:'}//${url.host}${path}`
}

function readAddress(text: string): URL | null {
  try {
    return new URL(text)
  } catch {
    return null
  }
}
