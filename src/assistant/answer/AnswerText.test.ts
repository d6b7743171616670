/*
 * Mounts an answer to check which of its pictures are loaded, and that text added at its end
 * leaves the earlier elements alone.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import AnswerText from './AnswerText.vue'

test('an answer loads pictures of the service only, and what stands is not drawn again', async () => {
  // Only this picture has the page's own origin. The other two leave just their descriptions,
  // "Your balance" and "c".
  const own = `${location.origin}/a.png`
  const text = `# Hi\n\n![a](${own}) ![Your balance](https://x.y/b.png?sum=840) ![c](data:image/png;base64,AA)\n\nOne`
  const answer = mount(AnswerText, { props: { text } })
  const heading = answer.element.firstElementChild!.firstChild
  expect(answer.findAll('img').map((image) => image.attributes('src'))).toEqual([own])
  expect(answer.text()).toContain('Your balance c')

  await answer.setProps({ text: `${text} more\n\nTwo` })
  // `toBe` compares identity, so a heading that was drawn again with the same text would fail.
  expect(answer.element.firstElementChild!.firstChild).toBe(heading)
  expect(answer.text()).toContain('One more')
})
