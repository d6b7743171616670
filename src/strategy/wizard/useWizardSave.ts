/*
 * Saves the wizard's form as an edit or as a new strategy, and then leaves the page. Both ways go
 * through `run` of `useEditorDeed`, with `renew` to read the strategy again after certain
 * failures. An edit first looks for news and stops if there is any, so that the user sees it
 * before anything is sent. Both ways call `markSaved` before they leave.
 */
import { trackCustom } from '@/api/analytics'
import { BusinessError } from '@/api/failure'
import { toast, withLoading } from '@/platform/dialogs'
import { goBackOrHome } from '@/platform/pages'
import { forgetBegun } from '@/strategy/create/begun'
import { createOnce } from '@/strategy/editing/createOnce'
import { newsText } from '@/strategy/editing/newsText'
import { isPauseNoted } from '@/strategy/editing/pausedForEdit'
import { sendEdit } from '@/strategy/editing/sendEdit'
import { useEditorDeed } from '@/strategy/editing/useEditorDeed'
import { noteMade } from '@/strategy/record/madeStrategies'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { settingLabels } from '@/strategy/settings/differingSettings'
import { buildStrategyPayload, buildStrategyUpdate } from '@/strategy/settings/payload'
import type { SettingsNews } from '@/strategy/settings/useSettingsDraft'
import { goToNewStrategy } from '@/strategy/tabRequests'
import { useLeaveLater } from '@/ui/useLeaveLater'
import { editedSettings, type WizardForm } from './wizardForm'
import type { WizardSource } from './wizardSource'

/** These can't change while a strategy runs. */
const RESTRICTED = ['symbol', 'leverage', 'tradeMode', 'exitExecutionMode']

interface WizardState {
  form: WizardForm
  subject: string
  source: () => WizardSource
  /** What the user has changed. */
  changes: () => Partial<WizardForm>
  markSaved: () => void
  /** The strategy has been paused for the edit. */
  onPaused: () => void
  /** Reads the strategy again: see `useSettingsDraft`. */
  findNews: () => Promise<SettingsNews>
  reload: () => Promise<void>
}

/**
 * The step is only the user's place in the wizard, so moving between steps alone doesn't count as
 * a change.
 */
const settingsOf = ({ step: _step, ...settings }: Partial<WizardForm>): Partial<WizardForm> => settings

/** Saves and closes the wizard. */
export function useWizardSave({
  form,
  subject,
  source,
  changes,
  markSaved,
  onPaused,
  findNews,
  reload,
}: WizardState) {
  const { busy, problem, run } = useEditorDeed()
  const leaveLater = useLeaveLater()

  /** The service may have locked some of the user's changes since. */
  const renew = (error: unknown) => error instanceof BusinessError && !error.leadsToLogin && reload()

  const update = (id: string) => run(() => saveEdit(id), 'strategy_index_pages_text88', renew)
  const create = () => run(createNew, 'strategy_strategywizard_components_text6', renew)

  async function saveEdit(id: string): Promise<boolean> {
    // Counted before `findNews`, since the changes are read again after it and may be gone by
    // then. The edit still goes through `sendEdit` in that case.
    const isChanged = Object.keys(settingsOf(changes())).length > 0
    const { news, hasLost } = await findNews()
    problem.value = newsText(settingLabels(news))
    // With `hasLost` alone, the save stops here without a text in `problem`.
    if (problem.value || hasLost) return false
    // None are left if an earlier try has saved them, although its answer was lost.
    const edited = settingsOf(changes())
    // A strategy that was paused for the edit goes through `sendEdit` even if nothing was changed.
    const isEdit = isChanged || isPauseNoted(id)
    // Without an edit, this is true at once and no request is made. For an active strategy, a new
    // leverage asks for a pause, but a new name alone doesn't.
    const isSaved = await (!isEdit ||
      sendEdit({
        id,
        title: form.name,
        pair: edited.symbol,
        seen: source().row,
        needsPause: source().isActive && RESTRICTED.some((name) => name in edited),
        body: buildStrategyUpdate(editedSettings(form, edited)),
        onPaused,
      }))
    // The wizard stays open, and its changes still count as unsaved.
    if (!isSaved) return false
    markSaved()
    await leaveLater(() => goBackOrHome('/pages/strategy/personal-strategy'), isEdit ? 500 : 0)
    return true
  }

  async function createNew(): Promise<boolean> {
    const { rest, draft } = source()
    const isFromAi = draft?.source === 'ai_generated' || Boolean(draft?.aiCacheKey)
    // The form comes after `rest`, so its values win where both have a field, and the trimmed
    // texts replace the form's own.
    const body = buildStrategyPayload({
      ...rest,
      ...form,
      name: form.name.trim(),
      description: form.description.trim(),
      source: isFromAi ? 'ai_generated' : 'user',
    })
    const id = await withLoading('strategy_strategywizard_components_text3', () => createOnce(body))
    // Noted only if the draft has a key and the service has given an id.
    if (draft?.aiCacheKey && id) noteMade(draft.aiCacheKey, { id, status: 'draft' })
    // The event says "manual" where the payload says "user".
    trackCustom('strategy_created', { id, source: isFromAi ? 'ai_generated' : 'manual' })
    toast('strategy_strategywizard_components_text5', { icon: 'success' })
    markSaved()
    // Comes after the creation, so a failed try keeps what was begun.
    forgetBegun(subject)
    tellStrategyChange({ id, status: 'draft' })
    await leaveLater(goToNewStrategy, 500)
    return true
  }

  return { busy, problem, update, create }
}
