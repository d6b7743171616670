/** Puts the clock of a process or a browser ahead by so many milliseconds, or back. */
export function shiftClock(ahead) {
  const RealDate = Date
  globalThis.Date = class extends RealDate {
    constructor(...given) {
      super(...(given.length ? given : [RealDate.now() + ahead]))
    }
    static now() {
      return RealDate.now() + ahead
    }
  }
}
