/**
 * Lets a process or a browser stay in one moment: its time passes five hundred times more slowly than outside, so that
 * a picture changes only with its screen. Timers run as usual.
 */
export function slowClock(moment) {
  const now = () => moment + Math.floor(performance.now() / 500)
  globalThis.Date = class extends Date {
    constructor(...given) {
      super(...(given.length ? given : [now()]))
    }
    static now = now
  }
}
