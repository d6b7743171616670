/*
 * Answers a call in the world chosen by its cookie. `handle` sends `/sandbox` addresses to the
 * page of scenarios and the rest to `answer`, which applies the scenarios, finds the route, checks
 * the login, reads the body and runs the handler. What a handler returns gets wrapped into a
 * record with `code` and `msg`, unless it is a `RawReply`, which goes out untouched. To turn a
 * call down, code throws a `Refusal`, and the `catch` in `answer` makes the reply from it.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { accountOfToken, SIGNED_OUT } from './accounts.ts'
import {
  RawReply,
  Refusal,
  WithMore,
  type Account,
  type Call,
  type Fields,
  type SandboxReply,
  type SandboxRequest,
} from './call.ts'
import { families } from './families/index.ts'
import { createRouter, type Auth } from './router.ts'
import { scenarioOf } from './scenarios.ts'
import { scenarioPage } from './scenarioPage.ts'
import { worldOfCookie, type World } from './world.ts'

/**
 * Runs on import, so two handlers for the same method and path stop the service from loading.
 */
const match = createRouter(families)

const json = (body: unknown, status = 200): SandboxReply => ({
  status,
  headers: { 'content-type': 'application/json; charset=utf-8', 'cache-control': 'no-store' },
  body: JSON.stringify(body),
})

/** A hotel's network answers every call with this. */
const PROXY_PAGE: SandboxReply = {
  status: 200,
  headers: { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' },
  body: '<!doctype html><title>Welcome</title>',
}

/**
 * An odd length gives a fraction, which `slice` rounds down. Status and headers stay as they were,
 * so only the body shows the cut.
 */
const halfOf = (reply: SandboxReply): SandboxReply => ({
  ...reply,
  body: String(reply.body).slice(0, String(reply.body).length / 2),
})

const wantsEnglish = (request: SandboxRequest) => {
  const { headers = {} } = request
  // The first header that is present decides, even if it names another language. Only its
  // beginning counts: `en-US,en;q=0.9` is English, `zh-CN,en;q=0.9` isn't.
  return /^en/i.test(headers['x-language'] ?? headers.lang ?? headers['accept-language'] ?? '')
}

function tokenOf(request: SandboxRequest): string {
  const bearer = /^Bearer\s+(.+)$/i.exec(request.headers?.authorization ?? '')?.[1]
  return (bearer ?? request.headers?.token ?? '').trim()
}

function signedIn(world: World, request: SandboxRequest, auth: Auth): Account | null {
  const token = tokenOf(request)
  // A route with `none` ignores even a valid token. Past this line, a missing token means that the
  // route requires one.
  if (auth === 'none' || (auth === 'optional' && !token)) return null
  if (!token) throw SIGNED_OUT
  try {
    return accountOfToken(world, token)
  } catch (error) {
    // An unknown login counts as a visitor where visitors are allowed. An expired one has to be refreshed first.
    if (auth === 'optional' && error instanceof Refusal && error.code === 20003) return null
    throw error
  }
}

function readBody(request: SandboxRequest): Fields {
  const type = request.headers?.['content-type'] ?? ''
  // Multipart forms aren't parsed here; a handler still has the raw body in `call.request`.
  if (!request.body?.length || type.startsWith('multipart/')) return {}
  const text = typeof request.body === 'string' ? request.body : Buffer.from(request.body).toString('utf8')
  try {
    const body: unknown = JSON.parse(text)
    if (body && typeof body === 'object' && !Array.isArray(body)) return body as Fields
  } catch {
    // The refusal below reports it.
  }
  throw new Refusal(['请求内容不是 JSON 对象', 'The body must be a JSON object'], { status: 422, code: 422 })
}

/** For the scenario with empty lists: empties every list in a reply and sets every total to 0. */
function withoutRows(value: unknown): unknown {
  // Stops at the list without looking at its rows: `{ items: [1, 2], total: 2 }` becomes `{ items:
  // [], total: 0 }`.
  if (Array.isArray(value)) return []
  if (!value || typeof value !== 'object') return value
  return Object.fromEntries(
    Object.entries(value).map(([key, member]) => [
      key,
      /^total(_count|_pages)?$/.test(key) ? 0 : withoutRows(member),
    ]),
  )
}

async function answer(world: World, request: SandboxRequest, url: URL): Promise<SandboxReply> {
  const english = wantsEnglish(request)
  const scenario = scenarioOf(world)
  const chosen = url.pathname.startsWith(scenario.paths)
  if (chosen && scenario.reply === 'slow') await sleep(3000)
  if (chosen && scenario.service === 'proxy') return PROXY_PAGE
  try {
    // Comes before the match, so even an unknown path gets the 503 while this is set.
    if (chosen && scenario.service === 'failing') {
      throw new Refusal(['服务暂时不可用，请稍后重试', 'Service temporarily unavailable'], {
        status: 503,
        code: 503,
      })
    }
    if (chosen && scenario.service === 'refusing')
      throw new Refusal(['该内容仅对受邀用户开放', 'This is open to invited users only'], { code: 403 })
    const found = match(request.method, url.pathname)
    if (found === 'unknown path')
      throw new Refusal(['访问资源不存在', 'Resource not found'], { status: 404, code: 404 })
    if (found === 'wrong method')
      throw new Refusal(['请求方法不支持', 'Method not allowed'], { status: 405, code: 405 })
    // The login is checked before the body is read, so a call that fails in both gets the refusal
    // for its login and not the 422.
    const visitor = signedIn(world, request, found.route.auth)
    const call: Call = {
      world,
      request,
      path: url.pathname,
      params: found.params,
      query: url.searchParams,
      body: readBody(request),
      english,
      say: (text) => text[english ? 1 : 0],
      visitor,
      // A getter, so that the error only comes when a handler reads `user` without a visitor. It
      // isn't a `Refusal` and ends as a logged 500.
      get user() {
        if (!visitor) throw new Error(`${url.pathname} is open to visitors: use visitor`)
        return visitor
      },
    }
    const result = await found.route.handler(call)
    if (result instanceof RawReply) return result.reply
    const { name, data, more } = result instanceof WithMore ? result : new WithMore(result, {})
    // The handler has already run, so only the confirmation differs, not what was done.
    if (chosen && request.method !== 'GET' && scenario.done !== 'coded')
      return json(scenario.done === 'worded' ? { message: call.say(['操作成功', 'Done']) } : {})
    const empty = chosen && scenario.lists === 'empty'
    // `undefined` becomes `null`, since `JSON.stringify` would leave the key out. `more` comes
    // last and isn't emptied with the lists.
    const reply = json({ code: 0, msg: 'ok', [name]: (empty ? withoutRows(data) : data) ?? null, ...more })
    return chosen && scenario.service === 'cut' ? halfOf(reply) : reply
  } catch (error) {
    if (!(error instanceof Refusal)) {
      console.error(`[sandbox] ${request.method} ${url.pathname} failed`, error)
      return json({ code: 500, msg: english ? 'Server is busy' : '服务器繁忙', data: null }, 500)
    }
    return json(
      { code: error.code, msg: error.text[english ? 1 : 0], data: null, ...error.extra },
      error.status,
    )
  }
}

/** Answers one HTTP call of the app, or of the page that switches scenarios. */
export async function handle(request: SandboxRequest): Promise<SandboxReply> {
  // The base is needed because `URL` can't parse a bare path; its host isn't used.
  const url = new URL(request.url, 'http://sandbox')
  const world = worldOfCookie(request.headers?.cookie)
  // Decided before scenarios apply, so `failing` or `proxy` can't block the page that switches
  // them off. `/sandboxes` doesn't match.
  if (/^\/sandbox(\/|$)/.test(url.pathname)) return scenarioPage(world, request, url)
  return answer(world, request, url)
}
