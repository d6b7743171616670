/*
 * Sends touch events to a cell with 72 px of actions and checks the emitted events and the track's
 * shift. `drag` plays a whole gesture; `touch` sends single events, for a change in the middle of
 * one.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import SwipeCell from './SwipeCell.vue'

type Move = [x: number, y: number]

function cellThatIs(modelValue: 'open' | 'close') {
  const cell = mount(SwipeCell, { props: { modelValue, rightWidth: 72 } })
  const touch = (type: string, ...[x, y]: Move) =>
    cell.trigger(type, { touches: type === 'touchend' ? [] : [{ clientX: x, clientY: y }] })
  return {
    cell,
    touch,
    /** What the cell tells once a finger has gone this way. */
    async drag(...way: Move[]) {
      await touch('touchstart', 100, 100)
      // Each step is an offset from the start at 100, 100, not from the step before.
      for (const [x, y] of way) await touch('touchmove', 100 + x, 100 + y)
      await touch('touchend', 0, 0)
      return [
        Object.keys(cell.emitted()).filter((name) => ['open', 'close'].includes(name)),
        shift(cell),
      ].flat()
    },
  }
}
const shift = (cell: ReturnType<typeof mount>) => cell.get('.track').attributes('style')

// The threshold lies between 21 and 22 px, in both directions. A drag that falls short still emits
// the state it returns to, while a tap emits nothing. In the last case the first step is as far
// down as sideways, so the later 60 px don't count.
test.each<[string, 'open' | 'close', Move[], string[]]>([
  ['22 px to the left open it', 'close', [[-22, 0]], ['open', '-72px']],
  ['21 px do not', 'close', [[-21, 0]], ['close', '0px']],
  ['22 px back close it', 'open', [[22, 0]], ['close', '0px']],
  ['21 px do not close it', 'open', [[21, 0]], ['open', '-72px']],
  ['a tap changes nothing', 'close', [[-4, 3]], ['0px']],
  [
    'what begins downwards is the list’s',
    'close',
    [
      [-6, 6],
      [-60, 6],
    ],
    ['0px'],
  ],
])('%s', async (_, state, way, [...told]) => {
  // The last entry is the place, the others are events. `told` is a copy, so `pop` leaves the
  // table as it is.
  const place = told.pop()
  expect(await cellThatIs(state).drag(...way)).toEqual([...told, `transform: translateX(${place});`])
})

test('disabled under a finger, the row goes back to where it belongs', async () => {
  const { cell, touch } = cellThatIs('close')
  await touch('touchstart', 100, 100)
  await touch('touchmove', 60, 100)
  expect(shift(cell)).toContain('-40px')
  await cell.setProps({ disabled: true })
  expect(shift(cell)).toContain('(0px)')
  // 40 px would have been enough to open the cell, so lifting the finger must not complete the old
  // gesture.
  await touch('touchend', 0, 0)
  expect(cell.emitted('open')).toBeUndefined()
})
