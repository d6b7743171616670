import { beforeEach, expect, test, vi } from 'vitest'
import { clearTokens, forgetTokens, storeTokens } from '@/api/session'
import { back, reopen } from '@/platform/pages'
import { createPage, pages, showPages } from '@/platform/pageStack'
import type { PagePath } from '@/platform/pageTable'
import { emptyUserState } from '@/session/userState'
import { goBackBound, goBackSignedIn, goToProfileOnWay, openLoginOnWay } from './wayBack'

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
  expect(await goBackSignedIn()).toBe(true)
  expect(back).toHaveBeenCalledExactlyOnceWith(2)
  expect(await goBackSignedIn()).toBe(false)
})

test.each([
  ["another user's page", emptyUserState],
  ['a page that he has gone back to by himself', () => showPages(pages.value.slice(0, -1), 'none')],
  ['a page that is gone', () => showPages(pages.value.slice(0, 1), 'none')],
])('nobody is led to %s', async (_, happen) => {
  happen()
  showPages([...pages.value, createPage('/pages/login/index', {}, 2)], 'none')
  expect(await goBackSignedIn()).toBe(false)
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
  expect(await goBackSignedIn()).toBe(true)
  runOut()
  emptyUserState()
  expect(await goBackSignedIn()).toBe(false)
})

const show = (...paths: PagePath[]) =>
  showPages(
    paths.map((path, at) => createPage(path, path.endsWith('detail') ? { id: '7' } : {}, at)),
    'none',
  )

test('who is sent to bind an account comes back to all pages that had to close, unless he goes elsewhere', async () => {
  const leave = async () => {
    show('/pages/strategy/index', '/pages/strategy/detail')
    await goToProfileOnWay()
    show('/pages/mine/index')
  }
  await leave()
  // The assessment comes first, and its result leads to the profile tab too.
  show('/pages/mine/index', '/pages/assessment/result')
  await goToProfileOnWay()
  show('/pages/mine/index')
  await goBackBound()
  expect(reopen).toHaveBeenCalledExactlyOnceWith(['/pages/strategy/index', '/pages/strategy/detail?id=7'])
  await goBackBound()
  await leave()
  show('/pages/index/index')
  show('/pages/mine/index')
  await goBackBound()
  expect(reopen).toHaveBeenCalledOnce()
})
