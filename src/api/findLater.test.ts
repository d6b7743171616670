/*
 * Checks that a late search outlasts a long failure of the line, and that it rejects rather than
 * claim that nothing has happened.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { NetworkError } from './failure'
import { findLater } from './findLater'
import { quickly } from './quickly'
import { UnansweredError } from './sendForSure'
import { clearTokens, storeTokens } from './session'

beforeEach(() => storeTokens('token', 'refresh'))

const isDown = () => Promise.reject(new NetworkError('no answer'))

test('what is found after minutes counts, also that nothing has happened', async () => {
  for (const answer of ['done', null]) {
    const find = vi.fn<() => Promise<string | null>>().mockResolvedValue(answer)
    // These sixty failures are used up first; only then does `find` give its lasting answer.
    for (let times = 0; times < 60; times++) find.mockImplementationOnce(isDown)
    expect(await quickly(() => findLater(find))).toBe(answer)
  }
})

test('if nobody ever knows, or its user leaves, it does not say that nothing has happened', async () => {
  await expect(quickly(() => findLater(isDown))).rejects.toThrow(UnansweredError)

  const left = quickly(() =>
    findLater(async () => {
      // The user leaves during the search, so the null that follows must not count as an answer.
      clearTokens()
      return null
    }),
  )
  await expect(left).rejects.toMatchObject({ isTold: true })
})
