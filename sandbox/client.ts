/*
 * Gives tests a client that passes requests straight to the service's handler and parses the JSON
 * replies. Calls of one client share a world, through the cookie, and a token, which signIn or use
 * replaces for the calls that follow.
 */
import type { Fields } from './call.ts'
import { handle } from './service.ts'

export interface Answer<Data> {
  status: number
  code: number
  msg: string
  data: Data
}

/**
 * Counts up for each client made without a name, so that such clients don't share state. Pass the
 * same name twice to let two clients meet in one world.
 */
let worlds = 0

/** Calls the sandbox without a port, as an app would, in its own world. For tests. */
export function visitSandbox(world = `test-${(worlds += 1)}`) {
  let token = ''

  async function call<Data = Fields>(
    method: string,
    url: string,
    body?: unknown,
    headers = {},
  ): Promise<Answer<Data>> {
    // The caller's headers come last and so can replace the defaults, such as the language.
    const reply = await handle({
      method,
      url,
      headers: {
        cookie: `sandbox-world=${world}`,
        'content-type': 'application/json',
        'x-language': 'en',
        ...(token && { authorization: `Bearer ${token}` }),
        ...headers,
      },
      body: body === undefined ? undefined : JSON.stringify(body),
    })
    // The body must be JSON text, so pictures and streams can't be read this way.
    return { status: reply.status, ...JSON.parse(String(reply.body)) }
  }

  return {
    call,
    get: <Data = Fields>(url: string) => call<Data>('GET', url),
    post: <Data = Fields>(url: string, body: unknown = {}) => call<Data>('POST', url, body),
    put: <Data = Fields>(url: string, body: unknown = {}) => call<Data>('PUT', url, body),
    use: (given: string) => (token = given),
    async signIn(username_or_email = '13800138000', password = 'torvane123') {
      const { data } = await call<{ access_token: string; refresh_token: string }>(
        'POST',
        '/api/v1/auth/login',
        {
          username_or_email,
          password,
        },
      )
      token = data.access_token
      return data
    },
  }
}
