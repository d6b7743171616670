import { beforeEach, expect, test, vi } from 'vitest'
import { clearTokens, forgetTokens, storeTokens } from '@/api/session'
import { back } from '@/platform/pages'
import { createPage, pages, showPages } from '@/platform/pageStack'
import { emptyUserState } from '@/session/userState'
import { goWayBack, openLoginOnWay } from './wayBack'

vi.mock('@/platform/pages')
vi.mock('@/api/loginPage', () => ({
  openLoginPage: async () => showPages([...pages.value, createPage('/pages/login/index', {}, 2)], 'none'),
}))

beforeEach(async () => {
  vi.clearAllMocks()
  clearTokens()
  const below = (['/pages/index/index', '/pages/strategy/detail'] as const).map((path, at) =>
    createPage(path, {}, at),
  )
  showPages(below, 'none')
  await openLoginOnWay()
})

test('the way back leads past all that was opened for the sign-in, once', async () => {
  showPages([...pages.value, createPage('/pages/register/index', {}, 3)], 'none')
  expect(await goWayBack()).toBe(true)
  expect(back).toHaveBeenCalledExactlyOnceWith(2)
  expect(await goWayBack()).toBe(false)
})

test.each([
  ["another user's page", emptyUserState],
  ['a page that he has gone back to by himself', () => showPages(pages.value.slice(0, -1), 'none')],
  ['a page that is gone', () => showPages(pages.value.slice(0, 1), 'none')],
])('nobody is led to %s', async (_, happen) => {
  happen()
  showPages([...pages.value, createPage('/pages/login/index', {}, 2)], 'none')
  expect(await goWayBack()).toBe(false)
  expect(back).not.toHaveBeenCalled()
})

test('whose login runs out comes back to where he was, unless another user signs in', async () => {
  const [page] = pages.value
  const runOut = () => {
    storeTokens('token', '')
    showPages([page!], 'none')
    forgetTokens()
    showPages([page!, createPage('/pages/login/index', {}, 1)], 'none')
  }
  runOut()
  expect(await goWayBack()).toBe(true)
  runOut()
  emptyUserState()
  expect(await goWayBack()).toBe(false)
})
