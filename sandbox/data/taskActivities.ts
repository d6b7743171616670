/*
 * Holds a fixed catalogue of task events as plain data, with no functions. An event has groups, a
 * group has tasks, and a task carries its reward and the number of conditions it asks for. Dates
 * are offsets in days, so the events keep their place relative to today whenever the sandbox runs.
 * Texts are pairs, Chinese first and English second.
 */
import type { Text } from '../call.ts'

export interface Task {
  /**
   * Unique within its event only: `survey` appears in both `new-year-tasks` and `autumn-tasks`. To
   * name a task across events, join it with the event's `code`.
   */
  key: string
  title: Text
  about: Text
  hint?: Text
  /** In USDT. With `perUnit` set, it is paid for each time. */
  value: number
  /**
   * How many units make up the task: 1 for a single act, 3 for three days or three friends, 60 for
   * sixty days.
   */
  conditions: number
  /**
   * The invitation task shows the difference: a value of 10 with 3 conditions comes to 30 USDT at
   * most. `three-days` lacks the flag, so its 3 conditions together earn 8 once.
   */
  perUnit?: boolean
  /** The outcome of the review of its reward; if missing, the review is still to come. */
  review?: 'granted' | 'rejected'
}

export interface TaskActivity {
  code: string
  name: Text
  about: Text
  /** Days from now. */
  from: number
  /**
   * Also counted from now, so it is not a length: from -10 to 20 is a span of 30 days, of which 10
   * have passed. Below zero, the event is over.
   */
  to: number
  groups: { key: string; title: Text; tasks: Task[] }[]
}

export const TASK_ACTIVITIES: TaskActivity[] = [
  {
    code: 'new-year-tasks',
    name: ['新年任务季', 'New Year Tasks'],
    about: [
      '活动期间完成任务即可获得对应奖励，越早完成越早进入审核。',
      'Complete tasks during the event for their rewards. What is done early is reviewed early.',
    ],
    from: -10,
    to: 20,
    groups: [
      {
        key: 'start',
        title: ['轻松上手', 'Getting started'],
        tasks: [
          {
            key: 'survey',
            title: ['完成风险测评', 'Take the assessment'],
            about: ['了解自己的风险偏好', 'Find out how much risk suits you'],
            value: 2,
            conditions: 1,
            review: 'granted',
          },
          {
            key: 'connect',
            title: ['连接交易所账户', 'Connect an exchange account'],
            about: ['扫码授权，资金始终在你的账户里', 'Scan a code; your money stays in your account'],
            value: 5,
            conditions: 1,
          },
        ],
      },
      {
        key: 'run',
        title: ['策略实战', 'Strategies at work'],
        tasks: [
          {
            key: 'three-days',
            title: ['任一策略运行满 3 天', 'Run any strategy for 3 days'],
            about: ['中途暂停不影响累计', 'Pauses do not matter'],
            value: 8,
            conditions: 3,
          },
          {
            key: 'invite',
            title: ['邀请好友完成首次交易', 'Invite friends who make a first trade'],
            about: ['每邀请一位有效好友奖励一次，共 3 位', 'Paid for every friend, up to three'],
            hint: [
              '推广码在“限时活动”的邀请任务里',
              'Your code is in the invitation task of the limited-time events',
            ],
            value: 10,
            conditions: 3,
            perUnit: true,
          },
        ],
      },
    ],
  },
  {
    code: 'steady-week',
    name: ['稳健一周', 'A Steady Week'],
    about: [
      '让策略稳稳地跑一周，每个任务单独计算。',
      'Let your strategies run for a week. Each task counts on its own.',
    ],
    from: -6,
    to: 0,
    groups: [
      {
        key: 'week',
        title: ['', ''],
        tasks: [
          {
            key: 'first-trade',
            title: ['策略完成一笔交易', 'One trade by a strategy'],
            about: ['开仓并平仓', 'Opened and closed'],
            value: 3,
            conditions: 1,
            review: 'rejected',
          },
          {
            key: 'sixty-days',
            title: ['同一策略运行满 60 天', 'Run one strategy for 60 days'],
            about: ['从启动当天起计算', 'Counted from the day of its start'],
            value: 20,
            conditions: 60,
          },
        ],
      },
    ],
  },
  {
    code: 'autumn-tasks',
    name: ['秋季任务季', 'Autumn Tasks'],
    about: ['活动已结束，奖励已全部发放。', 'The event is over, and all rewards are paid.'],
    from: -90,
    to: -60,
    groups: [
      {
        key: 'autumn',
        title: ['秋季任务', 'Tasks of autumn'],
        tasks: [
          {
            key: 'survey',
            title: ['完成风险测评', 'Take the assessment'],
            about: ['活动期间完成测评', 'Take it during the event'],
            value: 2,
            conditions: 1,
            review: 'granted',
          },
        ],
      },
    ],
  },
]
