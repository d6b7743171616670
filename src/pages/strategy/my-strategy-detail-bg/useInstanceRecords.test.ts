/*
 * Checks that `useInstanceRecords` asks for the metrics again when the total of the fills changes,
 * and not when a reload brings the same total. The API is mocked, and an effect scope stands in
 * for a component, so that the watchers can be stopped at the end.
 */
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { useInstanceRecords } from './useInstanceRecords'

vi.mock('@/api/bitget')
vi.mock('@/platform/pages')

test('after a trade, the figures that count it are new too', async () => {
  const getFills = vi.mocked(bitgetApi.getInstanceFills)
  const getMetrics = vi.mocked(bitgetApi.getInstanceMetrics)
  getFills.mockResolvedValue({ data: { items: [], total: 0 } })
  getMetrics.mockResolvedValue({ data: { windows: {} } })
  const scope = effectScope()
  const records = scope.run(() =>
    useInstanceRecords(
      '7',
      () => 's1',
      () => true,
    ),
  )!
  await vi.waitFor(() => expect(records.fills.view).toBe('ready'))
  await vi.waitFor(() => expect(getMetrics).toHaveBeenCalledOnce())
  await records.fills.reload()
  expect(getMetrics).toHaveBeenCalledOnce()
  // From 0 to 1: the previous total is a number and not null, so the watcher doesn't take this for
  // the first load.
  getFills.mockResolvedValue({ data: { items: [{}], total: 1 } })
  await records.fills.reload()
  await vi.waitFor(() => expect(getMetrics).toHaveBeenCalledTimes(2))
  scope.stop()
})
