import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import AnswerText from './AnswerText.vue'

test('an answer brings no address but that of safe pictures, and what stands is not drawn again', async () => {
  const text = '# Hi\n\n![a](https://x.y/a.png) ![b](http://x.y/b.png) ![c](data:image/png;base64,AA)\n\nOne'
  const answer = mount(AnswerText, { props: { text } })
  const heading = answer.element.firstElementChild!.firstChild
  expect(answer.findAll('img').map((image) => image.attributes('src'))).toEqual(['https://x.y/a.png'])

  await answer.setProps({ text: `${text} more\n\nTwo` })
  expect(answer.element.firstElementChild!.firstChild).toBe(heading)
  expect(answer.text()).toContain('One more')
})
