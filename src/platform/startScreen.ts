import { afterScreen } from './system'

const screen = () => document.getElementById('start')

/** The page as it was served shows the start screen until the app stands. */
export const endStartScreen = () => screen()?.remove()

/** The browser keeps the page, so that no start waits for it; this has it renewed for the next one. */
export const renewStartPage = () => afterScreen(() => void fetch('/', { cache: 'no-cache' }).catch(() => {}))

/** Says at once what it would otherwise say after some seconds: the app can't start, and how to try again. */
export const showStartFailure = () => screen()?.classList.add('failed')
