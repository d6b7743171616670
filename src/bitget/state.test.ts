/*
 * Tests the rules that Bitget's screens share: which account is shown and under what name, how a
 * strategy's run is kept up to date, and how figures are written. The accounts and runs live in
 * modules, so the user's state is emptied before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { accountName, chooseBitgetAccount, pickBitgetAccount } from './accounts'
import { formatDecimalText, formatProfitFactor, formatRatioPercent, formatSignedAmount } from './format'
import { expectRuns, readRun, runOf, tellRun } from './runs'

beforeEach(emptyUserState)

const account = (credentialId: string, isActive = true) => ({
  credentialId,
  isActive,
  label: '',
  venue: 'bitget',
})

test('the chosen account shows while it is active, else another that is', () => {
  const accounts = [account('A', false), account('B'), account('C')]
  chooseBitgetAccount('C')
  expect(pickBitgetAccount(accounts)?.credentialId).toBe('C')
  chooseBitgetAccount('A')
  // A was chosen but is inactive, so the first active account steps in. With A alone, the inactive
  // one is still better than none.
  expect(pickBitgetAccount(accounts)?.credentialId).toBe('B')
  expect(pickBitgetAccount(accounts.slice(0, 1))?.credentialId).toBe('A')
  expect(pickBitgetAccount([])).toBeNull()
})

test('an account without a label shows part of its id', () => {
  expect(accountName(account('1234567890'))).toBe('ID 123*****90')
  expect(accountName(account('12'))).toBe('ID 12')
})

test('what the app has done itself is newer than a list that was asked for before', () => {
  // Asked for before `tellRun`, so what this list says of s1 is dropped, while s2, which the app
  // has not touched, is taken.
  const note = expectRuns()
  tellRun('s1', { status: 'active', instanceId: 'i1' })
  note('s1', readRun('none', null))
  note('s2', readRun(' RUNNING ', ' 42 '))
  expect(runOf('s1')).toEqual({ status: 'active', instanceId: 'i1' })
  expect(runOf('s2')).toEqual({ status: 'active', instanceId: '42' })
  // This list is asked for after `tellRun`, so it may overwrite s1; a word that isn't known reads
  // as "unknown", not as "never".
  expectRuns()('s1', readRun('archived', 'i1'))
  expect(runOf('s1').status).toBe('unknown')
  emptyUserState()
  expect(runOf('s1').status).toBe('never')
})

// Long decimals are cut after the eighth place: rounding would end the first one in 79, not 78.
test.each([
  [formatDecimalText('1234567.123456789'), '1,234,567.12345678'],
  [formatDecimalText('-1000.50'), '-1,000.5'],
  [formatDecimalText('1e3'), '1,000'],
  [formatDecimalText(''), '--'],
  [formatRatioPercent('0.105'), '10.50%'],
  [formatRatioPercent(1), '100%'],
  [formatRatioPercent(null), '--'],
  [formatSignedAmount('0.00'), '0'],
  [formatSignedAmount(''), '--'],
  [formatSignedAmount('-1234.5'), '-1,234.50'],
  [formatProfitFactor('', 'infinite'), '∞'],
  [formatProfitFactor('1.256'), '1.26'],
])('%s', (text, wanted) => expect(text).toBe(wanted))
