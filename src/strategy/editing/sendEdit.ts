import { trackCustom } from '@/api/analytics'
import { wasRefused } from '@/api/lostAnswer'
import { sendForSure } from '@/api/sendForSure'
import { strategyApi } from '@/api/strategy'
import { toast, withLoading } from '@/platform/dialogs'
import { keepMissedDeed } from '@/strategy/own/missedDeeds'
import { mayChangeCoin, tellWhatIsLeft } from '@/strategy/own/ownStrategy'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { strategyRowOf } from '@/strategy/settings/form'
import { hasDescription, hasSettings } from './hasSettings'
import { forgetPause, isPausedForEdit, isPauseNoted, notePause } from './pausedForEdit'
import { pauseRun, resumeRun } from './runCalls'
import {
  offerResumeAfterFailure,
  offerResumeAfterSave,
  saveWithPause,
  type Outcome,
  type PauseSaveRequest,
} from './savePaused'
import { findStrategyNews, noteAgreed } from './strategyNews'

interface StrategyEdit extends Pick<PauseSaveRequest, 'isActive' | 'touchesRestrictedConfig'> {
  id: string
  title: string
  /** The new pair, if that was edited. */
  pair?: string
  /** The record that the user has edited, if he has seen its settings. */
  seen?: object
  /** Only what was edited. Empty if an earlier try has saved it, although its answer was lost. */
  body: object
  onPaused?: () => void
}

/**
 * Saves an edit, with a pause if it needs one, and reports it. False if the user has cancelled. Whatever happens after a
 * pause, the user is told that the strategy is paused, and can resume it.
 */
export async function sendEdit({
  id,
  title,
  pair = '',
  seen,
  body,
  onPaused,
  ...flow
}: StrategyEdit): Promise<boolean> {
  if (!(await mayChangeCoin({ id, title }, pair))) return false
  let isPaused = await isPausedForEdit(id)
  let isSaved = false

  function noteSaved() {
    isSaved = true
    if (seen) noteAgreed(id, seen)
    tellStrategyChange({ id, saved: body })
  }
  // If the answer is lost, the strategy itself shows whether it was saved.
  const find = async () => hasEdit(strategyRowOf(await fetchStrategy(id)), body) || null

  async function save() {
    if (Object.keys(body).length)
      await sendForSure<unknown>({ what: 'common.save' }, () => strategyApi.update(id, body), find)
    noteSaved()
  }

  async function pause() {
    notePause(id)
    try {
      await pauseRun(id)
    } catch (error) {
      if (wasRefused(error)) forgetPause(id)
      throw error
    }
    isPaused = true
    onPaused?.()
  }

  const resumption = {
    async findNews() {
      const record = await fetchStrategy(id)
      // The user's own edit is no news, even if nobody knew that it was saved.
      if (!isSaved && hasEdit(record, body)) noteSaved()
      return findStrategyNews(id, strategyRowOf(record))
    },
    resume: () => whileSaving(() => resumeRun(id)),
    isSaved: () => isSaved,
  }

  /** If his login has ended, he is told once he is back. */
  const keepPause = () => keepMissedDeed({ venue: 'weex', deed: 'edit', id, title })

  /** Unless the strategy runs, or the user has left it paused with his edit, the next save offers to resume it. */
  function endPause(outcome: Outcome, isDone = false) {
    if (outcome === 'active' || (outcome && isDone)) forgetPause(id)
    if (outcome === 'paused') void tellWhatIsLeft({ id, title })
    if (!outcome) keepPause()
  }

  try {
    const isDone = await saveWithPause({
      isActive: () => !isPaused && flow.isActive(),
      touchesRestrictedConfig: flow.touchesRestrictedConfig,
      save: () => whileSaving(save),
      pause: () => whileSaving(pause),
    })
    if (!isDone) return false
  } catch (error) {
    if (isPaused) endPause(await offerResumeAfterFailure(resumption, error), isSaved)
    else if (isPauseNoted(id)) keepPause()
    // It may have arrived after all.
    if (isSaved) return true
    throw error
  }
  trackCustom('strategy_updated', { id })
  if (isPaused) endPause(await offerResumeAfterSave(resumption), true)
  else toast('strategy_strategywizard_components_text4', { icon: 'success' })
  return true
}

const hasEdit = (record: unknown, body: object) => hasSettings(record, body) && hasDescription(record, body)

const whileSaving = <Result>(call: () => Promise<Result>) => withLoading('mine_index_pages_text43', call)
