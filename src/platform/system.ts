declare const __APP_VERSION__: string
declare const __APP_VERSION_CODE__: number

export const APP_VERSION = __APP_VERSION__
/** Goes up with every release: the update check compares it. */
export const APP_VERSION_CODE = __APP_VERSION_CODE__

/** "ios", "android" or "web". Analytics and the update check use these names. */
export function getPlatformName(): string {
  const agent = navigator.userAgent
  if (/iphone|ipad|ipod/i.test(agent)) return 'ios'
  return /android/i.test(agent) ? 'android' : 'web'
}

/** The address that the app is served from. */
export const getOrigin = () => window.location.origin

/** Starts the app again at its current address. */
export const reloadApp = () => window.location.reload()

/** Data that the build has written into the page. */
export const getPageData = (name: string) => document.getElementById(`data-${name}`)?.textContent

export function setDocumentTitle(title: string): void {
  document.title = title
}

/** The user has asked the phone for less motion, so nothing moves by itself. */
export const prefersReducedMotion = () => window.matchMedia('(prefers-reduced-motion: reduce)').matches

/**
 * Runs something when the app has nothing better to do, or after this many milliseconds at the latest. A hidden page
 * has no idle time, since no frames are made for it: there it runs at once.
 */
export function whenIdle(run: () => void, latest = 5000): void {
  if (document.visibilityState === 'hidden') setTimeout(run)
  else if ('requestIdleCallback' in window) window.requestIdleCallback(run, { timeout: latest })
  else setTimeout(run, Math.min(latest, 1500))
}

/** Runs once the screen shows all changes so far. */
export const afterPaint = (run: () => void) => requestAnimationFrame(() => setTimeout(run))

/**
 * Ends the current piece of work and continues in the next one. While a piece runs, the app answers no tap; and after
 * a piece that belongs to the page's loading, the browser lays out everything that is there.
 */
export const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.addEventListener('message', () => resolve(), { once: true })
    port1.start()
    port2.postMessage(null)
  })

/** For the rest of a screen: what the user came for goes first, but the wait is too short to notice. */
export const soon = (run: () => void) => whenIdle(run, 150)

/** For this long, the phone and the network are left to what the screen itself needs. */
const HEAD_START = 2000

/** For what comes by itself, such as a greeting. */
export const afterScreen = (run: () => void) => void setTimeout(() => whenIdle(run), HEAD_START)

/** Fetches something that will be needed. If that fails, it is fetched again when it is needed. */
export const fetchAhead = (load: () => Promise<unknown>) => afterScreen(() => void load().catch(() => {}))

export function onDeviceLanguageChange(run: () => void): void {
  window.addEventListener('languagechange', run)
}

/** Tells screen readers, fonts and line breaking what language the app speaks. */
export function setDocumentLanguage(language: string): void {
  document.documentElement.lang = language
}

/** Runs when the phone is turned or the browser's window changes. */
export function onFrameChange(run: () => void): void {
  window.addEventListener('resize', run)
}

/** The app's own frame. On a wide screen it is narrower than the window. */
export function getAppFrame(): { left: number; width: number; height: number; statusBarHeight: number } {
  const frame = document.getElementById('app')?.getBoundingClientRect()
  const safeTop = getComputedStyle(document.documentElement).getPropertyValue('--safe-top')
  return {
    left: frame?.left ?? 0,
    width: frame?.width || 375,
    height: frame?.height || 667,
    statusBarHeight: Number.parseFloat(safeTop) || 0,
  }
}
