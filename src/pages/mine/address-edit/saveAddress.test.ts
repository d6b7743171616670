/*
 * Checks what `saveAddress` returns or throws when creating an address fails, loses its answer or
 * yields no id. Only the address API is mocked; the comparison with the saved addresses is real.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { emptyAddress } from '@/account/addresses'
import { addressApi } from '@/api/address'
import { BusinessError, NetworkError } from '@/api/failure'
import { emptyUserState } from '@/session/userState'
import { saveAddress } from './saveAddress'

vi.mock('@/api/address')
const api = vi.mocked(addressApi)

const address = {
  ...emptyAddress(),
  receiver_name: ' Ann ',
  detail: 'Flat 1\n2 High Street',
  is_default: true,
}
/**
 * Differs from `address` in the id, the trimmed name and the default mark, none of which may
 * prevent a match.
 */
const saved = { ...address, id: 7, receiver_name: 'Ann', is_default: false }

beforeEach(() => {
  vi.resetAllMocks()
  emptyUserState()
  // The first one differs only in `detail`, so a match by name alone would return 6.
  api.getList.mockResolvedValue({ data: [{ ...saved, id: 6, detail: 'Flat 2' }, saved] })
})

test('a new address whose answer got lost, or names no id, is found among the saved ones', async () => {
  api.create.mockRejectedValueOnce(new NetworkError('lost')).mockResolvedValue({ data: null })
  expect([await saveAddress(address), await saveAddress(address)]).toEqual(['7', '7'])
})

test('one that was saved right before the line went is not saved again at the next tap', async () => {
  api.create.mockRejectedValueOnce(new NetworkError('lost'))
  // With the list lost too, nobody can tell whether the address was saved, so the first call has
  // to reject.
  api.getList.mockRejectedValueOnce(new NetworkError('lost'))
  await expect(saveAddress(address)).rejects.toThrow('lost')
  expect([await saveAddress(address), api.create.mock.calls.length]).toEqual(['7', 1])
})

test('what has not been saved is not called saved', async () => {
  // The list holds a matching address here, yet a refusal by the service must come through.
  api.create.mockRejectedValueOnce(new BusinessError({ statusCode: 200, data: { code: 1, msg: 'full' } }))
  await expect(saveAddress(address)).rejects.toThrow('full')
  api.getList.mockResolvedValue({ data: [] })
  api.create.mockRejectedValueOnce(new NetworkError('lost'))
  await expect(saveAddress(address)).rejects.toThrow('lost')
})
