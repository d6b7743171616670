import { expect, test } from 'vitest'
import { storeTokens } from '@/api/session'
import { askAhead, takeAskedAhead } from './askedAhead'

const ask = async () => 'cards'

test('an answer serves once, and not who signs in meanwhile', async () => {
  askAhead('star', ask)
  expect([await takeAskedAhead('star'), takeAskedAhead('star')]).toEqual(['cards', undefined])

  askAhead('star', ask)
  storeTokens('token', 'refresh')
  expect(takeAskedAhead('star')).toBeUndefined()
})
