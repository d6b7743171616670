/*
 * Follows one order from the opening of its page to the change of user, and checks when findOrder
 * answers from the storage and when it asks the service.
 */
import { expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { exchangeApi } from '@/api/exchange'
import { open } from '@/platform/pages'
import { findOrder, openOrderPage } from './orderPage'
import { readOrder } from './orders'

vi.mock('@/platform/pages')

test('a page knows the order that it was opened with, looks up any other, and forgets it with its user', async () => {
  // The service says FILLED and the kept order NEW, so the status reveals which of them answered.
  const history = vi
    .spyOn(exchangeApi, 'getWeexHistoryOrders')
    .mockResolvedValue({ data: { data_list: [{ orderId: 12, status: 'FILLED', symbol: 'BTCUSDT' }] } })
  openOrderPage(readOrder({ order_id: 12, status: 'NEW', symbol: 'BTCUSDT' }))
  expect(open).toHaveBeenCalledWith('/pages/mine/order-detail', { id: '12' })
  expect(await findOrder('12')).toMatchObject({ id: '12', status: 'NEW' })
  expect(history).not.toHaveBeenCalled()

  expect(await findOrder('12', { force: true })).toMatchObject({ status: 'FILLED' })
  expect(await findOrder('13')).toBe('missing')
  expect(await findOrder('')).toBe('missing')
  // The forced lookup and the one for "13" asked the service; the empty id returned before that.
  expect(history).toHaveBeenCalledTimes(2)

  emptyUserState()
  history.mockResolvedValue({ data: null })
  // Null means that the service gave no list, unlike "missing", where it gave one without the
  // order.
  expect(await findOrder('12')).toBeNull()
})
