import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import ChatComposer from './ChatComposer.vue'

test('a word that is still being composed counts, but its Enter sends nothing', async () => {
  const composer = mount(ChatComposer, {
    props: {
      placeholder: '',
      modelValue: '',
      'onUpdate:modelValue': (modelValue: string) => composer.setProps({ modelValue }),
    },
  })
  const box = composer.get('textarea')
  await box.trigger('compositionstart')
  await box.setValue('hello')
  await box.trigger('keydown', { key: 'Enter', isComposing: true })
  await box.trigger('keydown', { key: 'Enter', keyCode: 229 })
  expect(composer.emitted('send')).toBeUndefined()

  await composer.get('form').trigger('submit')
  expect(composer.props('modelValue')).toBe('hello')
  await composer.setProps({ busy: true })
  await box.trigger('keydown', { key: 'Enter' })
  expect(composer.emitted('send')).toHaveLength(1)
})
