/**
 * Lets a process or a browser live through one moment, a thousand times slower than outside, so that a picture changes
 * only with its screen. Timers go on as ever.
 */
export function slowClock(moment) {
  const now = () => moment + performance.now() / 1000
  globalThis.Date = class extends Date {
    constructor(...given) {
      super(...(given.length ? given : [now()]))
    }
    static now = now
  }
}
