import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { beginSignOut, currentToken, storeTokens } from '@/api/session'
import { storage } from '@/platform/storage'
import { reloadApp } from '@/platform/system'
import { followOtherWindows } from './otherWindows'
import { getNickname, replaceUserInfo } from '@/session/userInfo'
import { belongsToUser } from '@/session/userState'

vi.mock('@/platform/system', async (original) => ({
  ...(await original<typeof import('@/platform/system')>()),
  reloadApp: vi.fn<() => void>(),
}))

let held = ''
beforeAll(() => {
  belongsToUser(() => (held = ''))
  followOtherWindows()
})

beforeEach(() => {
  storeTokens('token', 'refresh')
  replaceUserInfo({ id: 1, nickname: 'Ann' })
  held = 'of Ann'
})

/** Another window writes to the storage that both share. */
function elsewhere(write: () => void) {
  write()
  window.dispatchEvent(new Event('storage'))
}

const signOut = () => storage.remove('token', 'refresh_token', 'login_mark', 'userInfor')

test('a log-out in another window empties this one without a reload', () => {
  elsewhere(signOut)
  expect([currentToken.value, held, getNickname()]).toEqual(['', '', ''])
  expect(reloadApp).not.toHaveBeenCalled()
})

test('a login that has run out there leaves everything for its user to come back', () => {
  elsewhere(() => storage.remove('token', 'refresh_token'))
  expect([currentToken.value, held, getNickname()]).toEqual(['', 'of Ann', 'Ann'])
})

test('a user who is signing out here is not asked to sign in when that ends the login there', () => {
  beginSignOut()
  elsewhere(() => storage.remove('token', 'refresh_token'))
  expect(currentToken.value).toBe('token')
})

test('a refresh there changes nothing here, and the next user starts anew', () => {
  elsewhere(() => storage.set('token', 'renewed'))
  expect([held, vi.mocked(reloadApp).mock.calls.length]).toEqual(['of Ann', 0])

  elsewhere(() => {
    signOut()
    storage.set('login_mark', 'of Bob')
    storage.set('token', 'of Bob')
  })
  expect(reloadApp).toHaveBeenCalledOnce()
})
