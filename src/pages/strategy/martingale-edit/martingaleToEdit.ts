/*
 * Gathers what the page needs to edit or start a martingale: the record with its start settings,
 * the form read from it, and flags derived from it. One call loads the settings and everything
 * else is computed from their `row`, so form, kind, lock and activity all describe the same
 * moment.
 */
import { fieldsOf } from '@/api/fields'
import { pageUrl } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'
import { EDITORS } from '@/strategy/editing/openEditor'
import { recordAsKnown } from '@/strategy/editing/strategyNews'
import { normalizeRunStatus } from '@/strategy/record/runStatus'
import { readStrategyKind, type StrategyKind } from '@/strategy/record/strategyKind'
import { fieldLocks } from '@/strategy/settings/fields/fieldLocks'
import { normalizeStrategyForm } from '@/strategy/settings/form'
import { loadStartSettings, type StartSettings } from '@/strategy/start/loadStartSettings'
import { readMartingaleForm, type MartingaleForm } from './martingaleForm'

export type EditMode = 'edit' | 'start'

export interface MartingaleToEdit {
  settings: StartSettings
  form: MartingaleForm
  /** As the user knows it, if it has changed elsewhere since: see `useEditedForm`. */
  known?: MartingaleForm
  kind: StrategyKind
  /** The editor for a range grid. For the service, that is a martingale too. */
  elsewhere?: PageUrl
  isLeverageLocked: boolean
  /** The owner's run is active. */
  isActive: boolean
}

export async function loadMartingale(mode: EditMode, id: string, name: string): Promise<MartingaleToEdit> {
  const settings = await loadStartSettings(id, name)
  const { row } = settings
  const kind = readStrategyKind(row)
  const known = recordAsKnown(id, row)
  // In start mode the loaded settings already name the editor; in edit mode its address is built
  // from the kind. It is passed on as `elsewhere` only for a range grid, so another kind gets
  // undefined there even though it has an editor too.
  const editor = mode === 'start' ? settings.editor : pageUrl(EDITORS[kind], { id, name })
  return {
    settings,
    form: readMartingaleForm(row),
    known: known && readMartingaleForm(known),
    kind,
    elsewhere: (kind === 'range-grid' && editor) || undefined,
    isLeverageLocked: fieldLocks(normalizeStrategyForm(row).lockedFields).leverage,
    isActive: normalizeRunStatus(fieldsOf(row).value('status')) === 'active',
  }
}
