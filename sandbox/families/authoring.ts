/*
 * Checks Pine scripts by pattern, without running them, and offers part of the official library as
 * templates. compile collects its complaints in one reply instead of stopping at the first. A
 * template's id is its place in TEMPLATES counted from one, so the order of that list decides what
 * an id means.
 */
import { notFound, type Call } from '../call.ts'
import { pageOf } from '../paging.ts'
import { get, post } from '../router.ts'
import { officialStrategies } from '../strategies/library.ts'
import { libraryRow } from '../strategies/rows.ts'

/** A plot of signals says so in its title. */
const SIGNAL_PLOT = /\bplot\w*\s*\([^\n]*["'](enter|exit)(Long|Short)["']/i
const CALLS = /\b(ta\.\w+|strategy\.\w+|plot\w*|input\.\w+|request\.\w+)\s*\(/g

/** Where a text opens a bracket without closing it, or closes one that isn't open; -1 if all of them match. */
function looseBracket(text: string): number {
  // Positions of brackets still open, the innermost last. "(()" leaves 0, the outer one; "a(b))"
  // returns 4 at once, as nothing is left to close.
  const open: number[] = []
  for (const { 0: sign, index } of text.matchAll(/[()]/g)) {
    if (sign === '(') open.push(index)
    else if (open.pop() === undefined) return index
  }
  return open.at(-1) ?? -1
}

/** Reads just enough of a Pine script to say whether it could run here. */
function compile(call: Call) {
  const source = typeof call.body.pine_code === 'string' ? call.body.pine_code : ''
  const used = [...new Set([...source.matchAll(CALLS)].map((match) => match[1]))]
  const errors: { line: number; col: number; message: string }[] = []
  const complain = (at: number, zh: string, en: string) => {
    const before = source.slice(0, at).split('\n')
    errors.push({ line: before.length, col: before.at(-1)!.length + 1, message: call.say([zh, en]) })
  }

  if (!/^\s*(strategy|indicator|study)\s*\(/m.test(source)) {
    complain(0, '缺少 strategy() 或 indicator() 声明', 'A strategy() or indicator() declaration is missing')
  }
  const foreign = source.search(/\brequest\.\w+/)
  if (foreign >= 0) complain(foreign, '不支持 request.* 调用', 'request.* is not supported')
  const loose = looseBracket(source)
  if (loose >= 0) complain(loose, '括号不匹配', 'This bracket has no other half')

  const isStrategy = /^\s*strategy\s*\(/m.test(source)
  return {
    ok: errors.length === 0,
    is_strategy: isStrategy,
    has_signal_plots: SIGNAL_PLOT.test(source),
    used_funcs: used,
    errors,
    warnings: isStrategy
      ? []
      : [call.say(['指标脚本的买卖信号将自动推导', 'Signals of an indicator are derived automatically'])],
  }
}

/**
 * Taking out or adding a strategy shifts the ids of those after it.
 */
const TEMPLATES = officialStrategies.filter((strategy) => strategy.edition.risk !== 'high')

function templateRow(call: Call, at: number) {
  return {
    ...libraryRow(call, TEMPLATES[at]),
    id: String(at + 1),
    strategy_id: TEMPLATES[at].id,
    requires_access: false,
  }
}

export const authoringCalls = [
  post('/api/v1/strategies/pine/compile', 'required', compile),
  get('/api/v1/strategy-templates/', 'none', (call) => {
    // Pages through places instead of strategies, because templateRow needs the place for the id.
    const page = pageOf(call, [...TEMPLATES.keys()])
    return { ...page, items: page.items.map((at) => templateRow(call, at)) }
  }),
  get('/api/v1/strategy-templates/{id}', 'none', (call) => {
    const at = Number(call.params.id) - 1
    // Zero, fractions and text that isn't a number are no index of the array, so they all end as
    // not found.
    if (!(at in TEMPLATES)) throw notFound(['模板不存在', 'There is no such template'])
    return templateRow(call, at)
  }),
]
