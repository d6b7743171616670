import { trackCustom } from '@/api/analytics'
import { CallError, showFailure } from '@/api/failure'
import { wasRefused } from '@/api/lostAnswer'
import { sendForSure, UnansweredError } from '@/api/sendForSure'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { confirm, toast, withLoading, type ConfirmOptions } from '@/platform/dialogs'
import { isAbsent } from '@/session/userInfo'
import { keepMissedDeed } from '@/strategy/own/missedDeeds'
import { mayChangeCoin, tellWhatIsLeft } from '@/strategy/own/ownStrategy'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { strategyRowOf } from '@/strategy/settings/form'
import { listOfTexts } from '@/ui/format'
import { RESUME_QUESTION } from './resumeQuestion'
import { hasDescription, hasSettings } from './hasSettings'
import { forgetPause, isPausedForEdit, isPauseNoted, notePause } from './pausedForEdit'
import { pauseRun, resumeRun } from './runCalls'
import { isRefusedWith, reasonOf } from './saveFailure'
import { findStrategyNews, noteAgreed } from './strategyNews'

interface StrategyEdit {
  id: string
  title: string
  /** The new pair, if that was edited. */
  pair?: string
  /** The record that the user has edited, if he has seen its settings. */
  seen?: object
  /** Only what was edited. Empty if an earlier try has saved it, although its answer was lost. */
  body: object
  /** It runs, and the edit changes something that is fixed meanwhile. The service may refuse more. */
  needsPause?: boolean
  onPaused?: () => void
}

/** An edit on its way. */
interface SentEdit extends StrategyEdit {
  /** Whether the strategy is paused for it. */
  isPaused: boolean
  isSaved: boolean
}

/**
 * Saves an edit, with a pause if it needs one, and reports it. False if the user has cancelled. Whatever happens after a
 * pause, the user is told that the strategy is paused, and can resume it.
 */
export async function sendEdit(given: StrategyEdit): Promise<boolean> {
  const { id, pair = '' } = given
  if (!(await mayChangeCoin(given, pair))) return false
  const edit = { ...given, isPaused: await isPausedForEdit(id), isSaved: false }
  try {
    if (!(await saveWithPause(edit))) return false
  } catch (error) {
    if (edit.isPaused) await endPause(edit, error)
    else if (isPauseNoted(id)) tellOnceBack(edit)
    // It may have arrived after all.
    if (edit.isSaved) return true
    throw error
  }
  trackCustom('strategy_updated', { id })
  if (edit.isPaused) await endPause(edit)
  else toast('strategy_strategywizard_components_text4', { icon: 'success' })
  return true
}

const RUNNING = /策略运行中不允许修改/

/** If the save needs a pause, the user is asked first: false if he has cancelled. Rejects if either fails. */
async function saveWithPause(edit: SentEdit): Promise<boolean> {
  if (edit.isPaused || !edit.needsPause) {
    try {
      await save(edit)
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
  await pause(edit)
  await save(edit)
  return true
}

async function save(edit: SentEdit): Promise<void> {
  const { id, body } = edit
  const send = () => strategyApi.update(id, body)
  // If the answer is lost, the strategy itself shows whether it was saved.
  const find = async () => hasEdit(strategyRowOf(await fetchStrategy(id)), body) || null
  if (Object.keys(body).length)
    await whileSaving(() => sendForSure<unknown>({ what: 'common.save' }, send, find))
  noteSaved(edit)
}

function noteSaved(edit: SentEdit): void {
  const { id, seen, body } = edit
  edit.isSaved = true
  if (seen) noteAgreed(id, seen)
  tellStrategyChange({ id, saved: body })
}

async function pause(edit: SentEdit): Promise<void> {
  const { id, onPaused } = edit
  notePause(id)
  try {
    await whileSaving(() => pauseRun(id))
  } catch (error) {
    if (wasRefused(error)) forgetPause(id)
    throw error
  }
  edit.isPaused = true
  onPaused?.()
}

/** Unless the strategy runs, or the user has left it paused with his edit, the next save offers to resume it. */
async function endPause(edit: SentEdit, failure?: unknown): Promise<void> {
  const { id, title } = edit
  const outcome = await offerResume(edit, failure)
  if (outcome === 'active' || (outcome && edit.isSaved)) forgetPause(id)
  if (outcome === 'paused') void tellWhatIsLeft({ id, title })
  if (!outcome) tellOnceBack(edit)
}

/** If his login has ended, the user hears of the pause once he is back. */
const tellOnceBack = ({ id, title }: StrategyEdit) =>
  keepMissedDeed({ venue: 'weex', deed: 'edit', id, title })

/**
 * Nothing trades any more, which the user must not miss: he is asked until the strategy runs, or he leaves it paused. It
 * resumes with nothing that he hasn't seen. With `failure`, the save has failed, or nobody knows. Null if nobody knows
 * what has come of the strategy, or if nobody is there to ask.
 */
async function offerResume(edit: SentEdit, failure?: unknown): Promise<'active' | 'paused' | null> {
  if (isTold(failure)) return null
  // The box says it, in place of the editor.
  if (failure instanceof CallError) failure.isTold = true
  /** What the user knows of his edit; null if he knows that nobody can say. */
  let isSaved = failure ? (failure instanceof UnansweredError ? null : false) : true
  let question: ConfirmOptions = failure ? failureQuestion(failure) : RESUME_QUESTION
  let news = failure ? [] : await findNews(edit).catch(() => [])
  while (!news.length) {
    if (!(await confirm(question))) {
      // The end of his login says no, too.
      if (isAbsent()) return null
      if (isSaved) toast('strategy_edit_stay_paused_toast')
      return 'paused'
    }
    try {
      news = await findNews(edit)
      if (isSaved === false && edit.isSaved) {
        // It has arrived after all. He has agreed to the old settings, not to these.
        isSaved = true
        question = RESUME_QUESTION
      } else if (!news.length) {
        await whileSaving(() => resumeRun(edit.id))
        toast('strategy_edit_resumed_toast', { icon: 'success' })
        return 'active'
      }
    } catch (error) {
      if (error instanceof UnansweredError || isTold(error)) {
        showFailure(error)
        return null
      }
      const msg = reasonOf(error, 'strategy_edit_resume_failed_default')
      question = {
        title: 'strategy_edit_resume_failed_title',
        content: $tr(isSaved ? 'strategy_edit_resume_failed_content' : 'strategy_edit_still_paused', { msg }),
        confirmText: 'strategy_edit_resume_failed_retry',
        cancelText: 'strategy_edit_resume_failed_cancel',
        steady: true,
      }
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

/** His login has ended, and with it all questions. The next save finds the strategy paused. */
const isTold = (error: unknown) => error instanceof CallError && error.isTold

function failureQuestion(failure: unknown): ConfirmOptions {
  const msg = reasonOf(failure, 'strategy_index_pages_text88')
  const isUnknown = failure instanceof UnansweredError
  return {
    ...RESUME_QUESTION,
    title: isUnknown ? 'strategy_index_pages_text58' : 'legacy_phrases_locale_text13',
    content: $tr(isUnknown ? 'strategy_edit_unknown_while_paused' : 'strategy_edit_failed_while_paused', {
      msg,
    }),
  }
}

/** Names what was changed elsewhere since the user saw it. Rejects if nobody knows. */
async function findNews(edit: SentEdit): Promise<string[]> {
  const record = await fetchStrategy(edit.id)
  // The user's own edit is no news, even if nobody knew that it was saved.
  if (!edit.isSaved && hasEdit(record, edit.body)) noteSaved(edit)
  return findStrategyNews(edit.id, strategyRowOf(record))
}

const hasEdit = (record: unknown, body: object) => hasSettings(record, body) && hasDescription(record, body)

const whileSaving = <Result>(call: () => Promise<Result>) => withLoading('mine_index_pages_text43', call)
