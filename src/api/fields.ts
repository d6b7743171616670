import { readTime, type Zone } from '@/platform/time'
import { compactBody, hasValue, isPlainObject } from './reply'

/**
 * Reads a record of the service. Each reader takes snake_case names, finds the camelCase forms too, and
 * gives the first member that holds what is asked for:
 *
 *     const field = fieldsOf(row)
 *     return { id: field.id('strategy_id', 'id'), winRate: field.number('win_rate') }
 *
 * The zone is for times that don't name one.
 */
export const fieldsOf = (row: unknown, zone?: Zone) => new Fields(row, zone)

export class Fields {
  readonly #row: Record<string, unknown>
  readonly #zone: Zone | undefined

  constructor(row: unknown, zone?: Zone) {
    this.#row = isPlainObject(row) ? row : {}
    this.#zone = zone
  }

  /** The first member that has a value, as it came. */
  value(...names: string[]): unknown {
    return this.#first(names, (value) => value)
  }

  /** Always a text, so that ids can be compared; "" if there is none. */
  id(...names: string[]): string {
    return this.line(...names)
  }

  /** A text without spaces around it; one that is only spaces doesn't count. "" if there is none. */
  line(...names: string[]): string {
    return this.#first(names, (value) => readText(value)?.trim() || undefined) ?? ''
  }

  /** "" if there is no text; numbers count as texts. */
  text(...names: string[]): string {
    return this.#first(names, readText) ?? ''
  }

  /** Decimals come as numbers or as texts; null if there is no finite one. */
  number(...names: string[]): number | null {
    return this.#first(names, readNumber) ?? null
  }

  /** Whether the first member that has a value says yes. */
  flag(...names: string[]): boolean {
    return readFlag(this.value(...names)) ?? false
  }

  /** In milliseconds; null if there is no time. */
  time(...names: string[]): number | null {
    return this.#first(names, (value) => readTime(value, this.#zone) ?? undefined) ?? null
  }

  /** A list, or the JSON text of one. */
  list(...names: string[]): unknown[] {
    return (
      this.#first(names, (value) => {
        const list = readJson(value)
        return Array.isArray(list) ? list : undefined
      }) ?? []
    )
  }

  /** The members of a nested record or of its JSON text, {} if there is none. Read them with `fieldsOf` again. */
  record(...names: string[]): Record<string, unknown> {
    return (
      this.#first(names, (value) => {
        const record = readJson(value)
        return isPlainObject(record) ? record : undefined
      }) ?? {}
    )
  }

  #first<T>(names: string[], read: (value: unknown) => T | undefined): T | undefined {
    for (const name of names) {
      for (const key of name.includes('_') ? [name, camelCase(name)] : [name]) {
        const value = this.#row[key]
        const found = hasValue(value) ? read(value) : undefined
        if (found !== undefined) return found
      }
    }
    return undefined
  }
}

type CamelCase<Name extends string> = Name extends `${infer Head}_${infer Tail}`
  ? `${Head}${Capitalize<CamelCase<Tail>>}`
  : Name

/** What a caller may pass: any of the fields, in snake_case or camelCase. */
export type Form<Fields> = {
  [Name in keyof Fields as Name | CamelCase<Name & string>]?: Fields[Name] | null
}

/**
 * A body with these keys. Each takes the form's field of that name, or else the first of its other names that has a
 * value. Keys without a value are left out.
 */
export function bodyOf(
  form: object,
  keys: readonly string[],
  otherNames: Record<string, readonly string[]> = {},
): Record<string, unknown> {
  const field = fieldsOf(form)
  const members = keys.map((key) => [key, field.value(key, ...(otherNames[key] ?? []))])
  return compactBody(Object.fromEntries(members))
}

/** Every row of a list has the same few names. */
const camelNames = new Map<string, string>()

function camelCase(name: string): string {
  let camel = camelNames.get(name)
  if (camel === undefined) {
    camel = name.replace(/_+(\w)/g, (_, letter: string) => letter.toUpperCase())
    camelNames.set(name, camel)
  }
  return camel
}

/** Invisible signs. After one in a strategy's name, the app's own words would run from right to left. */
const TURNS = /[\u202B\u202E\u2067]/g

function readText(value: unknown): string | undefined {
  if (typeof value === 'string') return value.replace(TURNS, '')
  return typeof value === 'number' && Number.isFinite(value) ? String(value) : undefined
}

/** A finite number, or its text. */
export function readNumber(value: unknown): number | undefined {
  if (typeof value !== 'number' && (typeof value !== 'string' || !value.trim())) return undefined
  const number = Number(value)
  return Number.isFinite(number) ? number : undefined
}

/**
 * Most ids of the service are numbers. A text that isn't a plain number is a code, and stays as it is. Undefined for
 * anything that isn't an id, such as the text "null".
 */
export function toWireId(id: unknown): unknown {
  const text = String(id ?? '').trim()
  if (/^(undefined|null|nan)?$/i.test(text)) return undefined
  return String(Number(text)) === text ? Number(text) : id
}

/** Reads the service's ways to say yes or no, in either language; undefined for any other text. */
export function readFlag(value: unknown): boolean | undefined {
  if (typeof value === 'boolean') return value
  if (typeof value === 'number') return value === 1
  if (typeof value !== 'string') return undefined
  if (/^\s*(true|1|yes|y|on|是|开启)\s*$/i.test(value)) return true
  return /^\s*(false|0|no|n|off|否|关闭)\s*$/i.test(value) ? false : undefined
}

/** Some columns hold JSON as text: this parses it. Any other value stays as it is; a broken text is undefined. */
export function readJson(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return undefined
  }
}
