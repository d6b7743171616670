import { computed, watch } from 'vue'
import { wasRefused } from '@/api/lostAnswer'
import { sendForSure } from '@/api/sendForSure'
import { toast } from '@/platform/dialogs'
import { redirect } from '@/platform/pages'
import { holds } from '@/session/holds'
import { useEditedForm } from '@/session/useEditedForm'
import { newsText, startNewsText } from '@/strategy/editing/newsText'
import { useEditorDeed } from '@/strategy/editing/useEditorDeed'
import { rangeGridText } from '@/strategy/rangeGrid/fieldTexts'
import { fromEditor, isBlank, toEditor, withSymbol, type GridForm } from '@/strategy/rangeGrid/gridForm'
import { createRangeGrid, fetchRangeGrid, saveRangeGrid } from '@/strategy/rangeGrid/gridService'
import type { RangeGridProfile } from '@/strategy/rangeGrid/layout'
import { rangeGridStart } from '@/strategy/rangeGrid/rangeGridStart'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { rangeGridConfig } from '@/strategy/record/rangeGrid'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { useStartPopups } from '@/strategy/start/startPopups'
import { startFromPage } from '@/strategy/start/startStrategy'
import { useIsLeft } from '@/ui/useLatest'
import type { Loaded } from '@/ui/useLoaded'
import { formOf, type GridMode, type GridToEdit } from './gridToEdit'

const PAGE = '/pages/strategy/range-grid-edit'
const FAILURES = {
  create: 'strategy_range_grid_save_failed',
  edit: 'strategy_range_grid_save_failed',
  start: 'strategy_range_grid_start_failed',
}

/** The fields in which the service has something else than was sent. It may fill in what was left blank. */
function differing(stored: RangeGridProfile, sent: RangeGridProfile): string[] {
  const [now, before] = [toEditor(stored), toEditor(sent)]
  return Object.keys(before).filter((key) => !isBlank(before[key]) && !holds(now[key], before[key]))
}

const labelsOf = (keys: readonly (keyof GridForm)[]) =>
  keys.map((key) => rangeGridText('field', String(key).split('.').at(-1)!))

/** Setting up a range grid: keeps the user's changes, and saves or starts it. */
export function useGridEditor(mode: GridMode, id: string, loaded: Loaded<GridToEdit>) {
  const grid = computed(() => loaded.data!)
  const edited = useEditedForm<GridForm>(PAGE, id || mode, () => ({}))
  const { form, changes, isChanged, show, takeNews, markSaved } = edited
  // Right away, so that after a reload only the remaining changes count.
  watch(grid, ({ known }) => show(formOf(grid.value), known && formOf({ ...grid.value, profile: known })), {
    immediate: true,
    flush: 'sync',
  })

  const notices = computed(() => ({
    isResumed: edited.isResumed.value,
    overtaken: labelsOf(edited.overtaken.value),
  }))

  const popups = useStartPopups()
  const isLeft = useIsLeft()
  const { busy, problem, run } = useEditorDeed()
  const submit = () => run(deeds[mode], FAILURES[mode])

  const deeds: Record<GridMode, () => Promise<boolean>> = {
    async create() {
      const profile = withSymbol(fromEditor(grid.value.profile, form), String(form.symbol))
      const created = await createRangeGrid(String(form.name).trim(), profile)
      markSaved()
      toast(created.isNew ? 'strategy_range_grid_created' : 'strategy_range_grid_created_before')
      tellStrategyChange(created.isNew ? { id: created.id, status: 'draft' } : { id: created.id })
      // Users who have left in the meantime stay where they are.
      return isLeft() || redirect(PAGE, { strategyId: created.id })
    },
    async edit() {
      if (!tellNews() && (await save())) {
        toast('strategy_range_grid_saved')
        tellStrategyChange({ id, saved: { martingale_config: rangeGridConfig(grid.value.profile) } })
      }
      return false
    },
    async start() {
      if (tellNews()) return false
      const settings = grid.value.start!
      const [symbol = ''] = Object.keys(grid.value.profile.symbols)
      const leverage = String(form[`symbols.${symbol}.leverage`] ?? '')
      const ready = rangeGridStart({ strategyId: id, settings, symbol, leverage, save })
      return startFromPage(popups, normalizeStrategyCard(settings.row), ready)
    },
  }

  /** Whether there is something that the user has to see first, because it was changed elsewhere. */
  function tellNews(): boolean {
    const text = mode === 'start' ? startNewsText : newsText
    problem.value = text(labelsOf(takeNews()))
    return problem.value !== ''
  }

  /** The last one may arrive after it was told as failed. */
  let sent: RangeGridProfile | undefined

  /**
   * False if the profile was changed elsewhere, or if another one than the user's would start: he sees the new one below
   * his own changes, and is told.
   */
  async function save(): Promise<boolean> {
    const { hash } = grid.value
    const profile = fromEditor(grid.value.profile, form)
    const earlier = sent
    sent = profile
    const send = async () => ({ ...(await saveRangeGrid(id, { profile, hash })), isOwn: true })
    /** How the grid is now; null if nothing has changed it. */
    async function find() {
      const now = await fetchRangeGrid(id)
      if (!now) throw new Error('no grid')
      const isOwn = holds(now.profile, profile)
      return isOwn || now.hash !== hash ? { ...now, isOwn } : null
    }
    const { isOwn, ...saved } = await sendForSure({ what: 'common.save' }, send, find).catch(
      async (error: unknown) => {
        // The service refuses what is based on another version, even if that is from an earlier tap.
        const now = wasRefused(error) ? await find().catch(() => null) : null
        if (!now || now.hash === hash) throw error
        return now
      },
    )
    if (isOwn) markSaved()
    loaded.data = { ...grid.value, ...saved }
    if (!isOwn) {
      if (tellNews()) return false
      if (earlier && holds(saved.profile, earlier)) return save()
      // He may have changed the same fields.
      problem.value = 'strategy_range_grid_stale'
      return false
    }
    // What the service has made of it isn't from elsewhere.
    takeNews()
    if (mode === 'start') problem.value = startNewsText(labelsOf(differing(saved.profile, profile)))
    return problem.value === ''
  }

  return { grid, form, changes, isChanged, notices, undo: edited.undo, busy, problem, submit }
}
