/** Some time after all bars of the market have begun, and long before the next hour. */
const START = '2027-01-02T04:12:00Z'

/**
 * Starts the clock of journeys: the sandbox, the browser and the tests begin at one moment, whatever day it is, and
 * their time runs on from there. All processes that start later have it, so that they agree.
 */
export function startClock() {
  const { JOURNEYS_CLOCK, JOURNEYS_AT = START, JOURNEYS_PACE = 1, NODE_OPTIONS = '' } = process.env
  if (JOURNEYS_CLOCK) return
  const start = new Date(JOURNEYS_AT).getTime()
  if (Number.isNaN(start)) throw new Error(`JOURNEYS_AT should be a time such as ${START}.`)
  const clock = JSON.stringify({ start, since: Date.now(), pace: Number(JOURNEYS_PACE) })
  const code = `import { setClock } from '${import.meta.url}'; setClock(${clock})`
  process.env.JOURNEYS_CLOCK = clock
  process.env.NODE_OPTIONS = `${NODE_OPTIONS} --import=data:text/javascript,${encodeURIComponent(code)}`
}

/** Runs in each process and each page. Timers keep the machine's time. */
export function setClock({ start, since, pace }) {
  const machine = Date
  globalThis.Date = class Clock extends machine {
    constructor(...given) {
      super(...(given.length ? given : [Clock.now()]))
    }
    // A method, not a field: `page.clock` would copy a field into its own clock.
    static now() {
      return start + Math.floor((machine.now() - since) * pace)
    }
  }
}
