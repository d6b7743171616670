import { CallError, showFailure } from '@/api/failure'
import { UnansweredError } from '@/api/sendForSure'
import { $tr } from '@/locale'
import { confirm, toast, type ConfirmOptions } from '@/platform/dialogs'
import { isAbsent } from '@/session/userInfo'
import { listOfTexts } from '@/ui/format'
import { isRefusedWith, reasonOf } from './saveFailure'

/** A running strategy can't change its leverage, pair or trade mode, so it is paused for the save. */
export interface PauseSaveRequest {
  isActive: () => boolean
  /** Whether the edit changes something that is fixed while a strategy runs. The service may refuse more. */
  touchesRestrictedConfig: () => boolean
  save: () => Promise<unknown>
  /** Resolves only once the strategy is paused. */
  pause: () => Promise<unknown>
}

/** The edit changes something that is fixed while a strategy runs. */
const RUNNING = /策略运行中不允许修改/

/** Saves. If that needs a pause, the user is asked first: false if he has cancelled. Rejects if either fails. */
export async function saveWithPause(request: PauseSaveRequest): Promise<boolean> {
  if (!request.isActive() || !request.touchesRestrictedConfig()) {
    try {
      await request.save()
      return true
    } catch (error) {
      if (!isRefusedWith(error, RUNNING)) throw error
    }
  }
  const agreed = await confirm({
    title: 'strategy_edit_pause_required_title',
    content: 'strategy_edit_pause_required_content',
    confirmText: 'strategy_edit_pause_required_confirm',
    cancelText: 'strategy_edit_pause_required_cancel',
  })
  if (!agreed) return false
  await request.pause()
  await request.save()
  return true
}

interface Resumption {
  /** Names the settings that were changed elsewhere since the user saw them. Rejects if nobody knows. */
  findNews: () => Promise<string[]>
  /** Resolves only once the strategy runs. */
  resume: () => Promise<unknown>
  /** Whether `findNews` has found that a save which was told as failed has arrived after all. */
  isSaved?: () => boolean
}

/** What has come of a strategy that an edit has paused; null if nobody knows. */
export type Outcome = 'active' | 'paused' | null

const ANSWERS = {
  confirmText: 'strategy_edit_resume_ask_confirm',
  cancelText: 'strategy_edit_resume_ask_cancel',
  steady: true,
} satisfies ConfirmOptions
const RESUME: ConfirmOptions = {
  title: 'strategy_edit_resume_ask_title',
  content: 'strategy_edit_resume_ask_content',
  ...ANSWERS,
}
export const agreesToResume = () => confirm(RESUME)

/** For after a save of a strategy that was paused for it. It resumes with nothing that the user hasn't seen. */
export async function offerResumeAfterSave(resumption: Resumption): Promise<Outcome> {
  const news = await resumption.findNews().catch(() => [])
  const outcome = await offerResume(resumption, RESUME, true, news)
  if (outcome === 'paused' && !news.length) toast('strategy_edit_stay_paused_toast')
  return outcome
}

/** His login has ended, and with it all questions. The next save finds the strategy paused. */
const isTold = (error: unknown) => error instanceof CallError && error.isTold

/** For after a save that has failed, or of which nobody knows. Nothing trades any more: the user must not miss that. */
export async function offerResumeAfterFailure(resumption: Resumption, error: unknown): Promise<Outcome> {
  if (isTold(error)) return null
  if (error instanceof CallError) error.isTold = true
  const msg = reasonOf(error, 'strategy_index_pages_text88')
  const isUnknown = error instanceof UnansweredError
  const question = {
    title: isUnknown ? 'strategy_index_pages_text58' : 'legacy_phrases_locale_text13',
    content: $tr(isUnknown ? 'strategy_edit_unknown_while_paused' : 'strategy_edit_failed_while_paused', {
      msg,
    }),
    ...ANSWERS,
  }
  return offerResume(resumption, question, isUnknown ? null : false)
}

/** `isSaved` is what the user knows of his edit; null if he knows that nobody can say. */
async function offerResume(
  resumption: Resumption,
  question: ConfirmOptions,
  isSaved: boolean | null,
  news: string[] = [],
): Promise<Outcome> {
  if (!news.length) {
    // The end of his login says no, too.
    if (!(await confirm(question))) return isAbsent() ? null : 'paused'
    try {
      news = await resumption.findNews()
      // He has agreed to the old settings, not to these.
      if (isSaved === false && resumption.isSaved?.()) return offerResumeAfterSave(resumption)
      if (!news.length) {
        await resumption.resume()
        toast('strategy_edit_resumed_toast', { icon: 'success' })
        return 'active'
      }
    } catch (error) {
      if (error instanceof UnansweredError || isTold(error)) {
        showFailure(error)
        return null
      }
      const msg = reasonOf(error, 'strategy_edit_resume_failed_default')
      const again = {
        title: 'strategy_edit_resume_failed_title',
        content: $tr(isSaved ? 'strategy_edit_resume_failed_content' : 'strategy_edit_still_paused', { msg }),
        confirmText: 'strategy_edit_resume_failed_retry',
        cancelText: 'strategy_edit_resume_failed_cancel',
        steady: true,
      }
      return offerResume(resumption, again, isSaved)
    }
  }
  await confirm({
    title: isSaved ? 'strategy_edit_resume_ask_title' : 'strategy_index_pages_text58',
    content: $tr(isSaved ? 'strategy_edit_changed_while_paused' : 'strategy_edit_paused_news', {
      what: listOfTexts(news),
    }),
    showCancel: false,
  })
  return 'paused'
}
