/*
 * Answers the addresses under `/sandbox`, where people and tests change the state of one world.
 * `scenarioPage` tells the calls apart by method and path. A GET with a query changes something
 * and redirects to the plain address, which then shows the HTML from `page`, while the POST calls
 * answer with JSON. Values are checked in `setScenarios`, whose complaint becomes a 400.
 */
import type { SandboxReply, SandboxRequest } from './call.ts'
import { SCENARIOS, SCENARIO_NOTES, scenarioOf, setScenarios, type ScenarioName } from './scenarios.ts'
import { removeStrategy } from './strategies/listed.ts'
import { SAMPLE_CODE } from './strategies/marketplace.ts'
import type { World } from './world.ts'

const reply = (status: number, type: string, body: string): SandboxReply => ({
  status,
  headers: { 'content-type': `${type}; charset=utf-8`, 'cache-control': 'no-store' },
  body,
})

const STYLE = `
  :root { color-scheme: light dark }
  body { font: 16px/1.5 system-ui; max-width: 42rem; margin: 2rem auto; padding: 0 1rem }
  section { border-top: 1px solid #8884; padding: .75rem 0 }
  h2 { font-size: 1rem; margin: 0 }
  p { margin: 0 0 .5rem; opacity: .7; font-size: .875rem }
  a { display: inline-block; padding: .4rem .9rem; margin: 0 .4rem .4rem 0; border: 1px solid #8886; border-radius: 99px; color: inherit; text-decoration: none }
  a[aria-current] { background: #2f6bff; border-color: #2f6bff; color: #fff }
`

/**
 * Builds the links from `SCENARIOS`, so a new scenario or value appears here without a change.
 * `aria-current` marks the value in force, and the style sheet colours by it.
 */
function page(world: World): string {
  const current = scenarioOf(world)
  const sections = (Object.keys(SCENARIOS) as ScenarioName[]).map((name) => {
    const links = SCENARIOS[name].map((value) => {
      const mark = current[name] === value ? ' aria-current="true"' : ''
      // Each link names one scenario; the others keep their values, because `setScenarios` only
      // overwrites what it is given.
      return `<a href="/sandbox?${name}=${value}"${mark}>${value}</a>`
    })
    return `<section><h2>${name}</h2><p>${SCENARIO_NOTES[name]}</p>${links.join('')}</section>`
  })
  return `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<link rel="icon" href="data:,"><title>Sandbox scenarios</title><style>${STYLE}</style>
<h1>Sandbox</h1>
<p>World “${world.name}”. Demo account: 13800138000 or demo@torvane.app, password torvane123. A second
user, to share strategies with: mika@torvane.app, the same password.</p>
<p>Access code of all shared strategies that take one: ${SAMPLE_CODE}</p>
${sections.join('\n')}
<section><h2>remove</h2><p>Takes a strategy away, as its owner would from another phone, or the plaza of either exchange.</p>
<form><input name="remove" placeholder="7001, 2001 or official_…" required> <button>remove</button></form></section>
<section><h2>reset</h2><p>Forgets everything that happened in this world.</p>
<a href="/sandbox?reset=1">start anew</a> <a href="/">open the app</a></section></html>`
}

const complain = (msg: string) => reply(400, 'application/json', JSON.stringify({ code: 400, msg }))

/** The page of scenarios for people, and the two calls that tests use. */
export function scenarioPage(world: World, request: SandboxRequest, url: URL): SandboxReply {
  // Drops one slash at the end, so `/sandbox/` and `/sandbox` are the same action.
  const action = `${request.method} ${url.pathname.replace(/\/$/, '')}`
  if (action === 'GET /sandbox') {
    const removed = url.searchParams.get('remove')
    // One action per call: a reset wins over a removal, and a removal over scenarios. An empty
    // `?remove=` is no removal and falls through to `setScenarios`, which rejects the name
    // `remove`.
    if (url.searchParams.has('reset')) world.reset()
    else if (removed) removeStrategy(world, removed)
    else if (url.search) {
      const complaint = setScenarios(world, Object.fromEntries(url.searchParams))
      if (complaint) return complain(complaint[1])
    } else return reply(200, 'text/html', page(world))
    // Returns to the plain address, so that a reload doesn't do it again.
    return { status: 303, headers: { location: '/sandbox' }, body: '' }
  }
  if (action === 'POST /sandbox/reset') {
    world.reset()
    return reply(200, 'application/json', '{"code":0}')
  }
  if (action === 'POST /sandbox/scenario') {
    let wanted: Record<string, unknown>
    try {
      // A missing body becomes an empty text, which `JSON.parse` refuses, so it gets the same
      // complaint as broken JSON.
      wanted = JSON.parse(String(Buffer.from(request.body ?? '')))
    } catch {
      return complain('The body must be JSON: {"name": "value"}')
    }
    const complaint = setScenarios(world, wanted)
    if (complaint) return complain(complaint[1])
    // Sends back the whole set as it stands after the change, including names that the call didn't
    // mention.
    return reply(200, 'application/json', JSON.stringify({ code: 0, data: scenarioOf(world) }))
  }
  return reply(404, 'text/plain', 'The sandbox has /sandbox, /sandbox/reset and /sandbox/scenario')
}
