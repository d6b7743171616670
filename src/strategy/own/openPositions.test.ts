/*
 * Checks which questions a user gets about positions that stay open, when a strategy is moved to
 * another pair or account and when its holdings can't be fetched. The dialogs are mocked, so the
 * tests read the question's text and count the calls.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { SignInError } from '@/api/failure'
import { confirm } from '@/platform/dialogs'
import { noteUser } from '@/session/userInfo'
import { emptyUserState } from '@/session/userState'
import { confirmMove, tellWhatStaysOpen, type HeldPosition } from './openPositions'

vi.mock('@/platform/dialogs')
// Every question is answered with no unless a test says otherwise, and the reset keeps calls from
// one test out of the next one's count.
beforeEach(() => vi.mocked(confirm).mockReset().mockResolvedValue(false))

const held = (pair: string): HeldPosition => ({ pair, side: 'long', size: 0.05, entryPrice: null })
const BTC = held('BTC/USDT')
const ETH = held('ETH/USDT')

// Each row has the move, the positions held, with null for unknown ones, and a pattern for the
// questions asked. An empty pattern means that nothing is asked.
test.each([
  [{ pair: 'ETH/USDT' }, [BTC, ETH], /改为：ETH\/USDT\n.*不会平掉.*\nBTC\/USDT 多 0.05 BTC$/],
  // It still holds this one from before.
  [{ pair: 'BTC/USDT' }, [BTC], /^$/],
  [{ pair: 'ETH/USDT' }, null, /查不到/],
  [{ pair: '', account: 'Main' }, [], /^「Mine」将改为：Main$/],
  [{ pair: 'ETH/USDT', account: 'Main' }, [ETH], /ETH\/USDT · Main\n.*不会平掉.*\nETH\/USDT 多/],
  [{ pair: '', account: 'Main', isChosen: true }, [], /^$/],
  [{ pair: '', account: 'Main', isChosen: true }, [BTC], /Main\n.*不会平掉/],
  [{ pair: '' }, [BTC], /^$/],
])('an edit to %j of a strategy that holds %j asks %s', async (move, positions, text) => {
  const fetchStanding = async () => ({ runs: true, positions })
  const goesOn = await confirmMove({ title: 'Mine', fetchStanding }, move)
  const asked = vi.mocked(confirm).mock.calls.map(([question]) => question.content)
  expect(asked.join('')).toMatch(text)
  // Since the answer is no, the move goes on only if there was no question.
  expect(goesOn).toBe(asked.length === 0)
})

test('who has to sign in again is not asked what to do with open positions', async () => {
  const holder = { title: 'Mine', fetchStanding: () => Promise.reject(new SignInError()), close: () => {} }
  await tellWhatStaysOpen(holder)
  expect(confirm).toHaveBeenCalledOnce()
  // From here on a user is noted, and the same failure must add no second question to the one
  // above.
  noteUser('1')
  await tellWhatStaysOpen(holder)
  expect(confirm).toHaveBeenCalledOnce()
  emptyUserState()
})
