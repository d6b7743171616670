/*
 * Checks that a card built from a recommendation shows which strategy was made from it and how
 * that runs. The tests note the strategy with noteMade, change the note through tellStrategyChange
 * or fetchMade, and build a new card to read the result. The notes belong to the user's state, so
 * they vanish with it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { NetworkError, ReplyError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { emptyUserState } from '@/session/userState'
import { noteMade } from '@/strategy/record/madeStrategies'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { forgetAiRecommendations, keepAiRecommendations, type AiRecommendedStrategy } from './aiCache'
import { recommendedCard } from './aiCard'
import { fetchMade } from './renewMade'

const generated: AiRecommendedStrategy = { name: 'AI swing', source: 'ai_generated', aiCacheKey: 'swing' }
const used = () => recommendedCard(generated)._syntheticDraft?.usedStrategyId

beforeEach(() => {
  // Has to come before noteMade, since it wipes the notes as well.
  emptyUserState()
  noteMade('swing', { id: '900', status: 'active' })
})

test('what has come of a recommendation is known wherever it shows, and goes with its user', () => {
  keepAiRecommendations([{ name: 'another' }])
  // Forgetting the recommendations leaves the note about strategy 900 in place.
  forgetAiRecommendations()
  expect(recommendedCard(generated)).toMatchObject({ id: '900', userRunStatus: 'active' })
  tellStrategyChange({ id: '900', status: 'paused' })
  expect(recommendedCard(generated).userRunStatus).toBe('paused')
  emptyUserState()
  expect(used()).toBeUndefined()
})

test('one whose strategy is gone may start anew, but only when the service says so', async () => {
  const getDetail = vi.spyOn(strategyApi, 'getDetail')
  // The rejection ends fetchMade before it can change the note, so 900 stays known.
  getDetail.mockRejectedValueOnce(new NetworkError('no answer'))
  await expect(fetchMade('swing')).rejects.toThrow('no answer')
  expect(used()).toBe('900')
  // A 404 counts as deleted: the note is dropped, and a new start would create another strategy.
  getDetail.mockRejectedValueOnce(new ReplyError({ statusCode: 404, data: null }))
  expect(await fetchMade('swing')).toBeUndefined()
  expect(used()).toBeUndefined()
})

test('a recommendation of the library runs as the user runs it, and without an id it is none to start', () => {
  const pick = { strategy_id: 12, name: 'Trend', user_run_status: 'draft' }
  expect(recommendedCard(pick)).toMatchObject({ id: '12', userRunStatus: 'draft' })
  // Without an aiCacheKey, the key is "strategy:" plus the id. The noted status wins over the
  // pick's own "draft".
  noteMade('strategy:12', { id: '12', status: '' })
  tellStrategyChange({ id: '12', status: 'active' })
  expect(recommendedCard(pick).userRunStatus).toBe('active')
  expect(recommendedCard({ name: 'Trend', source: 'system' })).toMatchObject({ id: '' })
  expect(recommendedCard({ name: 'Trend', source: 'system' })._syntheticDraft).toBeUndefined()
})
