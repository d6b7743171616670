import { afterScreen } from './system'

const screen = () => document.getElementById('start')

/** The page is served with a start screen, which shows until the app is ready. */
export const endStartScreen = () => screen()?.remove()

/** The browser keeps the page, so that no start has to wait for it. This fetches a new one for the next start. */
export const renewStartPage = () => afterScreen(() => void fetch('/', { cache: 'no-cache' }).catch(() => {}))

/**
 * Shows right away what the start screen would otherwise say after some seconds: the app can't start, and how to try
 * again.
 */
export const showStartFailure = () => screen()?.classList.add('failed')
