/*
 * Joins the loaded record, the user's edited form and the two ways of finishing, saving or
 * starting, behind one `submit`. The mode picks the deed, and each deed looks for news first: if
 * there is any, its text goes into `problem` and the try ends with false before anything is sent.
 * A deed that succeeds marks the form as saved. Data that is loaded again reaches the form through
 * a synchronous watcher.
 */
import { computed, watch } from 'vue'
import { goBackOrHome } from '@/platform/pages'
import { useEditedForm } from '@/session/useEditedForm'
import { newsText, startNewsText } from '@/strategy/editing/newsText'
import { isPauseNoted } from '@/strategy/editing/pausedForEdit'
import { sendEdit } from '@/strategy/editing/sendEdit'
import { useEditorDeed } from '@/strategy/editing/useEditorDeed'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { libraryStart } from '@/strategy/start/libraryStart'
import { useStartPopups } from '@/strategy/start/startPopups'
import { startFromPage } from '@/strategy/start/startStrategy'
import { useLeaveLater } from '@/ui/useLeaveLater'
import type { Loaded } from '@/ui/useLoaded'
import {
  buildMartingaleChanges,
  FIELD_LABELS,
  readMartingaleForm,
  type MartingaleForm,
} from './martingaleForm'
import type { EditMode, MartingaleToEdit } from './martingaleToEdit'

const labelsOf = (names: readonly (keyof MartingaleForm)[]) => names.map((name) => FIELD_LABELS[name])

/** Setting up a martingale: keeps the user's changes, and saves or starts it. */
export function useMartingaleEditor(mode: EditMode, id: string, loaded: Loaded<MartingaleToEdit>) {
  const strategy = computed(() => loaded.data!)
  const edited = useEditedForm<MartingaleForm>('/pages/strategy/martingale-edit', id, () =>
    readMartingaleForm(null),
  )
  const { form, changes, undo, show, takeNews, findNews, markSaved } = edited
  // The synchronous flush brings a replaced record into the form at once, so the lines after an
  // await in a deed already see changes measured against it. A later flush could let them send
  // changes measured against the old record.
  watch(strategy, () => show(strategy.value.form, strategy.value.known), { immediate: true, flush: 'sync' })

  const notices = computed(() => ({
    isResumed: edited.isResumed.value,
    overtaken: labelsOf(edited.overtaken.value),
  }))

  const popups = useStartPopups()
  const leaveLater = useLeaveLater()
  const { busy, problem, run } = useEditorDeed()
  const submit = () => run(deeds[mode], 'strategy_martingale_edit_save_failed')

  const deeds: Record<EditMode, () => Promise<boolean>> = {
    async edit() {
      // Read before the search for news: if an earlier save went through without its answer,
      // `changes` may be empty afterwards, and the user's edit would no longer count as one.
      const isChanged = Object.keys(changes.value).length > 0
      // A cycle is saved as a whole, with what was changed elsewhere.
      problem.value = newsText(labelsOf(await findNews(loaded)))
      if (problem.value) return false
      const { row } = strategy.value.settings
      // Empty if an earlier try has saved it, although its answer was lost.
      const body = buildMartingaleChanges(form, changes.value, row)
      // A noted pause counts as an edit even with no field changed, so `sendEdit` still runs. With
      // neither, nothing is sent and the page is left with a delay of 0 instead of 600.
      const isEdit = isChanged || isPauseNoted(id)
      const isSaved =
        !isEdit ||
        (await sendEdit({
          id,
          title: form.name,
          seen: row,
          body,
          needsPause: strategy.value.isActive && 'leverage' in body,
          // If the save fails after the pause, the next try finds `isActive` false and doesn't ask
          // for a pause again.
          onPaused: () => (loaded.data = { ...strategy.value, isActive: false }),
        }))
      if (!isSaved) return false
      markSaved()
      await leaveLater(() => goBackOrHome('/pages/strategy/personal-strategy'), isEdit ? 600 : 0)
      return true
    },
    async start() {
      problem.value = startNewsText(labelsOf(takeNews()))
      if (problem.value) return false
      const { settings } = strategy.value
      const strategyName = form.name.trim() || settings.strategyName
      // Only the name and the leverage are laid over the loaded settings; the form's edits travel
      // separately, in the changes passed last.
      const ready = libraryStart(
        id,
        { ...settings, strategyName, form: { ...settings.form, leverage: form.leverage } },
        showChanged,
        buildMartingaleChanges(form, changes.value, settings.row, true),
      )
      const started = await startFromPage(popups, normalizeStrategyCard(settings.row), ready)
      if (started) markSaved()
      return started
    },
  }

  // Joins the labels it is given with those of a fresh search, each shown once: A, B and B, C
  // become A, B, C.
  async function showChanged(labels: string[]) {
    const names = labelsOf(await findNews(loaded))
    problem.value = startNewsText([...new Set([...labels, ...names])])
    return {}
  }

  return { strategy, form, changes, notices, undo, busy, problem, submit }
}
