/*
 * Checks on a mounted composer which actions send while an input method is still composing a word.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import ChatComposer from './ChatComposer.vue'

test('a word that is still being composed counts, but its Enter sends nothing', async () => {
  const draft = reactive({ text: '' })
  const composer = mount(ChatComposer, { props: { draft, placeholder: '' } })
  const box = composer.get('textarea')
  await box.trigger('compositionstart')
  await box.setValue('hello')
  await box.trigger('keydown', { key: 'Enter', isComposing: true })
  // Some browsers report the Enter of a composition only by this key code.
  await box.trigger('keydown', { key: 'Enter', keyCode: 229 })
  expect(composer.emitted('send')).toBeUndefined()

  await composer.get('form').trigger('submit')
  // No `compositionend` has come, and `v-model` alone would have waited for it.
  expect(draft.text).toBe('hello')
  await composer.setProps({ busy: true })
  await box.trigger('keydown', { key: 'Enter' })
  expect(composer.emitted('send')).toHaveLength(1)
})
