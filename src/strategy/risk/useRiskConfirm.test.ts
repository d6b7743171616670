/*
 * Walks one strategy through refusal, acceptance and a repeated start, with the test playing the
 * part of the sheet.
 */
import { nextTick } from 'vue'
import { expect, test } from 'vitest'
import { replaceUserInfo } from '@/session/userInfo'
import { useRiskConfirm } from './useRiskConfirm'

test('a risky strategy starts only once its risk is accepted, and is not asked about again', async () => {
  replaceUserInfo({ id: 7 })
  const { asking, accept, confirmRisk } = useRiskConfirm()
  const strategy = { id: '1', riskLevel: 'high' as const }
  expect(await confirmRisk({ id: '2', riskLevel: 'low' })).toBe(true)

  const declined = confirmRisk(strategy)
  await nextTick()
  expect(asking.value).toBe(true)
  // Closing without `accept` is a refusal: nothing gets stored, so the next call asks again.
  asking.value = false
  expect(await declined).toBe(false)

  const accepted = confirmRisk(strategy)
  await nextTick()
  // The sheet does the same: it closes first, and then confirms.
  asking.value = false
  accept()
  expect(await accepted).toBe(true)
  // Answers without the sheet, since the acceptance was stored.
  expect(await confirmRisk(strategy)).toBe(true)
  expect(asking.value).toBe(false)
})
