import { belongsToUser, storeForUser } from '@/session/userState'
import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import { storage } from '@/platform/storage'

/** Names of contracts by their number at the exchange. */
export type ContractNameMap = Readonly<Record<string, string>>

/** The contract of a position or an order. */
export interface Contract {
  /** Its number at the exchange; "" if only its symbol is given. */
  id: string
  /** For people to read, such as BTC/USDT. */
  name: string
  /** The coin in which sizes are counted. */
  asset: string
  /** Its pair on the market, such as BTCUSDT; "" if it isn't known. */
  pair: string
}

const STORED_NAMES = 'history_order_contract_names'

let known: ContractNameMap = {}
belongsToUser(() => (known = {}))

/** Newer names replace older ones. Anything that isn't a name is left out. */
export function mergeContractNames(names: ContractNameMap, more: unknown): ContractNameMap {
  const rows = Object.entries(isPlainObject(more) ? more : {})
  const found = rows.map(([id, name]) => [id.trim(), String(name ?? '').trim()])
  return { ...names, ...Object.fromEntries(found.filter(([id, name]) => id && name)) }
}

/** Remembers the names in a reply, for all records after it. */
export function learnContractNames(reply: unknown): void {
  known = mergeContractNames(known, fieldsOf(reply).value('contract_names'))
}

/** For a page that may open again without those replies. */
export const storeContractNames = () => storeForUser(STORED_NAMES, known)
export const recallContractNames = () => (known = mergeContractNames(known, storage.get(STORED_NAMES)))

/** Some records have the contract's number instead of its symbol. */
function identify(field: Fields): { id: string; named: string } {
  const symbol = field.line('symbol')
  const isNumber = /^\d+$/.test(symbol)
  const id = field.id('contract_id') || (isNumber ? symbol : '')
  return { id, named: (!isNumber && symbol) || known[id] || '' }
}

export function lacksName(row: unknown): boolean {
  const { id, named } = identify(fieldsOf(row))
  return id !== '' && !named
}

/** The contract of a position or an order. If its name isn't known, its number takes that place. */
export function readContract(field: Fields): Contract {
  const { id, named } = identify(field)
  const name = pairText(named.replace('_', '/')) || $tr('mine_positions_pages_text45', { cid: id })
  return { id, name, asset: resolveBaseAsset(name), pair: resolveTickerPair(named) }
}

function resolveBaseAsset(name: string): string {
  const symbol = name.toUpperCase().replace(/[/_]/g, '')
  return /^([A-Z\d]+)USDT$/.exec(symbol)?.[1] ?? symbol
}

/** A name may have more after its pair, such as "BTCUSDT Perpetual". */
function resolveTickerPair(name: string): string {
  const [, base] = /^([a-z\d]+)[/_]?USDT/i.exec(name) ?? []
  return base ? `${base.toUpperCase()}USDT` : name.replace(/[/_]/g, '')
}
