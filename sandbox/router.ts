/*
 * Turns a list of routes into a function that finds the one for a method and a path. The routes
 * are checked for duplicates, grouped by their number of segments and sorted once, when the router
 * is made. A lookup then walks only the group of the path's length and takes the first route that
 * fits in both pattern and method.
 */
import type { Call } from './call.ts'

export type Auth = 'none' | 'optional' | 'required'
type Handler = (call: Call) => unknown

export interface Route {
  method: string
  pattern: string
  auth: Auth
  handler: Handler
}

const route = (method: string) => (pattern: string, auth: Auth, handler: Handler) => ({
  method,
  pattern,
  auth,
  handler,
})

export const get = route('GET')
export const post = route('POST')
export const put = route('PUT')
export const patch = route('PATCH')
export const del = route('DELETE')

const isParam = (segment: string) => segment.startsWith('{')

/** Fixed segments come before `{id}`, from left to right. */
function bySpecificity(a: Route, b: Route) {
  const left = a.pattern.split('/')
  const right = b.pattern.split('/')
  for (let i = 0; i < left.length; i += 1) {
    // A fixed segment counts 0 and a parameter 1: `/things/latest` against `/things/{id}` gives 0
    // - 1, so `latest` goes first.
    const order = Number(isParam(left[i])) - Number(isParam(right[i] ?? ''))
    if (order) return order
  }
  return 0
}

function fit(pattern: string, path: string): Record<string, string> | null {
  const wanted = pattern.split('/')
  const given = path.split('/')
  const params: Record<string, string> = {}
  for (const [i, segment] of wanted.entries()) {
    if (isParam(segment)) {
      if (!given[i]) return null
      try {
        // Decoding comes after the split, so `%2F` within an id adds no segment. Malformed escapes
        // such as `%zz` throw, and the path then doesn't fit.
        params[segment.slice(1, -1)] = decodeURIComponent(given[i])
      } catch {
        return null
      }
    } else if (segment !== given[i]) return null
  }
  return params
}

export type Match = { route: Route; params: Record<string, string> } | 'unknown path' | 'wrong method'

/** Finds the route of a call. A slash at the end makes it a different path. */
export function createRouter(routes: Route[]): (method: string, path: string) => Match {
  const byLength = new Map<number, Route[]>()
  const seen = new Set<string>()
  for (const entry of routes) {
    // Parameter names don't count: `/things/{id}` and `/things/{name}` both become `/things/{}`
    // and clash under the same method.
    const key = `${entry.method} ${entry.pattern.replace(/\{\w+\}/g, '{}')}`
    if (seen.has(key)) throw new Error(`Two handlers for ${key}`)
    seen.add(key)
    const length = entry.pattern.split('/').length
    byLength.set(length, [...(byLength.get(length) ?? []), entry])
  }
  for (const group of byLength.values()) group.sort(bySpecificity)

  return (method, path) => {
    let known = false
    for (const entry of byLength.get(path.split('/').length) ?? []) {
      const params = fit(entry.pattern, path)
      if (!params) continue
      if (entry.method === method) return { route: entry, params }
      // The search goes on, since a less specific route may still have the right method.
      known = true
    }
    return known ? 'wrong method' : 'unknown path'
  }
}
