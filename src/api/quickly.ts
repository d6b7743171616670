import { vi } from 'vitest'

/** For tests: does something that waits for a lost answer, without the wait. */
export async function quickly<Result>(work: () => Promise<Result>): Promise<Result> {
  vi.useFakeTimers()
  const state = { isOver: false }
  const result = work().finally(() => (state.isOver = true))
  result.catch(() => {})
  try {
    while (!state.isOver) await vi.advanceTimersByTimeAsync(100)
    return await result
  } finally {
    vi.useRealTimers()
  }
}
