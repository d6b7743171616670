import { isPlainObject } from '@/api/reply'
import { layOut, OPTIONAL_PARTS, type GridField, type RangeGridProfile } from './layout'
import { percentTextToRatio, ratioTextToPercent } from '@/ui/decimal'

/** The texts of a profile's fields, by key. */
export type GridForm = Record<string, string | boolean>

/** What a new grid has besides its profile. */
export interface NewGrid {
  name: string
  symbol: string
}

export function toEditor(profile: RangeGridProfile): GridForm {
  const { account, coins } = layOut(profile)
  const fields = [...account, ...coins.flatMap(({ groups }) => groups.flatMap((group) => group.fields))]
  return Object.fromEntries(
    fields.map((field) => [field.key, shownValue(field, valueAt(profile, field.place))]),
  )
}

/** The profile with the changes from the form. Everything else goes back as it came. */
export function fromEditor(profile: RangeGridProfile, form: GridForm): RangeGridProfile {
  const next: RangeGridProfile = JSON.parse(JSON.stringify(profile))
  const before = toEditor(profile)
  const isChanged = ({ key }: GridField) => form[key] !== before[key]
  const { account, coins } = layOut(profile)

  const write = (field: GridField) => {
    const owner = valueAt(next, field.place.slice(0, -1))
    if (isPlainObject(owner)) owner[field.name] = wireValue(field, form[field.key])
  }
  account.filter(isChanged).forEach(write)
  for (const { symbol, groups } of coins) {
    for (const { key: part, fields } of groups) {
      if (!(part in OPTIONAL_PARTS)) fields.filter(isChanged).forEach(write)
      else if (fields.some(isChanged)) writePart(next.symbols[symbol]!, part, fields, form)
    }
  }
  return next
}

/** If the user has typed nothing in a part, the coin doesn't have that part. */
function writePart(settings: Record<string, unknown>, part: string, fields: GridField[], form: GridForm) {
  const known = settings[part]
  const values = fields.map((field) => [field.name, wireValue(field, form[field.key])])
  if (fields.every(({ key }) => isBlank(form[key]))) delete settings[part]
  else settings[part] = { ...(isPlainObject(known) && known), ...Object.fromEntries(values) }
}

/** Moves the settings of the only coin to another one. */
export function withSymbol(profile: RangeGridProfile, symbol: string): RangeGridProfile {
  const [settings = {}] = Object.values(profile.symbols)
  return { ...profile, symbols: { [symbol]: settings } }
}

/** The amounts that can be shares of the margin limit instead, with the names of these shares. */
export const SHARES: Readonly<Record<string, string>> = {
  entry_notional: 'entry_pct',
  add_notionals: 'add_pcts',
  net_target: 'net_target_pct',
  max_cycle_loss: 'max_cycle_loss_pct',
  max_cycle_notional: 'max_cycle_notional_pct',
}

/** The share of the margin limit that applies instead of an amount; "" if the amount itself applies. */
export function percentInPlace({ place, name }: GridField, form: GridForm): string {
  const share = SHARES[name]
  return share ? String(form[[...place.slice(0, 2), 'sizing', share].join('.')] ?? '').trim() : ''
}

export const isBlank = (value: string | boolean | undefined) => !String(value ?? '').trim()

/** The numbers of a list are separated by commas, including those of Chinese keyboards. */
export const splitList = (text: string): string[] =>
  text.trim() ? text.split(/[,，]/).map((item) => item.trim()) : []

/** Empty steps don't count. */
export const splitPercents = (text: string) => splitList(text).filter((item) => item !== '')

const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

function shownValue({ kind }: GridField, value: unknown): string | boolean {
  if (kind === 'yesNo') return value === true
  const texts = (Array.isArray(value) ? value : [value]).map(textOf)
  if (kind !== 'percent' && kind !== 'percents') return texts.join(', ')
  return texts
    .map((text) => ratioTextToPercent(text) ?? '')
    .filter(Boolean)
    .join(', ')
}

function wireValue({ kind }: GridField, typed: string | boolean | undefined): unknown {
  if (typeof typed === 'boolean') return typed
  const text = (typed ?? '').trim()
  if (kind === 'whole') return Number(text)
  if (kind === 'list') return splitList(text)
  if (kind === 'percents') return splitPercents(text).map(percentTextToRatio)
  // An empty share is left out.
  return kind === 'percent' ? (percentTextToRatio(text) ?? undefined) : text
}

const valueAt = (profile: RangeGridProfile, place: readonly string[]) =>
  place.reduce<unknown>((at, name) => (isPlainObject(at) ? at[name] : undefined), profile)
