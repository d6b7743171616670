import { expect, test } from 'vitest'
import { buildStartSettingRows } from '@/strategy/settings/shownSettings'
import { DEFAULT_START_FORM } from '@/strategy/settings/startForm'
import { buildConfigRows } from './configRows'

test('a strategy that runs shows the settings with which it was started', () => {
  const form = {
    ...DEFAULT_START_FORM,
    openMode: 'short',
    exitExecutionMode: 'signal_reverse',
    runMode: '[1]',
    startTime: '08:45',
  } as const
  const confirmed = buildStartSettingRows(form).map(({ value }) => value)
  const shown = buildConfigRows(form).map(({ value }) => value)
  expect(confirmed.filter((value) => !shown.includes(value))).toEqual(['BTC/USDT', '15m'])
})
