import { trackCustom } from '@/api/analytics'
import { sendOrFind } from '@/api/lostAnswer'
import { strategyApi } from '@/api/strategy'
import { toast, withLoading } from '@/platform/dialogs'
import { mayChangeCoin, tellWhatIsLeft } from '@/strategy/own/ownStrategy'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { noteAgreed } from '@/strategy/record/seenSettings'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { strategyRowOf } from '@/strategy/settings/form'
import { hasDescription, hasSettings } from './hasSettings'
import { pauseRun, resumeRun } from './runCalls'
import { offerResumeAfterSave, saveWithPauseFlow, type PauseSaveRequest } from './savePaused'
import { findStrategyNews } from './strategyNews'

interface StrategyEdit extends Pick<PauseSaveRequest, 'isActive' | 'touchesRestrictedConfig' | 'onPaused'> {
  id: string
  title: string
  /** The new pair, if that was edited. */
  pair?: string
  /** The record that the user has edited, if he has seen its settings. */
  seen?: object
  /** Only what was edited. */
  body: object
}

/** Saves an edit, with a pause if it needs one, and reports it. False if the user has cancelled. */
export async function sendEdit({
  id,
  title,
  pair = '',
  seen,
  body,
  ...flow
}: StrategyEdit): Promise<boolean> {
  if (!(await mayChangeCoin({ id, title }, pair))) return false
  // If the answer is lost, the strategy itself shows whether it was saved.
  const find = async () => {
    const record = await fetchStrategy(id)
    return (hasSettings(record, body) && hasDescription(record, body)) || null
  }
  const save = async () => {
    await sendOrFind<unknown>(() => strategyApi.update(id, body), find)
    if (seen) noteAgreed(id, seen)
    tellStrategyChange({ id, saved: body })
  }
  let staysPaused = false
  try {
    const result = await saveWithPauseFlow({
      ...flow,
      save: () => whileSaving(save),
      pause: () => whileSaving(() => pauseRun(id)),
      onPaused() {
        staysPaused = true
        flow.onPaused?.()
      },
    })
    if (result.kind === 'cancelled') return false
    trackCustom('strategy_updated', { id })
    if (result.pausedByFlow) {
      staysPaused = !(await offerResumeAfterSave({
        findNews: async () => findStrategyNews(id, strategyRowOf(await fetchStrategy(id))),
        resume: () => whileSaving(() => resumeRun(id)),
      }))
    } else toast('strategy_strategywizard_components_text4', { icon: 'success' })
    return true
  } finally {
    if (staysPaused) void tellWhatIsLeft({ id, title })
  }
}

const whileSaving = <Result>(call: () => Promise<Result>) => withLoading('mine_index_pages_text43', call)
