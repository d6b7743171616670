import { belongsToUser, storeForUser } from '@/session/userState'
import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import { storage } from '@/platform/storage'

/** Names of contracts by their number at the exchange. */
export type ContractNameMap = Readonly<Record<string, string>>

/** What a position or an order is in. */
export interface Contract {
  /** Its number at the exchange; "" where only its symbol is given. */
  id: string
  /** As people read it, such as BTC/USDT. */
  name: string
  /** The coin that sizes are counted in. */
  asset: string
  /** Its pair on the market, such as BTCUSDT; "" when it isn't known. */
  pair: string
}

const STORED_NAMES = 'history_order_contract_names'

let known: ContractNameMap = {}
belongsToUser(() => (known = {}))

/** The newer names count; what isn't a name is left out. */
export function mergeContractNames(names: ContractNameMap, more: unknown): ContractNameMap {
  const rows = Object.entries(isPlainObject(more) ? more : {})
  const found = rows.map(([id, name]) => [id.trim(), String(name ?? '').trim()])
  return { ...names, ...Object.fromEntries(found.filter(([id, name]) => id && name)) }
}

/** Takes the names that a reply has brought, for all records after it. */
export function learnContractNames(reply: unknown): void {
  known = mergeContractNames(known, fieldsOf(reply).value('contract_names'))
}

/** For a page that may be opened anew, without the replies of before. */
export const storeContractNames = () => storeForUser(STORED_NAMES, known)
export const recallContractNames = () => (known = mergeContractNames(known, storage.get(STORED_NAMES)))

/** Some records carry the contract's number in place of its symbol. */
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

/** The contract of a position or an order. Its number stands for a name that nobody knows. */
export function readContract(field: Fields): Contract {
  const { id, named } = identify(field)
  const name = pairText(named.replace('_', '/')) || $tr('mine_positions_pages_text45', { cid: id })
  return { id, name, asset: resolveBaseAsset(name), pair: resolveTickerPair(named) }
}

function resolveBaseAsset(name: string): string {
  const symbol = name.toUpperCase().replace(/[/_]/g, '')
  return /^([A-Z\d]+)USDT$/.exec(symbol)?.[1] ?? symbol
}

/** A name may go on after its pair, such as "BTCUSDT Perpetual". */
function resolveTickerPair(name: string): string {
  const [, base] = /^([a-z\d]+)[/_]?USDT/i.exec(name) ?? []
  return base ? `${base.toUpperCase()}USDT` : name.replace(/[/_]/g, '')
}
