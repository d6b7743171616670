import textAddresses from 'virtual:texts'
import { sendFirstCalls } from './platform/firstCalls'
import {
  commonHeaders,
  getInitialLocale,
  getKeptDeviceId,
  readBaseURL,
  tokenHeaders,
} from './platform/identity'
import { storage } from './platform/storage'

/*
 * The build writes this into index.html, with everything that it imports. It starts what would otherwise have to wait
 * until the app's script has been fetched, parsed and run.
 */

const HOME = ['/', '/pages/index/index']

// A page that the browser has kept may ask for scripts that no longer exist. A fresh page knows the current ones.
addEventListener(
  'error',
  ({ target }) => {
    const [visit] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
    const isKept = visit?.transferSize === 0 && visit.type !== 'reload'
    if (target instanceof HTMLScriptElement && isKept && navigator.onLine) location.reload()
  },
  true,
)

// The start screen's button works even if nothing else of the app can be loaded.
addEventListener('click', ({ target }) => {
  if (target instanceof Element && target.closest('#start button')) location.reload()
})

// Users of the light theme shouldn't see the dark one first.
if (storage.get('theme') === 'light') {
  document.documentElement.dataset.theme = 'light'
  document.querySelector('meta[name=theme-color]')?.setAttribute('content', '#f7f7f7')
}

const locale = getInitialLocale()
const isHome = HOME.includes(location.pathname)
// The page itself contains the texts for the home tab's first screen.
if (!isHome) {
  const texts = document.createElement('link')
  Object.assign(texts, { rel: 'preload', as: 'fetch', crossOrigin: 'anonymous', href: textAddresses[locale] })
  document.head.append(texts)
}

const token = storage.text('token')
const deviceId = getKeptDeviceId()
if (token && deviceId && isHome) {
  const service = readBaseURL(import.meta.env.API_BASE_URL, location.origin)
  const headers = { ...tokenHeaders(token), ...commonHeaders(locale, deviceId) }
  sendFirstCalls(
    firstOfHome().map((path) => service + path),
    headers,
  )
}

/** Exactly the calls that the home tab makes first. */
function firstOfHome(): string[] {
  const profile = '/api/v1/auth/me'
  if (storage.get('exchange_venue') === 'bitget') {
    return [profile, '/api/bg/v1/accounts', '/api/bg/v1/strategies/mine/overview']
  }
  const calls = ['/api/v1/strategies/my/overview', '/api/v1/exchange/accounts?exchange=weex', profile]
  if (storage.get('home_had_account') === false) return calls
  return ['/api/v1/exchange/weex/assets?include_contract_pnl=true', ...calls]
}
