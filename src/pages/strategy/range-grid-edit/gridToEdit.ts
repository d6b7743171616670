import { fieldsOf } from '@/api/fields'
import { $tr } from '@/locale'
import { splitMarketPair } from '@/market/pair'
import { recordAsKnown } from '@/strategy/editing/strategyNews'
import {
  fetchRangeGrid,
  fetchRangeGridDefaults,
  findProfile,
  type RangeGridRecord,
} from '@/strategy/rangeGrid/gridService'
import { toEditor, type GridForm } from '@/strategy/rangeGrid/gridForm'
import type { RangeGridProfile } from '@/strategy/rangeGrid/layout'
import { loadStartSettings, type StartSettings } from '@/strategy/start/loadStartSettings'

export type GridMode = 'create' | 'edit' | 'start'

export interface GridToEdit extends RangeGridRecord {
  /** The coins to choose from. Only a new grid has a choice. */
  symbols: string[]
  /** The strategy that may start; null for a new one. */
  start: StartSettings | null
  /** Its settings as the user knows them, if they have changed elsewhere since: see `useEditedForm`. */
  known?: RangeGridProfile
}

export async function loadGrid(mode: GridMode, id: string): Promise<GridToEdit | undefined> {
  if (mode === 'create') {
    const defaults = await fetchRangeGridDefaults()
    return defaults && { ...defaults, hash: '', start: null }
  }
  const strategy = loadStartSettings(id, '')
  const [record, start] = await Promise.all([
    fetchRangeGrid(id),
    // Its settings can still be changed.
    mode === 'start' ? strategy : strategy.catch(() => null),
  ])
  const known = start && fieldsOf(recordAsKnown(id, start.row)).value('martingale_config')
  return record && { ...record, symbols: [], start, known: findProfile(known) }
}

/** A new grid also has a name and a choice of coin. */
export function formOf({ profile, symbols }: GridToEdit): GridForm {
  const [symbol = ''] = Object.keys(profile.symbols)
  return { ...(symbols.length && { name: defaultName(symbol), symbol }), ...toEditor(profile) }
}

const defaultName = (symbol: string) =>
  $tr('strategy_range_grid_name_default', { coin: splitMarketPair(symbol).base }).trim()

/** With another coin, all settings stay except the contract specification: it is known only for the first one. */
export function changeSymbol(form: GridForm, symbol: string, grid: GridToEdit): void {
  const before = String(form.symbol)
  if (symbol === before) return
  const name = String(form.name).trim()
  if (!name || name === defaultName(before)) form.name = defaultName(symbol)
  form.symbol = symbol
  const first = formOf(grid)
  const known = symbol === first.symbol ? first : {}
  for (const key of Object.keys(form)) if (key.includes('.instrument.')) form[key] = known[key] ?? ''
}
