import { effectScope, nextTick } from 'vue'
import { expect, test, vi } from 'vitest'
import { record } from './sampleRecord'
import { useConfigForm } from './useConfigForm'

vi.mock('@/api/bitget')
vi.mock('@/platform/pages')

const LOSS_LIMIT = 'mine_index_pages_bitgetInstanceDailyLossUsdt'

const open = () => effectScope().run(() => useConfigForm({ id: '1', isLaunch: false, isMartingale: false }))!

test("the user's own change is no news to him, though it was saved while its answer got lost", async () => {
  const before = record({ leverage: 5, daily_loss_limit_usdt: 100 })
  const form = open()
  form.show(before)
  form.set({ leverage: '7' })
  await nextTick()
  const now = record({ leverage: 7, daily_loss_limit_usdt: 200 })
  // He may have left to look for it.
  const later = open()
  later.show(now)
  expect([form.findNews(now), later.findNews(now, before)]).toEqual([[LOSS_LIMIT], [LOSS_LIMIT]])
})
