declare const __APP_VERSION__: string
declare const __APP_VERSION_CODE__: number

export const APP_VERSION = __APP_VERSION__
/** Higher with every release: what the update check compares. */
export const APP_VERSION_CODE = __APP_VERSION_CODE__

/** "ios", "android" or "web", as analytics and the update check name the phone. */
export function getPlatformName(): string {
  const agent = navigator.userAgent
  if (/iphone|ipad|ipod/i.test(agent)) return 'ios'
  return /android/i.test(agent) ? 'android' : 'web'
}

/** The address that the app is served from. */
export const getOrigin = () => window.location.origin

/** Starts the app again, at the address where it is. */
export const reloadApp = () => window.location.reload()

/** What the build has written into the page for the app to read. */
export const getPageData = (name: string) => document.getElementById(`data-${name}`)?.textContent

export function setDocumentTitle(title: string): void {
  document.title = title
}

/** The user has asked his phone for less motion: nothing moves by itself. */
export const prefersReducedMotion = () => window.matchMedia('(prefers-reduced-motion: reduce)').matches

/**
 * Runs something when the app has nothing better to do, or after so many milliseconds all the same. A page out of
 * sight has no idle time, since no frames are made for it: there it runs at once.
 */
export function whenIdle(run: () => void, latest = 5000): void {
  if (document.visibilityState === 'hidden') setTimeout(run)
  else if ('requestIdleCallback' in window) window.requestIdleCallback(run, { timeout: latest })
  else setTimeout(run, Math.min(latest, 1500))
}

/** Once the screen shows what has changed so far. */
export const afterPaint = (run: () => void) => requestAnimationFrame(() => setTimeout(run))

/**
 * Ends the piece of work that is under way and goes on in the next one. What runs in one piece answers no tap, and the
 * browser ends a piece that belongs to its loading with a layout of all that is there.
 */
export const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.addEventListener('message', () => resolve(), { once: true })
    port1.start()
    port2.postMessage(null)
  })

/** For the rest of a screen: it lets what the user came for go ahead, but no longer than he would notice. */
export const soon = (run: () => void) => whenIdle(run, 150)

/** So long the phone and the network are left to what the screen itself needs. */
const HEAD_START = 2000

/** For what comes by itself, such as a greeting. */
export const afterScreen = (run: () => void) => void setTimeout(() => whenIdle(run), HEAD_START)

/** Fetches what will be needed. Where that fails, whoever needs it tries again. */
export const fetchAhead = (load: () => Promise<unknown>) => afterScreen(() => void load().catch(() => {}))

export function onDeviceLanguageChange(run: () => void): void {
  window.addEventListener('languagechange', run)
}

/** Tells screen readers, fonts and line breaking what language the app speaks. */
export function setDocumentLanguage(language: string): void {
  document.documentElement.lang = language
}

/** The phone was turned, or the browser's window changed. */
export function onFrameChange(run: () => void): void {
  window.addEventListener('resize', run)
}

/** The app's own frame, which on a wide screen is narrower than the window. */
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
