/*
 * Follows a name from the sheet to the wizard's stored edits. `goOn` compares the typed name with
 * the one last handed over for the same strategy, and only a new one clears the name stored there.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { emptyUserState, storeForUser } from '@/session/userState'
import { begun, forgetBegun } from './begun'
import { useCreatePage } from './createPage'

vi.mock('@/platform/pages')
vi.mock('@/account/gates', () => ({ ensureExchangeConnected: async () => true }))

const EDITS = 'edited:/pages/strategy/create-strategy:strategy-5'
const nameThere = () => (storage.get(EDITS) as { name?: string } | undefined)?.name

beforeEach(emptyUserState)

test('the name that was typed last counts, in the sheet or on the page', async () => {
  const { goOn } = useCreatePage('copy', () => {})
  const goOnAs = async (name: string | null) => {
    begun.names.copy = name
    await goOn({ id: '5', name: name ?? 'Tide' })
  }
  storeForUser(EDITS, { name: 'Earlier', leverage: '3' })
  await goOnAs(null)
  expect(nameThere()).toBe('Earlier')
  await goOnAs('Mine')
  // Only the name is cleared; the other edits of the page stay.
  expect(storage.get(EDITS)).toEqual({ leverage: '3' })
  storeForUser(EDITS, { name: 'Better' })
  // "Mine" was handed over already, so "Better", typed on the page since then, is the later name
  // and stays.
  await goOnAs('Mine')
  expect(nameThere()).toBe('Better')
  await goOnAs('Best')
  expect(nameThere()).toBeUndefined()
})

test('what was begun ends with its own strategy, and with no other', async () => {
  begun.names = { ai: 'Calm', copy: 'Mine' }
  await useCreatePage('copy', () => {}).goOn({ id: '5', name: 'Mine' })
  // Only the copy was handed over, as strategy-5, so another subject matches nothing, and the AI's
  // name outlasts both calls.
  forgetBegun('strategy-6')
  expect(begun.names).toEqual({ ai: 'Calm', copy: 'Mine' })
  forgetBegun('strategy-5')
  expect(begun.names).toEqual({ ai: 'Calm', copy: null })
})
