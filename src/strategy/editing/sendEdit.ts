import { trackCustom } from '@/api/analytics'
import { sendOrFind } from '@/api/lostAnswer'
import { strategyApi } from '@/api/strategy'
import { fetchStrategy } from '@/strategy/card/fetchStrategy'
import { toast, withLoading } from '@/platform/dialogs'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import { mayChangeCoin, tellWhatIsLeft } from '@/strategy/own/ownStrategy'
import { hasDescription, hasSettings } from './hasSettings'
import { findFilterNews } from '@/strategy/entryFilters/seenFilters'
import { strategyRowOf } from '@/strategy/settings/form'
import { differingLabels } from '@/strategy/start/differingFigures'
import { pauseRun, resumeRun } from './runCalls'
import { offerResumeAfterSave, saveWithPauseFlow, type PauseSaveRequest } from './savePaused'
import { keepUnseen, unseenChanges } from './unseenChanges'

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
  seen = {},
  body,
  ...flow
}: StrategyEdit): Promise<boolean> {
  if (!(await mayChangeCoin({ id, title }, pair))) return false
  const withoutOwn = (labels: string[]) => {
    const own = differingLabels(seen, body)
    return labels.filter((label) => !own.includes(label))
  }
  // If the answer is lost, the strategy itself shows whether it was saved.
  const find = async () => {
    const record = await fetchStrategy(id)
    return (hasSettings(record, body) && hasDescription(record, body)) || null
  }
  const save = async () => {
    await sendOrFind<unknown>(() => strategyApi.update(id, body), find)
    tellStrategyChange({ id, saved: body })
    keepUnseen(id, withoutOwn(unseenChanges(id)))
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
        async findNews() {
          const now = strategyRowOf(await fetchStrategy(id))
          const news = [...withoutOwn(differingLabels(now, seen)), ...(await findFilterNews(id))]
          keepUnseen(id, news)
          return news
        },
        resume: () => whileSaving(() => resumeRun(id)),
      }))
    } else toast('strategy_strategywizard_components_text4', { icon: 'success' })
    return true
  } finally {
    if (staysPaused) void tellWhatIsLeft({ id, title })
  }
}

const whileSaving = <Result>(call: () => Promise<Result>) => withLoading('mine_index_pages_text43', call)
