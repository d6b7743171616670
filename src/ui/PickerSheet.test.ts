/*
 * Drives the picker through its buttons and wheels and checks what it emits. Opening places the
 * wheels by `modelValue`, turning them changes a pending choice, and Done emits it. Columns may
 * change in between, and the pending choice has to follow them.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { nextTick, type Component } from 'vue'
import PickerSheet from './PickerSheet.vue'
import PickerWheel from './PickerWheel.vue'

// The stub draws its slots just while `show` is true, so Cancel and Done exist only in an open
// sheet.
vi.mock('./Sheet.vue', () => ({
  default: { props: ['show'], template: '<div v-if="show"><slot name="head" /><slot /></div>' },
}))

const periods = [{ label: 'One minute', value: 0 }, { label: 'An hour', value: 60 }, { label: 'plain' }]

function openPicker(props: Record<string, unknown>) {
  const picker = mount(PickerSheet as Component, {
    props: { columns: periods, ...props },
    slots: { default: 'row' },
  })
  // Buttons are looked up anew at each tap: the row is 0, Cancel 1, Done 2. A missing button makes
  // the tap do nothing, without an error.
  const tap = (index: number) => picker.findAll('button')[index]?.trigger('click')
  return { picker, open: () => tap(0), cancel: () => tap(1), done: () => tap(2) }
}

test.each([
  ['nothing chosen: the first option', '', periods, 0, periods[0]],
  ['zero is a choice', 0, periods, 0, periods[0]],
  ['an option without a value is its label', 'plain', periods, 'plain', periods[2]],
  ['a value compares as text and stays as it was', '60', periods, '60', periods[1]],
  ['a choice that is no option any more: the first', 5, periods, 0, periods[0]],
  ['no options', '', [], '', undefined],
])('Done without turning the wheel, %s', async (_, modelValue, columns, value, selectedItem) => {
  const { picker, open, done } = openPicker({ modelValue, columns })
  await open()
  await done()
  expect(picker.emitted('confirm')).toEqual([[{ value, selectedItem }]])
})

test('Cancel keeps the value, and the next opening starts from it', async () => {
  const { picker, open, cancel, done } = openPicker({ modelValue: 60 })
  await open()
  // Index 2 is 'plain'. Had Cancel kept it, the second Done would confirm 'plain' instead of 60.
  picker.findComponent(PickerWheel).vm.$emit('update:index', 2)
  await cancel()
  expect(picker.emitted()).not.toHaveProperty('update:modelValue')
  await open()
  await done()
  // Done on an unchanged value still emits `confirm`, but no `update:modelValue`.
  expect(picker.emitted('update:modelValue')).toBeUndefined()
  expect(picker.emitted('confirm')?.[0]).toMatchObject([{ value: 60 }])
})

test('options that change under an open wheel keep the choice they still hold', async () => {
  const { picker, open, done } = openPicker({ modelValue: 60 })
  await open()
  await picker.setProps({ columns: [{ label: 'New', value: 1 }, ...periods] })
  await nextTick()
  // The value 60 moves from index 1 to 2 behind the new option. Once it is gone, the first option
  // is taken.
  expect(picker.findComponent(PickerWheel).props('index')).toBe(2)
  await picker.setProps({ columns: [{ label: 'New', value: 1 }] })
  await done()
  expect(picker.emitted('confirm')?.[0]).toMatchObject([{ value: 1 }])
})

// 'e' is at index 2 and is missing from both new columns. Rows that differ from the start lead to
// index 0; when 'c' and 'd' remain, the wheel stops at the last, index 1.
test.each([
  ['with other rows begins anew', ['x', 'y'], 'x'],
  ['that has become shorter goes to its end', ['c', 'd'], 'd'],
])('a wheel %s', async (_, rows, value) => {
  const { picker, open, done } = openPicker({
    modelValue: ['a', 'e'],
    columns: [
      ['a', 'b'],
      ['c', 'd', 'e'],
    ],
  })
  await open()
  await picker.setProps({ columns: [['a', 'b'], rows] })
  await done()
  expect(picker.emitted('confirm')?.[0]).toMatchObject([{ value: ['a', value] }])
})
