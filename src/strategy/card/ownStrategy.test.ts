/*
 * Runs whole deeds of a strategy's owner against a mocked service and checks the text that he ends
 * up reading. Each test sets the service's replies first, then `told` starts the deed, agrees to
 * whatever is asked and returns the toast or, without one, the last question.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { BusinessError, NetworkError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { dialogs, toast } from '@/platform/dialogs'
import { normalizeStrategyCard } from './card'
import { ownStrategy } from './ownStrategy'

vi.mock('@/api/strategy')

const api = vi.mocked(strategyApi)
const card = normalizeStrategyCard({ id: 7, name: 'Mine', status: 'paused' })
const gone = new BusinessError({ statusCode: 200, data: { code: 404, msg: 'There is no such strategy' } })

/** What the user is told, after he has agreed to what he is asked. */
async function told(deed: Promise<void>): Promise<string | undefined> {
  // A deed waits for the answer to each question, so every poll answers the one in front until the
  // deed has settled. `last` keeps the latest content.
  let last = ''
  let isDone = false
  void deed.finally(() => (isDone = true))
  await vi.waitUntil(() => {
    const asked = dialogs.questions[0]
    if (asked) last = asked.options.content ?? ''
    asked?.answer(true)
    return isDone
  })
  // If the placeholder is still there, no toast came, and the last question is what the user read.
  return dialogs.toast?.text === 'nothing' ? last : dialogs.toast?.text
}

beforeEach(() => {
  vi.clearAllMocks()
  toast('nothing')
})

test.each([
  [{ closed: true, paused: true }, 'active', 'strategy_close_positions_success'],
  // It was paused before: there was nothing to pause.
  [{ closed: true, paused: false }, 'paused', 'strategy_close_positions_success'],
  [{ closed: true }, 'active', 'strategy_close_positions_still_running'],
  [{ closed: false }, 'active', 'strategy_close_positions_none'],
  [{}, 'active', 'strategy_close_positions_fail'],
])('after a close that says %j of a strategy that is %s, the user reads %s', async (data, status, text) => {
  api.closePositions.mockResolvedValue({ code: 0, data })
  api.getDetail.mockResolvedValue({ code: 0, data: { id: 7, user_run_status: status } })
  expect(await told(ownStrategy.close(card))).toBe(text)
})

test.each([
  ['is gone', gone, 'index_assistant_pages_text74'],
  ['may be there', new NetworkError('no answer'), 'no answer'],
])('when the answer to a deletion is lost and the strategy %s', async (_, detail, text) => {
  api.remove.mockRejectedValue(new NetworkError('no answer'))
  api.getDetail.mockRejectedValue(detail)
  expect(await told(ownStrategy.delete(card))).toBe(text)
})

// The card still says paused, so the deletion gets past its first check. The fresh status stops it
// only after the user has agreed.
test('a strategy that another phone has started meanwhile is not deleted', async () => {
  api.getDetail.mockResolvedValue({ code: 0, data: { id: 7, user_run_status: 'active' } })
  expect(await told(ownStrategy.delete(card))).toBe('strategy_index_pages_text99')
  expect(api.remove).not.toHaveBeenCalled()
})
