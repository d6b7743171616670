import { BusinessError, CallError } from '@/api/failure'
import { isPlainObject } from '@/api/reply'
import { $tr } from '@/locale'
import { confirm, toast, type ConfirmOptions } from '@/platform/dialogs'
import { listOfTexts } from '@/ui/format'
import { isRunning, reasonOf } from './saveFailure'

/** A running strategy can't change its leverage, pair or trade mode, so it is paused for the save. */
export interface PauseSaveRequest {
  isActive: () => boolean
  /** Whether the edit changes something that is fixed while a strategy runs. The service may refuse more. */
  touchesRestrictedConfig: () => boolean
  save: () => Promise<unknown>
  /** `pauseRun` of the strategy. */
  pause: () => Promise<unknown>
  onPaused?: () => void
}

export type PauseSaveResult = { kind: 'saved'; pausedByFlow: boolean } | { kind: 'cancelled' }

/** Saves. If that needs a pause, the user is asked first. Rejects if the save or the pause fails. */
export async function saveWithPauseFlow(request: PauseSaveRequest): Promise<PauseSaveResult> {
  if (!request.isActive() || !request.touchesRestrictedConfig()) {
    try {
      await request.save()
      return { kind: 'saved', pausedByFlow: false }
    } catch (error) {
      if (!isRunning(error)) throw error
    }
  }
  const agreed = await confirm({
    title: 'strategy_edit_pause_required_title',
    content: 'strategy_edit_pause_required_content',
    confirmText: 'strategy_edit_pause_required_confirm',
    cancelText: 'strategy_edit_pause_required_cancel',
  })
  if (!agreed) return { kind: 'cancelled' }

  await pauseForEdit(request)
  try {
    await request.save()
  } catch (error) {
    await tellThatItStaysPaused(error)
    throw error
  }
  return { kind: 'saved', pausedByFlow: true }
}

async function pauseForEdit({ pause, onPaused }: PauseSaveRequest): Promise<void> {
  if (statusOf(await pause()) !== 'paused') {
    const data = { code: 10001, msg: 'strategy_edit_pause_failed_status' }
    throw new BusinessError({ statusCode: 200, data })
  }
  onPaused?.()
}

/** Nothing trades any more and nothing was saved: the user must not miss that. */
async function tellThatItStaysPaused(error: unknown): Promise<void> {
  const msg = reasonOf(error, 'strategy_index_pages_text88')
  if (error instanceof CallError) error.isTold = true
  await confirm({
    title: 'legacy_phrases_locale_text13',
    content: $tr('strategy_edit_failed_while_paused', { msg }),
    showCancel: false,
  })
}

interface Resumption {
  /** Names the settings that were changed elsewhere since the user saw them. Rejects if nobody knows. */
  findNews: () => Promise<string[]>
  /** `resumeRun` of the strategy. */
  resume: () => Promise<unknown>
}

const RESUME: ConfirmOptions = {
  title: 'strategy_edit_resume_ask_title',
  content: 'strategy_edit_resume_ask_content',
  confirmText: 'strategy_edit_resume_ask_confirm',
  cancelText: 'strategy_edit_resume_ask_cancel',
  starts: true,
}
export const agreesToResume = () => confirm(RESUME)

/** For after a save that has paused the strategy. Returns whether it runs again, with nothing that the user hasn't seen. */
export async function offerResumeAfterSave({ findNews, resume }: Resumption): Promise<boolean> {
  const resumeAsSeen = async () => ((await findNews()).length ? null : resume())
  let question = RESUME
  for (;;) {
    const news = await findNews().catch(() => [])
    if (news.length) {
      await tellThatItChanged(news)
      return false
    }
    if (!(await confirm(question))) break
    const msg = await resumeFailure(resumeAsSeen)
    if (!msg) {
      toast('strategy_edit_resumed_toast', { icon: 'success' })
      return true
    }
    question = {
      title: 'strategy_edit_resume_failed_title',
      content: $tr('strategy_edit_resume_failed_content', { msg }),
      confirmText: 'strategy_edit_resume_failed_retry',
      cancelText: 'strategy_edit_resume_failed_cancel',
      starts: true,
    }
  }
  toast('strategy_edit_stay_paused_toast')
  return false
}

const tellThatItChanged = (labels: readonly string[]) =>
  confirm({
    title: 'strategy_edit_resume_ask_title',
    content: $tr('strategy_edit_changed_while_paused', { what: listOfTexts(labels) }),
    showCancel: false,
  })

async function resumeFailure(resume: () => Promise<unknown>): Promise<string> {
  const fallback = 'strategy_edit_resume_failed_default'
  try {
    return statusOf(await resume()) === 'active' ? '' : $tr(fallback)
  } catch (error) {
    return reasonOf(error, fallback)
  }
}

/** The status in the reply to a pause or a resume, at its top or in its data. */
function statusOf(reply: unknown): unknown {
  if (!isPlainObject(reply)) return undefined
  return reply.status || (isPlainObject(reply.data) ? reply.data.status : undefined)
}
