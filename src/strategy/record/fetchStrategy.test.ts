/*
 * Feeds failures of a mocked getDetail to fetchStrategy and checks what it rejects with, what
 * listeners hear and what whereDeleted remembers. The heard changes and the deletion notes outlive
 * a test, so both are reset in between. Only a missing strategy counts as deleted; other failures
 * pass through unchanged, and a user without his login gets a different error before any call.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { BusinessError, isMissing, NetworkError, ReplyError } from '@/api/failure'
import { forgetTokens, storeTokens } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { noteUser } from '@/session/userInfo'
import { emptyUserState } from '@/session/userState'
import { forgetDeletion, whereDeleted } from './deletions'
import { fetchStrategy } from './fetchStrategy'
import { followStrategyChanges, tellStrategyChange } from './strategyChanges'

const heard: unknown[] = []
effectScope().run(() => followStrategyChanges(({ id, status }) => heard.push([id, status])))

beforeEach(() => {
  // Emptied in place, because the listener registered above pushes to this same array in all
  // tests.
  heard.length = 0
  // A note of "here" would otherwise stay, since a later "elsewhere" doesn't replace it.
  forgetDeletion('7')
})

const missing = [
  new ReplyError({ statusCode: 404, data: null }),
  new BusinessError({ statusCode: 200, data: { code: 404 } }),
]

test.each(missing)('all screens hear that a strategy is gone', async (failure) => {
  vi.spyOn(strategyApi, 'getDetail').mockRejectedValueOnce(failure)
  expect(isMissing(await fetchStrategy('7').catch((error: unknown) => error))).toBe(true)
  expect(heard).toEqual([['7', 'deleted']])
  expect(whereDeleted('7')).toBe('elsewhere')
})

test.each([
  new NetworkError('no answer'),
  new ReplyError({ statusCode: 503, data: null }),
  new BusinessError({ statusCode: 200, data: { code: 20004 } }),
])('a failure says nothing about the strategy', async (failure) => {
  vi.spyOn(strategyApi, 'getDetail').mockRejectedValueOnce(failure)
  await expect(fetchStrategy('7')).rejects.toBe(failure)
  expect(heard).toEqual([])
  expect(whereDeleted('7')).toBeUndefined()
})

test('users who have deleted it themselves are not told later that it is gone', async () => {
  tellStrategyChange({ id: '7', status: 'deleted' })
  vi.spyOn(strategyApi, 'getDetail').mockRejectedValueOnce(missing[0])
  await expect(fetchStrategy('7')).rejects.toThrow('该策略已不存在')
  // The fetch reports the loss as elsewhere, but noteDeletion keeps a "here" that is already
  // noted.
  expect(whereDeleted('7')).toBe('here')
})

test('to a user whose login has run out, nothing of his own is missing', async () => {
  const getDetail = vi.spyOn(strategyApi, 'getDetail').mockRejectedValue(missing[0])
  storeTokens('token', '')
  noteUser('1')
  // The tokens go while the user stays noted, so isAbsent holds and fetchStrategy throws a
  // SignInError before it calls getDetail.
  forgetTokens()
  const failure = await fetchStrategy('7').catch((error: unknown) => error)
  expect([isMissing(failure), heard, whereDeleted('7')]).toEqual([false, [], undefined])

  // A visitor has nothing of his own.
  emptyUserState()
  await expect(fetchStrategy('7')).rejects.toThrow('该策略已不存在')
  getDetail.mockRestore()
})
