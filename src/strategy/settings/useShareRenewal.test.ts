/*
 * Checks when a share of the balance is worked out anew. Each case runs useShareRenewal in its own
 * effect scope on a reactive form that holds 50, then moves to the last step and reads the amount
 * again. The scope is stopped at the end, which also ends the watcher.
 */
import { flushPromises } from '@vue/test-utils'
import { effectScope, reactive, ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { forgetWeexBalance } from '@/account/weexBalance'
import { client } from '@/api/client'
import type { StrategyConfigForm } from './form'
import { DEFAULT_START_FORM } from './startForm'
import { useShareRenewal } from './useShareRenewal'

vi.mock('@/platform/pages')
beforeEach(() => {
  forgetWeexBalance()
  // Ten percent of 300 is 30, so a renewed amount can be told from the 50 in the form.
  vi.spyOn(client, 'get').mockResolvedValue({ data: { available: 300 } })
})

test.each([
  ['percent', '10', false, '30'],
  // It is being sent as it is shown, or is the one that the service has.
  ['percent', '10', true, '50'],
  ['quote', '', false, '50'],
] as const)(
  'at the last step, 50 USDT by %s of "%s", fixed: %s, are %s',
  async (mode, percent, fixed, now) => {
    const form = reactive<StrategyConfigForm>({
      ...DEFAULT_START_FORM,
      order: { mode, amount: '50', percent },
    })
    const isLast = ref(false)
    const scope = effectScope()
    scope.run(() => useShareRenewal(form, { isLast: () => isLast.value, isFixed: () => fixed }))
    await flushPromises()
    // The watcher has run once by now, but isLast was false.
    expect(form.order.amount).toBe('50')
    isLast.value = true
    await flushPromises()
    expect(form.order.amount).toBe(now)
    scope.stop()
  },
)
