/*
 * Turns single wheels of the time sheet and checks the text it emits on Done.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import PickerWheel from './PickerWheel.vue'
import TimeSheet from './TimeSheet.vue'

vi.mock('./Sheet.vue', () => ({
  default: { props: ['show'], template: '<div v-if="show"><slot name="head" /><slot /></div>' },
}))

// A day that the new month lacks becomes its last, here 29 in a leap year. 2025-12-31 would lie
// past `max`, so it becomes 2025-03-10.
test.each([
  ['time', '08:45', [[1, '50']], '08:50'],
  ['a month that is shorter', '2024-01-31', [[1, '02']], '2024-02-29'],
  ['a year that ends with the last day', '2024-12-31', [[0, '2025']], '2025-03-10'],
  ['both', '2024-05-31 23:59', [[3, '00']], '2024-05-31 00:59'],
] as const)('%s: turned from %s', async (_, modelValue, turns, text) => {
  // The length tells the kind: '08:45' has 5 characters, a date 10, both together 16.
  const kind = modelValue.length < 6 ? 'time' : modelValue.length < 11 ? 'date' : 'datetime'
  const picker = mount(TimeSheet, {
    props: { kind, modelValue, max: '2025-03-10' },
    slots: { default: 'row' },
  })
  const tap = (index: number) => picker.findAll('button')[index]?.trigger('click')
  await tap(0)
  for (const [column, label] of turns) {
    const wheel = picker.findAllComponents(PickerWheel)[column]
    // The label is looked up when its turn comes, since an earlier turn may have changed the
    // wheel's labels.
    wheel?.vm.$emit('update:index', wheel.props('labels').indexOf(label))
    await wheel?.vm.$nextTick()
  }
  await tap(2)
  expect(picker.emitted('update:modelValue')).toEqual([[text]])
})
