/*
 * Mounts the notes on a report read from raw service data and checks their sentence on fees and
 * funding, where a missing funding flag reads like included funding.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import DataNotes from './DataNotes.vue'
import { readPerformanceReport } from './report'

test.each([
  [true, true, '扣除手续费后。'],
  [true, false, '扣除手续费后，不含资金费。'],
  [true, undefined, '扣除手续费后。'],
  [false, false, '扣除手续费前，不含资金费和出入金。'],
  [false, true, '扣除手续费前，含资金费。'],
])('with fees: %s, with funding: %s, the figures are "%s"', (fees_included, funding_included, basis) => {
  const report = readPerformanceReport({ data_quality: { fees_included, funding_included } }, '7d')
  expect(mount(DataNotes, { props: { report } }).text()).toContain(basis)
})
