/*
 * Checks how a failure is put to the user: showStrategySaveError opens a box for a conflict of
 * settings and a toast for other failures. The box turns up in dialogs.questions, which the tests
 * poll and answer, and the last toast stays in dialogs.toast.
 */
import { expect, test, vi } from 'vitest'
import { BusinessError, NetworkError } from '@/api/failure'
import { applyAppLocale } from '@/locale'
import { dialogs, toast } from '@/platform/dialogs'
import { showStrategySaveError } from './saveFailure'

const refused = (msg: string, code = 1) => new BusinessError({ statusCode: 200, data: { code, msg } })

test('what a conflict is, and what to do, is said in the language of the app', async () => {
  const conflict = refused('策略配置冲突：“X”正以 5x 运行')
  const shown = async () => {
    showStrategySaveError(conflict, 'other')
    const question = await vi.waitUntil(() => dialogs.questions[0])
    question.answer(true)
    return question.options.content
  }
  expect(await shown()).toMatch(/“X”正以 5x 运行[^]*先暂停那个策略/)
  await applyAppLocale('en')
  // The anchor at the start shows that the service's Chinese sentence, which precedes the advice
  // in the other language, is left out in English.
  expect(await shown()).toMatch(/^Strategies that run on the same coin.*pause it first\.$/)
  await applyAppLocale('zh-Hans')
})

test('a conflict of settings is shown in a box, any other failure shortly, and none twice', async () => {
  toast('nothing')
  showStrategySaveError(refused('策略配置冲突：同一交易对'), 'other')
  const question = await vi.waitUntil(() => dialogs.questions[0])
  expect(question.options.title).toBe('strategy_edit_save_conflict_title')
  question.answer(true)

  const told = Object.assign(new NetworkError('no answer'), { isTold: true })
  showStrategySaveError(told, 'other')
  expect(dialogs.toast?.text).toBe('nothing')
  // The words are those of a conflict, but isRefusedWith also asks for code 1, so with 7 a toast
  // has to do.
  showStrategySaveError(refused('策略配置冲突：同一交易对', 7), 'other')
  expect(dialogs.toast?.text).toBe('策略配置冲突：同一交易对')
})
