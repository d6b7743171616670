/*
 * Checks how raw step records become progress: the volume of the pioneer challenge, the number of
 * annual boards and the state of single steps. The cases build their tasks with readGrowthTask, so
 * reading the service's fields is tested together with the arithmetic.
 */
import { expect, test } from 'vitest'
import type { PioneerBoard } from '@/activity/pioneerBoard'
import { annualWay, pioneerWay, readGrowthTask, stepsOf } from './growthTasks'

const taskWith = (steps: object, status = 'in_progress') => readGrowthTask({ steps, status })
const board = (targetVolume: number | null, myVolume: number | null) =>
  ({ targetVolume, myVolume }) as PioneerBoard

// A target of 0 counts as missing and falls through to the default of 1e7. A finished task shows
// at least its target, so 7 of 20 becomes 20; an expired one keeps its 7.
test.each([
  ['the leaderboard first', taskWith({ target: 5, volume: 1 }), board(20, 7), 7, 20],
  ['the task itself without one', taskWith({ targetVolume: '5', volume: 1 }), null, 1, 5],
  ['ten million where nobody names a target', taskWith({ target: 0 }), board(null, 12), 12, 1e7],
  ['all of it once done', taskWith({}, 'completed'), board(20, 7), 20, 20],
  ['no more than there is when it has only ended', taskWith({}, 'expired'), board(20, 7), 7, 20],
])('the pioneer challenge counts %s', (_, task, known, current, target) =>
  expect(pioneerWay(task, known)).toEqual({ current, target }),
)

// Ranks 1 to 10 count, so 7 and 11 make one board. A flag outweighs a rank: rank 3 with 'false'
// adds nothing. A count of 5 is capped at 2.
test.each([
  [{ promotion_rank: 7 }, 1],
  [{ promotion_rank: 7, trade_rank: 11 }, 1],
  [{ promotion_top10: 'false', promotion_rank: 3, tradeTop10: 1 }, 1],
  [{ invite_rank: 10, volume_rank: 1 }, 2],
  [{ dual_rank_count: 5 }, 2],
  [{}, 0],
])('with %o the user is on %d of the two annual boards', (steps, current) =>
  expect(annualWay(taskWith(steps))).toEqual({ current, target: 2 }),
)

test('a step is done when the service says anything but no', () => {
  const steps = { viewed_analysis: '2026-01-02', ai_created: 'false', started: 0, traded: true }
  const task = readGrowthTask({ code: 'task4_ai_strategy', steps })
  expect(stepsOf(task).map((step) => step.done)).toEqual([true, false, false, true])
})
