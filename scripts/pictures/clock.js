/**
 * Lets a process or a browser live through one moment, five hundred times slower than outside, so that a picture
 * changes only with its screen. Timers go on as ever.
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
