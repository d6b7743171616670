/*
 * Checks what remains visible of a user whose login ran out, depending on where the app goes next.
 * `hideAbsentUser` watches the token and the page stack, so the tests only move between pages,
 * drop tokens and sign in, then compare what `seen` returns. Before each test, Ann has a draft and
 * a reward and stands at the login page without a token. The draft is also kept in storage, while
 * the reward lives in memory, which is why the two fare differently.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { authApi } from '@/api/auth'
import { forgetTokens } from '@/api/session'
import { chooseAction, confirm, dialogs } from '@/platform/dialogs'
import { createPage, pages, showPages } from '@/platform/pageStack'
import type { PagePath } from '@/platform/pageTable'
import { formDraft } from '@/session/formDraft'
import { getNickname } from '@/session/userInfo'
import { belongsToUser } from '@/session/userState'
import { hideAbsentUser } from './absentUser'
import { useLogin } from './login'

vi.mock('@/api/socket')
vi.mock('@/api/auth')

const PAGE = '/pages/mine/partner-apply'
const LOGIN = '/pages/login/index'
const ANN = { id: 1, nickname: 'Ann' }
const BOB = { id: 2, nickname: 'Bob' }

const { typed } = formDraft(PAGE, () => ({ name: '', city: '' }), '')
/**
 * Stands for any state that is held in memory alone: once emptied, it can't come back with the
 * user.
 */
let reward = 0
belongsToUser(() => (reward = 0))

/**
 * Pages already at a position are kept, whatever path is asked for, so going from form and login
 * back to the form leaves the same page object. The tests for identity rely on that. The tick lets
 * the watchers run.
 */
async function show(...paths: PagePath[]) {
  showPages(
    paths.map((path, at) => pages.value[at] ?? createPage(path, {}, at)),
    'none',
  )
  await nextTick()
}

async function signIn(user: object) {
  vi.mocked(authApi.login).mockResolvedValueOnce({ data: { access_token: 'a', user } })
  await useLogin().signIn({ username: 'name', password: 'secret' })
}

const seen = () => [getNickname(), typed.name, typed.city, reward]

beforeAll(hideAbsentUser)

/** Ann has filled in a form when her login runs out. */
beforeEach(async () => {
  vi.mocked(authApi.me).mockRejectedValue(new Error('no answer'))
  vi.mocked(authApi.logout).mockResolvedValue({})
  await useLogin().signOut()
  // An empty stack keeps `show` from reusing a page of the previous test.
  showPages([], 'none')
  await signIn(ANN)
  await show(PAGE)
  typed.name = 'Ann Lee'
  reward = 25
  await nextTick()
  // Unlike signing out, this loses only the tokens, so Ann counts as absent and her data is still
  // there.
  forgetTokens()
  await show(PAGE, LOGIN)
})

test('whoever goes on without a login is a visitor, and its user finds everything again', async () => {
  const [page] = pages.value
  expect(seen()).toEqual(['Ann', 'Ann Lee', '', 25])
  await show(PAGE)
  // Leaving the login page without signing in hides Ann, and the form is renewed so that it holds
  // nothing of hers.
  expect(seen()).toEqual(['', '', '', 0])
  expect(pages.value[0]).not.toBe(page)
  expect(JSON.stringify(localStorage['torvane:draft:/pages/mine/partner-apply'] ?? '')).not.toContain('Ann')

  await show(PAGE, LOGIN)
  await signIn(ANN)
  // The draft returns from where it was put away, but the reward stays 0.
  expect(seen()).toEqual(['Ann', 'Ann Lee', '', 0])
})

test('who signs in again at once has lost nothing', async () => {
  const [page] = pages.value
  await signIn(ANN)
  await show(PAGE)
  expect(seen()).toEqual(['Ann', 'Ann Lee', '', 25])
  expect(pages.value[0]).toBe(page)
})

// What was typed last wins: Ann gets "Bob Ray" in place of her stored "Ann Lee".
test.each([
  ['another user', BOB, ['Bob', 'Bob Ray', '', 0]],
  ['the same user', ANN, ['Ann', 'Bob Ray', '', 0]],
])('what somebody types while signed out goes with him into his login: %s', async (_, user, after) => {
  await show(PAGE)
  typed.name = 'Bob Ray'
  await nextTick()
  await show(PAGE, LOGIN)
  await signIn(user)
  expect(seen()).toEqual(after)
})

test('another user finds nothing, even if another window has put it away', async () => {
  const stored = { ...localStorage }
  await show(PAGE)
  // The storage as it looks once Ann is hidden. It is put back later, while this window's memory
  // still holds her draft and her reward of 25, as if another window had done the hiding.
  const putAway = { ...localStorage }
  // This window is still where it was.
  localStorage.clear()
  Object.assign(localStorage, stored)
  await signIn(ANN)
  reward = 25
  await nextTick()
  forgetTokens()
  localStorage.clear()
  Object.assign(localStorage, putAway)
  await signIn(BOB)
  expect(seen()).toEqual(['Bob', '', '', 0])
})

test('nobody else reads or answers what a user was being asked', async () => {
  // Ann needs a token again first, since the dialogs are dismissed when it changes to none.
  await signIn(ANN)
  const answers = Promise.all([confirm({ content: 'Close 0.5 BTC?' }), chooseAction(['Close', 'Keep'])])
  forgetTokens()
  // There is no tick in between: the token's watcher runs synchronously, and both questions count
  // as declined.
  expect([dialogs.questions, dialogs.choices]).toEqual([[], []])
  expect(await answers).toEqual([false, null])
})
