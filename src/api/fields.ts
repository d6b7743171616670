import { readTime, type Zone } from '@/platform/time'
import { hasValue, isPlainObject } from './reply'

/**
 * Reads a record of the service. Each reader takes snake_case names, finds the camelCase forms too, and
 * gives the first member that holds what is asked for:
 *
 *     const field = fieldsOf(row)
 *     return { id: field.id('strategy_id', 'id'), winRate: field.number('win_rate') }
 *
 * The zone is that of times which name none themselves.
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

  /** Always a text, so that ids compare; "" without one. */
  id(...names: string[]): string {
    return this.text(...names).trim()
  }

  /** "" without a text; numbers count as texts. */
  text(...names: string[]): string {
    return this.#first(names, readText) ?? ''
  }

  /** Decimals come as numbers or as texts; null without a finite one. */
  number(...names: string[]): number | null {
    return this.#first(names, readNumber) ?? null
  }

  /** Whether the first member that has a value says yes. */
  flag(...names: string[]): boolean {
    const value = this.value(...names)
    return (
      value === true || value === 1 || (typeof value === 'string' && /^\s*(true|1|yes|y)\s*$/i.test(value))
    )
  }

  /** In milliseconds; null without a time. */
  time(...names: string[]): number | null {
    return this.#first(names, (value) => readTime(value, this.#zone) ?? undefined) ?? null
  }

  list(...names: string[]): unknown[] {
    return this.#first(names, (value) => (Array.isArray(value) ? value : undefined)) ?? []
  }

  /** The members of a nested record, {} without one; `fieldsOf` reads them in turn. */
  record(...names: string[]): Record<string, unknown> {
    return this.#first(names, (value) => (isPlainObject(value) ? value : undefined)) ?? {}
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

const camelCase = (name: string) => name.replace(/_+(\w)/g, (_, letter: string) => letter.toUpperCase())

function readText(value: unknown): string | undefined {
  if (typeof value === 'string') return value
  return typeof value === 'number' && Number.isFinite(value) ? String(value) : undefined
}

function readNumber(value: unknown): number | undefined {
  if (typeof value !== 'number' && (typeof value !== 'string' || !value.trim())) return undefined
  const number = Number(value)
  return Number.isFinite(number) ? number : undefined
}
