/*
 * Checks that applying the AI's settings asks again when the best result changes between question
 * and use.
 */
import { expect, test, vi } from 'vitest'
import { storeTokens } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { dialogs } from '@/platform/dialogs'
import { applyBest } from './optimization'

vi.mock('@/api/strategy')
vi.mock('@/platform/pages')

const api = vi.mocked(strategyApi)
const withBest = (leverage: number) => ({
  code: 0,
  data: { id: 7, symbol: 'BTC/USDT', leverage: 5, optimization_summary: { top: [{ config: { leverage } }] } },
})

async function agreeTo(text: string) {
  // The wait ends when a question shows the given text; nothing may have been sent to the service
  // before it is answered.
  const question = await vi.waitUntil(() =>
    dialogs.questions.find(({ options }) => options.content?.includes(text)),
  )
  expect(api.applyOptimize).not.toHaveBeenCalled()
  question.answer(true)
}

test('only settings that the user has agreed to are applied, even if the AI finds better ones meanwhile', async () => {
  storeTokens('token', 'refresh')
  // The first read offers 10x and every later one 50x, so a third read has to confirm 50x.
  api.getDetail.mockResolvedValueOnce(withBest(10)).mockResolvedValue(withBest(50))
  const applied = applyBest('7')
  await agreeTo('5x → 10x')
  await agreeTo('5x → 50x')
  await applied
  expect(api.applyOptimize).toHaveBeenCalledExactlyOnceWith('7')
})
