/*
 * Takes createRangeGrid through three tries under one name against a mocked API: a lost answer, a
 * refusal, and success with other settings.
 */
import { expect, test, vi } from 'vitest'
import { BusinessError, NetworkError } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { strategyApi } from '@/api/strategy'
import { createRangeGrid } from './gridService'

vi.mock('@/api/strategy')

const tap = (margin_limit: string) =>
  quickly(() => createRangeGrid('Grid', { account: { margin_limit }, symbols: {} }))

test('a grid that the service refuses, but whose first try got lost, can be created with other settings', async () => {
  const create = vi.mocked(strategyApi.createRangeGrid)
  // Only the first call gets no answer; later ones are judged by their margin limit, including a
  // repeat of the lost settings.
  create.mockRejectedValueOnce(new NetworkError('no answer')).mockImplementation(async ({ profile }) => {
    const { margin_limit } = (profile as { account: { margin_limit: string } }).account
    if (margin_limit === '0') throw new BusinessError({ statusCode: 200, data: { code: 1, msg: 'too low' } })
    return { code: 0, data: { strategy_id: 7 } }
  })
  await expect(tap('0')).rejects.toThrow('没有完成')
  await expect(tap('0')).rejects.toThrow('too low')
  expect(await tap('600')).toEqual({ id: '7', isNew: true })
})
