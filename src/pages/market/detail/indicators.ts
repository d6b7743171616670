/** One value for each bar; null where there is none yet. */
export type Values = (number | null)[]

/** The mean of the last `length` values. */
export function movingAverage(values: readonly number[], length: number): Values {
  let sum = 0
  return values.map((value, index) => {
    sum += value - (index >= length ? values[index - length]! : 0)
    return index < length - 1 ? null : sum / length
  })
}

/** Starts with the plain mean of the first `length` values. Leading nulls stay. */
export function exponentialAverage(values: readonly (number | null)[], length: number): Values {
  const weight = 2 / (length + 1)
  let sum = 0
  let count = 0
  let average = 0
  return values.map((value) => {
    if (value === null) return null
    count++
    if (count <= length) {
      sum += value
      average = sum / length
      return count < length ? null : average
    }
    return (average += (value - average) * weight)
  })
}

export interface Macd {
  dif: Values
  dea: Values
  macd: Values
}

export function macdOf(closes: readonly number[]): Macd {
  const fast = exponentialAverage(closes, 12)
  const slow = exponentialAverage(closes, 26)
  const dif = slow.map((value, index) => (value === null ? null : fast[index]! - value))
  const dea = exponentialAverage(dif, 9)
  return { dif, dea, macd: dea.map((value, index) => (value === null ? null : 2 * (dif[index]! - value))) }
}

export interface Bands {
  upper: Values
  mid: Values
  lower: Values
}

/** The mean of 20 closes, and two deviations above and below it. */
export function bollingerBands(closes: readonly number[]): Bands {
  const length = 20
  const mid = movingAverage(closes, length)
  const reach = mid.map((mean, index) => {
    if (mean === null) return null
    let sum = 0
    for (let i = index - length + 1; i <= index; i++) sum += (closes[i]! - mean) ** 2
    return 2 * Math.sqrt(sum / length)
  })
  const edge = (sign: number) =>
    mid.map((mean, index) => (mean === null ? null : mean + sign * reach[index]!))
  return { upper: edge(1), mid, lower: edge(-1) }
}
