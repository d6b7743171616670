/*
 * Maps a growth task to the buttons that it offers, chosen by the task's code. Nothing happens
 * while the list is built: each action carries a function that opens a page, switches a tab or
 * calls one of the sheets handed in by the caller.
 */
import { goToWeexAccount } from '@/account/weexLogin'
import { open, switchTab } from '@/platform/pages'
import { isStepDone, type GrowthTask } from './growthTasks'

/** Something the user can do for a task. */
export interface TaskAction {
  /**
   * A key such as growth_action_invite, not the words themselves.
   */
  label: string
  /** It only explains the task. */
  aside?: boolean
  run: () => unknown
}

/**
 * What has no page of its own here comes from the caller as a callback, so this module needs to
 * know nothing about how it is shown.
 */
export interface TaskSheets {
  invite: () => void
  rules: () => void
}

export function actionsOf(task: GrowthTask, sheets: TaskSheets): TaskAction[] {
  switch (task.code) {
    case 'task1_onboarding':
      // The survey comes first; the way to the strategies replaces it once that step is done.
      return isStepDone(task, 'survey')
        ? [{ label: 'growth_action_view_strategy', run: () => switchTab('/pages/strategy/index') }]
        : [
            {
              label: 'growth_action_go_survey',
              run: () => open('/pages/assessment/question', { origin: 'growth' }),
            },
          ]
    case 'task2_bind_weex':
      return [{ label: 'growth_action_bind_weex', run: () => goToWeexAccount() }]
    case 'task3_first_trade':
      return [{ label: 'growth_action_start_strategy', run: () => switchTab('/pages/strategy/index') }]
    case 'task4_ai_strategy':
      return [
        { label: 'growth_action_view_tutorial', aside: true, run: () => open('/pages/growth/ai-tutorial') },
        { label: 'growth_action_go_ai', run: () => switchTab('/pages/index/assistant') },
      ]
    case 'task5_feedback':
      return [{ label: 'growth_action_go_feedback', run: () => open('/pages/mine/feedback') }]
    case 'task6_pioneer':
      return [{ label: 'growth_action_view_leaderboard', run: () => open('/pages/growth/leaderboard') }]
    case 'task7_partner_invite':
      return [{ label: 'growth_action_invite', run: sheets.invite }]
    case 'task8_annual':
      return [{ label: 'growth_action_view_rules', aside: true, run: sheets.rules }]
    default:
      // A code that isn't listed gets no buttons rather than an error, so a new task needs a case
      // here.
      return []
  }
}
