import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import type { Figure } from '@/ui/FigureGrid.vue'
import { rangeGridText, settingText } from './fieldTexts'

/** Settings of a range grid that belong together. */
interface SettingGroup {
  title: string
  rows: Figure[]
  /** For a coin: its rules, its contract, and its shares of the budget. */
  parts: { title: string; rows: Figure[] }[]
}

export async function fetchRangeGridProfile(id: string): Promise<SettingGroup[] | undefined> {
  const profile = fieldsOf(unwrapData(await strategyApi.getRangeGrid(id))).record('profile')
  return Object.keys(profile).length ? readProfile(profile) : undefined
}

export function readProfile(profile: object): SettingGroup[] {
  const field = fieldsOf(profile)
  const account = field.record('account')
  return [
    { title: $tr('strategy_range_grid_account'), rows: rowsOf(account), parts: [] },
    ...Object.entries(field.record('symbols')).map(([symbol, settings]) => readCoin(symbol, settings)),
  ]
}

const PARTS = {
  rules: 'strategy_range_grid_rules',
  instrument: 'strategy_range_grid_instrument',
  sizing: 'strategy_range_grid_sizing',
}

function readCoin(symbol: string, settings: unknown): SettingGroup {
  const field = fieldsOf(settings)
  const own = Object.entries(isPlainObject(settings) ? settings : {}).filter(([name]) => !(name in PARTS))
  const leverage = field.line('leverage')
  return {
    title: [pairText(symbol), leverage && `${leverage}x`, $tr('strategy_range_grid_both_ways')]
      .filter(Boolean)
      .join(' · '),
    rows: rowsOf(Object.fromEntries(own)),
    parts: Object.entries(PARTS)
      .map(([name, title]) => ({ title: $tr(title), rows: rowsOf(field.record(name)) }))
      .filter(({ rows }) => rows.length),
  }
}

const rowsOf = (settings: object): Figure[] =>
  Object.entries(settings).map(([name, value]) => ({
    label: rangeGridText('field', name),
    value: settingText(name, value),
  }))
