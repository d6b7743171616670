import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'

const SEASON = 84 * DAY
const YOUNGEST = 56 * DAY

/**
 * A day of the samples' history, counted from its first one. It never depends on when a world is made, so a past day
 * stays as it was. Every twelve weeks, the history begins anew.
 */
export const sampleDay = (count: number) =>
  Math.floor((nowSeconds() - YOUNGEST) / SEASON) * SEASON + count * DAY
