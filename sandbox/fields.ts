import { Refusal, type Fields, type Text } from './call.ts'

/** A member of the body as trimmed text. Numbers count as texts, anything else as missing. */
export function textOf(body: Fields, name: string): string {
  const value = body[name]
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''
}

export function need(value: string, complaint: Text): string {
  if (!value) throw new Refusal(complaint)
  return value
}
