/*
 * Checks which questions go out as panes are shown in turn, and that a change of session discards
 * the answers held ready.
 */
import { expect, test, vi } from 'vitest'
import { storeTokens } from '@/api/session'
import { askedAhead } from './askedAhead'

vi.mock('@/platform/system', async (original) => ({
  ...(await original<object>()),
  // Runs the asking ahead at once, so its calls are already recorded when `show` resolves.
  soon: (run: () => void) => run(),
}))

const ask = vi.fn<(pane: { tab: string }) => Promise<string>>(async ({ tab }) => tab)

test('while a pane shows, the others are asked for; each answer serves once, and not who signs in meanwhile', async () => {
  const panes = askedAhead(ask, { hot: { tab: 'hot' }, star: { tab: 'star' } }, () => ask({ tab: 'ranking' }))
  const show = (tab: string) => panes.ask(tab, { tab }, () => true)
  const asked = () => ask.mock.calls.splice(0).map(([{ tab }]) => tab)

  await show('hot')
  expect(asked()).toEqual(['hot', 'star', 'ranking'])
  expect(await show('star')).toBe('star')
  expect(asked()).toEqual([])
  // The stored answer was used up just before, so this asks anew, but only for this pane.
  await show('star')
  expect(asked()).toEqual(['star'])

  storeTokens('token', 'refresh')
  await show('hot')
  expect(asked()).toEqual(['hot', 'star', 'ranking'])
  storeTokens('another', 'refresh')
  await show('star')
  expect(asked()).toEqual(['star', 'hot', 'ranking'])
})
