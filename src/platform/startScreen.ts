const screen = () => document.getElementById('start')

/** The page as it was served shows the start screen until the app stands. */
export const endStartScreen = () => screen()?.remove()

/** Says at once what it would otherwise say after some seconds: the app can't start, and how to try again. */
export const showStartFailure = () => screen()?.classList.add('failed')
