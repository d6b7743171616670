import { getUserId } from '@/session/userInfo'
import { fieldsOf } from '@/api/fields'
import { pageUrl } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'
import { normalizeRunStatus, readOwnRunStatus } from '@/strategy/card/runStatus'
import { readStrategyKind, type StrategyKind } from '@/strategy/card/strategyKind'
import { EDITORS } from '@/strategy/editing/openEditor'
import { fieldLocks } from '@/strategy/settings/fields/fieldLocks'
import { normalizeStrategyForm } from '@/strategy/settings/form'
import { loadStartSettings, type StartSettings } from '@/strategy/start/loadStartSettings'
import { readMartingaleForm, type MartingaleForm } from './martingaleForm'

export type EditMode = 'edit' | 'start'

export interface MartingaleToEdit {
  settings: StartSettings
  form: MartingaleForm
  kind: StrategyKind
  /** The editor of a range grid, which is a martingale for the service. */
  elsewhere?: PageUrl
  isLeverageLocked: boolean
  /** Its owner's run trades. */
  isActive: boolean
  /** The user runs it or has paused it: a start would make a second one. */
  isOwnRun: boolean
}

export async function loadMartingale(mode: EditMode, id: string, name: string): Promise<MartingaleToEdit> {
  const settings = await loadStartSettings(id, name)
  const { row } = settings
  const kind = readStrategyKind(row)
  const editor = mode === 'start' ? settings.editor : pageUrl(EDITORS[kind], { id, name })
  return {
    settings,
    form: readMartingaleForm(row),
    kind,
    elsewhere: (kind === 'range-grid' && editor) || undefined,
    isLeverageLocked: fieldLocks(normalizeStrategyForm(row).lockedFields).leverage,
    isActive: normalizeRunStatus(fieldsOf(row).value('status')) === 'active',
    isOwnRun: ['active', 'paused'].includes(readOwnRunStatus(row, getUserId())),
  }
}
