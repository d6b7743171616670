/*
 * Checks which confirmations of risk count, against the storage that `riskConfirm` itself reads
 * and writes. Each one belongs to a pair of user and strategy, and a low risk is never stored.
 */
import { beforeEach, expect, test } from 'vitest'
import { saveUserInfo } from '@/session/userInfo'
import { storage } from '@/platform/storage'
import { markRiskConfirmed, needsRiskConfirm, riskConfirmKey } from './riskConfirm'

beforeEach(() => storage.remove('infor', 'userInfor', 'strategy.risk.confirmed.v1'))

test('the risk is confirmed once for each user and strategy', () => {
  const strategy = { id: '12', riskLevel: 'high' as const }
  markRiskConfirmed(strategy)
  // Without a known user the key is empty, so nothing was stored.
  expect(needsRiskConfirm(strategy)).toBe(true)

  saveUserInfo({ username: 'li ming' })
  expect(riskConfirmKey(strategy)).toBe('li%20ming::12')
  expect(needsRiskConfirm(strategy)).toBe(true)
  markRiskConfirmed(strategy)
  expect(needsRiskConfirm(strategy)).toBe(false)
  expect(needsRiskConfirm({ ...strategy, id: '13' })).toBe(true)

  // `id` ranks before `username`, so the key is now 9::12 and the confirmation under li%20ming::12
  // no longer applies.
  saveUserInfo({ id: 9 })
  expect(needsRiskConfirm(strategy)).toBe(true)
  storage.set('strategy.risk.confirmed.v1', '{"9::12":1}')
  expect(needsRiskConfirm(strategy)).toBe(false)
})

test('a strategy of low risk needs no confirmation, one of unknown risk does', () => {
  saveUserInfo({ id: 9 })
  const low = { id: '1', riskLevel: 'low' as const }
  markRiskConfirmed(low)
  expect(needsRiskConfirm(low)).toBe(false)
  expect(storage.get('strategy.risk.confirmed.v1')).toBeUndefined()
  expect(needsRiskConfirm({ id: '2', riskLevel: '' })).toBe(true)
})
