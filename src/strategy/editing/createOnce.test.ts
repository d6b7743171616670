import { beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { BusinessError, NetworkError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { createOnce } from './createOnce'

vi.mock('@/api/strategy')
const api = vi.mocked(strategyApi)

/** The user's strategies at the service, of which one has the same name already. */
let mine: { id: number; name: string }[]
let isOnline: boolean

const body = { name: 'Tide', leverage: 3 }

beforeEach(() => {
  vi.resetAllMocks()
  emptyUserState()
  mine = [{ id: 1, name: 'Tide' }]
  isOnline = true
  api.getMine.mockImplementation(async () => {
    if (!isOnline) throw new NetworkError('no answer')
    return { code: 0, data: { items: mine } }
  })
  api.create.mockImplementation(async () => {
    mine = [{ id: mine.length + 1, name: 'Tide' }, ...mine]
    return { code: 0, data: { id: mine.length } }
  })
})

/** The service makes the strategy, and the answer doesn't come. */
const losingAnswer = (isStillOnline: boolean) => async () => {
  mine = [{ id: 2, name: 'Tide' }, ...mine]
  isOnline = isStillOnline
  throw new NetworkError('no answer')
}

test('a strategy whose answer is lost is found', async () => {
  api.create.mockImplementationOnce(losingAnswer(true))
  expect(await createOnce(body)).toBe('2')
  // It is done: the next one of that name is another.
  expect(await createOnce(body)).toBe('3')
})

test('with the line gone too, the next try takes it up with its own settings', async () => {
  api.create.mockImplementationOnce(losingAnswer(false))
  await expect(createOnce(body)).rejects.toThrow('no answer')
  await expect(createOnce(body)).rejects.toThrow('no answer')
  isOnline = true
  api.update.mockRejectedValueOnce(new NetworkError('no answer'))
  await expect(createOnce({ ...body, leverage: 4 })).rejects.toThrow('no answer')
  expect(await createOnce({ ...body, leverage: 5 })).toBe('2')
  expect(api.create).toHaveBeenCalledTimes(1)
  expect(api.update).toHaveBeenLastCalledWith('2', { ...body, leverage: 5 })
})

test('what the service refuses, or never got, is created at the next try', async () => {
  api.create.mockRejectedValueOnce(new BusinessError({ statusCode: 200, data: { code: 7, msg: 'no' } }))
  await expect(createOnce(body)).rejects.toThrow('no')
  api.create.mockRejectedValueOnce(new NetworkError('no answer'))
  await expect(createOnce(body)).rejects.toThrow('no answer')
  expect(await createOnce(body)).toBe('2')
})
