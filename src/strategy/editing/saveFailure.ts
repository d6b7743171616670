import { codeOf, failureSays, failureText, ReplyError, untoldFailure } from '@/api/failure'
import { $tr, getCurrentLocale } from '@/locale'
import { confirm, toast } from '@/platform/dialogs'
import { lateText } from '@/strategy/record/lateText'

const CONFLICT = /^策略配置冲突：/

/** Only words tell the service's refusals apart: these are the same in either language. */
export const isRefusedWith = (error: unknown, words: RegExp) =>
  error instanceof ReplyError && Number(codeOf(error)) === 1 && failureSays(error, words)

/** Another strategy runs on the same coin with settings that don't go with these. */
export const isConflict = (error: unknown) => isRefusedWith(error, CONFLICT)

/** In the service's words, with what the user can do about it. */
export function reasonOf(error: unknown, fallback: string): string {
  const text = failureText(error, fallback)
  if (!isConflict(error)) return text
  // The service names the other strategy, but in Chinese only.
  const advice = $tr('strategy_edit_save_conflict_content')
  return getCurrentLocale() === 'en' ? advice : `${text}\n\n${advice}`
}

/** Tells the user about a failed start, only once. `late` is the strategy's name, if he has turned to something else. */
export function showStrategySaveError(error: unknown, fallback: string, late = ''): void {
  const text = untoldFailure(error, fallback)
  if (!text || !showConflict(error)) toast(text && late ? lateText(late, text) : text)
}

/** Its explanation takes a box. False if there is no conflict. */
export function showConflict(error: unknown): boolean {
  if (!isConflict(error)) return false
  const content = reasonOf(error, '')
  void confirm({ title: 'strategy_edit_save_conflict_title', content, showCancel: false })
  return true
}
