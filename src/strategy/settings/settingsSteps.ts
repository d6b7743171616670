import type { SettingName } from './differingSettings'

/** The steps for setting up a strategy, with their titles and the fields that must be fine before the next step. */
export const SETTINGS_STEPS = [
  {
    name: 'trade',
    title: 'strategy_backtest_pages_text41',
    fields: ['leverage', 'order', 'lowerPrice', 'gridCount'],
  },
  {
    name: 'risk',
    title: 'strategy_wizard_step_take_profit_stop_loss',
    fields: ['takeProfit', 'stopLoss', 'maxOrders', 'maxLossStreak'],
  },
  { name: 'time', title: 'strategy_wizard_step_run_mode', fields: ['runTime'] },
] as const

export type SettingsStepName = (typeof SETTINGS_STEPS)[number]['name']

/** The settings that aren't in the first step. */
const LATER: Partial<Record<SettingName, SettingsStepName>> = {
  takeProfit: 'risk',
  stopLoss: 'risk',
  maxOrders: 'risk',
  maxLossStreak: 'risk',
  exitExecutionMode: 'risk',
  runMode: 'time',
  startTime: 'time',
  endTime: 'time',
}

/** Where the user begins to look at these settings. */
export const firstStepWith = (names: readonly SettingName[]): number =>
  SETTINGS_STEPS.findIndex((step) => names.some((name) => (LATER[name] ?? 'trade') === step.name))
