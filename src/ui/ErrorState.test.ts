/*
 * Mounts the error state with different failures and checks its text and whether it offers a
 * retry. A reason from the service replaces the fallback 'No list' just where it is meant for the
 * user.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { BusinessError, NetworkError, ReplyError } from '@/api/failure'
import ErrorState from './ErrorState.vue'

/**
 * A refusal arrives with status 200 and its code in the body, so a 503 there must count like a
 * status of 500.
 */
const refused = (code: unknown, msg = '') => new BusinessError({ statusCode: 200, data: { code, msg } })
const replied = (statusCode: number, data: unknown) => new ReplyError({ statusCode, data })
/**
 * It has a message, but the flag must win: the fallback is shown.
 */
const onTheWay = Object.assign(refused(20001, 'Sign in'), { leadsToLogin: true })

test.each([
  ['a refusal', refused(403, 'Not for you'), 'Not for you', false],
  ['one with another status', replied(400, { detail: 'Unknown coin' }), 'Unknown coin', false],
  ['one that may pass', replied(429, { msg: 'Wait a minute' }), 'Wait a minute', true],
  ['one without a reason', refused(1), 'No list', true],
  ['a fault of the service', replied(500, { msg: 'stack trace' }), 'No list', true],
  ['the same in the body', refused(503, 'stack trace'), 'No list', true],
  ['a lost answer', new NetworkError('no network'), 'No list', true],
  ['a login that has run out', onTheWay, 'No list', true],
  ['a reply without data', null, 'No list', true],
])('after %s', (_, error, text, canRetry) => {
  const state = mount(ErrorState, { props: { text: 'No list', error } })
  expect([state.get('p').text(), state.find('button').exists()]).toEqual([text, canRetry])
})
