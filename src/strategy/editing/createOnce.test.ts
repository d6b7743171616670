/*
 * Plays a small strategy service in memory to check that lost answers don't lead to a second
 * strategy. `mine` holds its rows and `isOnline` says whether they can be listed; the default
 * mocks of `getMine`, `getDetail` and `create` work on these. Single tests replace one answer of
 * `create` or `update` to lose or refuse it. An unfinished try is remembered from one `createOnce`
 * to the next, so the order of calls within a test matters.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { BusinessError, NetworkError } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { UnansweredError } from '@/api/sendForSure'
import { strategyApi } from '@/api/strategy'
import { createOnce } from './createOnce'

vi.mock('@/api/strategy')
const api = vi.mocked(strategyApi)

interface Row {
  id: number
  name: string
  leverage: unknown
  user_run_status: string
}

/** The user's strategies at the service. One of them already has the same name. */
let mine: Row[]
let isOnline: boolean

const body = { name: 'Tide', leverage: 3 }
const lost = new NetworkError('no answer')
const refusal = (code: number, msg: string) => new BusinessError({ statusCode: 200, data: { code, msg } })

/**
 * Newest first, with ids counting up from 1. Fields in `row` override those of a plain draft.
 */
function add(row: Partial<Row> = {}) {
  mine = [{ id: mine.length + 1, ...body, user_run_status: 'draft', ...row }, ...mine]
  return mine[0]!.id
}

beforeEach(() => {
  vi.resetAllMocks()
  emptyUserState()
  mine = []
  // This row takes id 1, so the first strategy that a test creates is '2'.
  add()
  isOnline = true
  api.getMine.mockImplementation(async () => {
    if (!isOnline) throw lost
    return { code: 0, data: { items: mine } }
  })
  api.getDetail.mockImplementation(async (id) => ({
    code: 0,
    data: mine.find((row) => String(row.id) === id),
  }))
  api.create.mockImplementation(async (sent) => ({ code: 0, data: { id: add(sent) } }))
})

/** The service creates the strategy, or does something else first, but its answer is lost. */
const losingAnswer =
  (isStillOnline: boolean, made: Partial<Row> = {}) =>
  async () => {
    // The row is added before the error is thrown: the strategy exists although the caller sees a
    // failure. With `isOnline` false, looking for it fails as well.
    add(made)
    isOnline = isStillOnline
    throw lost
  }

/** Nobody knows what has come of it. */
const staysOpen = (sent: typeof body) =>
  expect(quickly(() => createOnce(sent))).rejects.toBeInstanceOf(UnansweredError)

test('a strategy whose answer is lost is found, however the service writes it', async () => {
  // '3.0' and the 3 that was sent count as the same setting, since both are normalized before they
  // are compared.
  api.create.mockImplementationOnce(losingAnswer(true, { leverage: '3.0' }))
  expect(await createOnce(body)).toBe('2')
  // That one is finished, so the next one with this name is a new one.
  expect(await createOnce(body)).toBe('3')
  // The body is the one that was sent, so the strategy found is returned without saving anything
  // to it.
  expect(api.update).not.toHaveBeenCalled()
})

test('with the line gone too, the next try takes it up with its own settings', async () => {
  api.create.mockImplementationOnce(losingAnswer(false))
  await staysOpen(body)
  await staysOpen(body)
  isOnline = true
  // Strategy 2 is found now, but it was sent with leverage 3 and 4 is wanted, so it needs an
  // update. As that gets lost, the try stays open.
  api.update.mockRejectedValueOnce(lost)
  await staysOpen({ ...body, leverage: 4 })
  // A refusal that is no conflict is passed on in its own words, and the try stays open as well.
  // That is why leverage 5 still goes to strategy 2.
  api.update.mockRejectedValueOnce(refusal(1, 'too high'))
  await expect(createOnce({ ...body, leverage: 400 })).rejects.toThrow('too high')
  expect(await createOnce({ ...body, leverage: 5 })).toBe('2')
  expect(api.create).toHaveBeenCalledTimes(1)
  expect(api.update).toHaveBeenLastCalledWith('2', { ...body, leverage: 5 })
})

test("if the first one can't have the new settings, the same tap creates another", async () => {
  api.create.mockImplementationOnce(losingAnswer(false))
  await staysOpen(body)
  isOnline = true
  // A conflict means that strategy 2 can't take the new settings. It then counts as one that
  // existed before, and the same call goes on to create.
  api.update.mockRejectedValue(refusal(1, '策略配置冲突：杠杆须一致'))
  const other = { ...body, leverage: 5 }
  // That answer gets lost too, and the next tap finds its own strategy.
  api.create.mockImplementationOnce(losingAnswer(false, other))
  await staysOpen(other)
  isOnline = true
  expect(await createOnce(other)).toBe('3')
  // Newest first: strategy 3 with leverage 5, then the draft 2 and the old 1 with 3 each.
  expect(mine.map(({ leverage }) => leverage)).toEqual([5, 3, 3])
  // The last tap wants just what was sent for strategy 3, so the one update is the refused one for
  // strategy 2.
  expect(api.update).toHaveBeenCalledTimes(1)
})

// Each of these rows is new by its id, yet isn't taken for the lost one: it is no draft, or its
// leverage 20 is neither the 3 that was sent nor the 4 now wanted.
test.each([
  ['runs', { user_run_status: 'active' }],
  ['has run', { user_run_status: 'stopped' }],
  ['has other settings', { leverage: 20 }],
])('a newer strategy of that name that %s is left alone', async (_, other) => {
  api.create.mockImplementationOnce(losingAnswer(false, other))
  await staysOpen(body)
  isOnline = true
  expect(await createOnce({ ...body, leverage: 4 })).toBe('3')
  expect(api.update).not.toHaveBeenCalled()
})

test('what the service refuses, or never got, is created at the next try', async () => {
  api.create.mockRejectedValueOnce(refusal(7, 'no'))
  await expect(createOnce(body)).rejects.toThrow('no')
  // Lost before anything was added: the list can be read and shows no new row, so the next try may
  // create. Its id '2' proves that neither failure left a strategy behind.
  api.create.mockRejectedValueOnce(lost)
  await expect(quickly(() => createOnce(body))).rejects.toThrow('没有完成')
  expect(await createOnce(body)).toBe('2')
})
