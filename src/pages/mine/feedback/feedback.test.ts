/*
 * Checks the text that a feedback form becomes, first with Chinese labels and then, after the
 * locale has changed, with English ones.
 */
import { expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { composeFeedbackContent } from './feedback'

test('a feedback is one text, in the language of its writer', async () => {
  const form = { title: ' 闪退 ', contact: ' a@b.c ', content: '打开就退出\n每次都是 ' }
  expect(composeFeedbackContent(form)).toBe('反馈标题：闪退\n联系方式：a@b.c\n打开就退出\n每次都是')
  await applyAppLocale('en')
  // A contact of one space trims to nothing, so its label is missing too.
  const short = { title: ' Crash on start ', contact: ' ', content: 'App closes' }
  expect(composeFeedbackContent(short)).toBe('Feedback title: Crash on start\nApp closes')
})
