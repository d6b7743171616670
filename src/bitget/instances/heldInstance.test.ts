/*
 * Lets a resume fail after an edit has left the instance paused, and checks whether the user then
 * hears about open positions. That depends on what a second look at the instance finds.
 */
import { expect, test, vi } from 'vitest'
import { UnansweredError } from '@/api/sendForSure'
import { api, asked, detail, instance, lost, refusal } from './actionsFixture'
import { offerToResume } from './heldInstance'

vi.mock('@/api/bitget')

test.each([
  ['is refused, it is still paused', refusal({}), async () => detail({ status: 'paused' }), 1],
  ['gets no answer, it may be running', lost, () => Promise.reject(new UnansweredError()), 0],
])('if the resume after an edit %s', async (_, failure, find, notices) => {
  // The second look gets its answer only once the resume has been sent.
  api.resumeInstance.mockImplementation(() => {
    api.getInstanceDetail.mockImplementation(find)
    return Promise.reject(failure)
  })
  // With the positions unreadable, the notice can only say that nobody knows whether any are open.
  api.getPositions.mockRejectedValue(lost)
  const [offer, ...left] = await asked(
    offerToResume(instance(), { isStored: false }).then(async (runs) => {
      // What is still open is looked up after that.
      await new Promise((resolve) => setTimeout(resolve, 100))
      return runs
    }),
    true,
    false,
  )
  expect(offer).toContain('策略已暂停')
  expect(left).toEqual(Array(notices).fill(expect.stringContaining('还有没有持仓')))
})
