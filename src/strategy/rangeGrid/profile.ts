/*
 * Makes a range grid's profile readable as groups of labelled rows: first the account, then one
 * group per coin with its optional parts below. readCoin passes the coin's shares to rowsOf along
 * with the settings, so that an amount replaced by a share shows that share.
 */
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import type { Figure } from '@/ui/FigureGrid.vue'
import { rangeGridText, settingText } from './fieldTexts'
import { SHARES } from './gridForm'

/** Settings of a range grid that belong together. */
interface SettingGroup {
  title: string
  rows: Figure[]
  /** For a coin: its rules, its contract, and its shares of the budget. */
  parts: { title: string; rows: Figure[] }[]
}

export async function fetchRangeGridProfile(id: string): Promise<SettingGroup[] | undefined> {
  const profile = fieldsOf(unwrapData(await strategyApi.getRangeGrid(id))).record('profile')
  // An empty or missing profile gives undefined rather than groups without rows.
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

/**
 * The order here is the order of the parts on screen. The names also keep these records out of the
 * coin's own rows.
 */
const PARTS = {
  rules: 'strategy_range_grid_rules',
  instrument: 'strategy_range_grid_instrument',
  sizing: 'strategy_range_grid_sizing',
}

function readCoin(symbol: string, settings: unknown): SettingGroup {
  const field = fieldsOf(settings)
  const own = Object.entries(isPlainObject(settings) ? settings : {}).filter(([name]) => !(name in PARTS))
  const leverage = field.line('leverage')
  const shares = field.record('sizing')
  return {
    title: [pairText(symbol), leverage && `${leverage}x`, $tr('strategy_range_grid_both_ways')]
      .filter(Boolean)
      .join(' · '),
    rows: rowsOf(Object.fromEntries(own), shares),
    parts: Object.entries(PARTS)
      .map(([name, title]) => ({ title: $tr(title), rows: rowsOf(field.record(name), shares) }))
      .filter(({ rows }) => rows.length),
  }
}

/**
 * The account passes no shares, so its amounts show as they are.
 */
const rowsOf = (settings: object, shares: object = {}): Figure[] =>
  Object.entries(settings).map(([name, value]) => ({
    label: rangeGridText('field', name),
    value: shareText(name, shares) || settingText(name, value),
  }))

/** The share of the margin limit that applies instead of an amount; "" if the amount itself applies. */
function shareText(name: string, shares: object): string {
  const share = SHARES[name] ?? ''
  // "--" means that no share is set, and the caller falls back to the amount. An entry_pct of 0.04
  // gives "4% of the margin limit" in the row of entry_notional.
  const percent = settingText(share, fieldsOf(shares).value(share))
  return percent === '--' ? '' : $tr('strategy_range_grid_share', { percent })
}
