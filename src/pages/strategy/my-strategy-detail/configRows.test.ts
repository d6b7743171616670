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

test('its exits and limits read as they did at the start, also if they are by signal or there are none', () => {
  const form = { ...DEFAULT_START_FORM, takeProfit: '0', stopLoss: '0', maxPositions: '0' }
  const shown = buildConfigRows(form, 'signal')
  const valueOf = (label: string) => shown.find((row) => row.label === label)?.value
  for (const { label, value } of buildStartSettingRows(form, 'signal').slice(6, 10))
    expect([label, valueOf(label)]).toEqual([label, value])
})
