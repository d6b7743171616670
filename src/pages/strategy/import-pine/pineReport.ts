import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'

/** What the service says about a Pine script: whether it can run, and what is wrong with it. */
export interface PineReport {
  ok: boolean
  isStrategy: boolean
  /** The script plots its entries and exits itself. */
  hasSignalPlots: boolean
  functions: string[]
  /** It closes its positions by its own signals. */
  hasExits: boolean
  errors: PineError[]
  warnings: string[]
}

interface PineError {
  /** Counted from 1, in the source as it was typed; 0 if the service names no place. */
  line: number
  column: number
  message: string
}

const CLOSING = /^strategy\.close(_all)?\b/

/** Null if the reply doesn't say whether it can run. */
export async function checkPineSource(source: string, version: string): Promise<PineReport | null> {
  const field = fieldsOf(unwrapData(await strategyApi.compilePine(source.trim(), version)))
  if (field.value('ok') === undefined) return null
  const hasSignalPlots = field.flag('has_signal_plots')
  const functions = field.list('used_funcs').map(String)
  return {
    ok: field.flag('ok'),
    isStrategy: field.flag('is_strategy'),
    hasSignalPlots,
    functions,
    hasExits: hasSignalPlots || functions.some((name) => CLOSING.test(name)),
    errors: field.list('errors').map((error) => readError(error, source)),
    warnings: field.list('warnings').map(String),
  }
}

/** The service counts from the first character that isn't a space. */
function readError(row: unknown, source: string): PineError {
  const field = fieldsOf(row)
  const [line, column] = [field.number('line') ?? 0, field.number('col') ?? 1]
  const blank = source.slice(0, source.length - source.trimStart().length).split('\n')
  return {
    line: line && line + blank.length - 1,
    column: line === 1 ? column + blank.at(-1)!.length : column,
    message: field.text('message') || String(row),
  }
}

/** The position of a line and column in a text; its end if they no longer exist. */
export function placeInText(text: string, line: number, column: number): { start: number; end: number } {
  const lines = text.split('\n')
  const before = lines.slice(0, line - 1).reduce((length, { length: own }) => length + own + 1, 0)
  const end = Math.min(text.length, before + (lines[line - 1]?.length ?? 0))
  return { start: Math.min(end, before + Math.max(0, column - 1)), end }
}
