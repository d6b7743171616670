import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, type EffectScope } from 'vue'
import { newsApi } from '@/api/news'
import { fakePage } from '@/platform/__mocks__/pages'
import { useArticle } from './useArticle'

vi.mock('@/api/news')
vi.mock('@/platform/pages')

const ARTICLE = { id: 7, title: 'Halving', content: '<p>Soon</p>' }
const AI = { sentiment: 'Bullish', score: 35 }

let scope: EffectScope
const openArticle = () => scope.run(() => useArticle('7'))!
const getDetail = vi.mocked(newsApi.getDetail)
const settle = () => vi.advanceTimersByTimeAsync(0)

beforeEach(() => {
  vi.useFakeTimers()
  fakePage.visible.value = true
  getDetail.mockReset()
  getDetail.mockResolvedValue({ data: ARTICLE })
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

test('the reading is asked for until it comes, and leaves the article alone', async () => {
  const { article } = openArticle()
  await settle()
  getDetail.mockRejectedValueOnce(new Error('offline'))
  await vi.advanceTimersByTimeAsync(9000)
  getDetail.mockResolvedValue({ data: { title: 'Other', ai: AI } })
  await vi.advanceTimersByTimeAsync(3000)
  expect(article.value).toMatchObject({ title: 'Halving', contentHtml: '<p>Soon</p>', ai: AI })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(getDetail.mock.calls.map(([, query]) => query?.trigger_ai)).toEqual([true, ...Array(4).fill(false)])
})

test('nobody asks for a reading after 60 times, nor for a page that is covered or was left', async () => {
  openArticle()
  await settle()
  fakePage.visible.value = false
  await nextTick()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(getDetail).toHaveBeenCalledTimes(1)
  fakePage.visible.value = true
  await nextTick()
  await vi.advanceTimersByTimeAsync(300_000)
  expect(getDetail).toHaveBeenCalledTimes(61)

  getDetail.mockClear()
  openArticle()
  scope.stop()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(getDetail).toHaveBeenCalledTimes(1)
})

test('an article that cannot be had says so, and can be tried again', async () => {
  getDetail.mockRejectedValueOnce(new Error('offline')).mockResolvedValueOnce({ data: {} })
  const { loaded, article } = openArticle()
  await settle()
  expect(loaded.view).toBe('failed')
  await loaded.retry()
  expect([loaded.view, article.value]).toEqual(['ready', null])
  await loaded.retry()
  expect(article.value).toMatchObject({ title: 'Halving' })
})
