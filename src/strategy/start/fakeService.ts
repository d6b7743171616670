/**
 * What the service answers in a test of a start, and the calls that it has got. Of a `Set`, each call gets the next item,
 * and a promise is an answer that takes its time.
 */
export const service = {
  answers: {} as Record<string, unknown>,
  calls: [] as string[],
  bodies: [] as unknown[],
}

const serve = (method: string) => async (path: string, body: unknown) => {
  const call = `${method} ${path.replace('/api/v1/', '')}`
  service.calls.push(call)
  if (method !== 'GET') service.bodies.push(body)
  const answer = service.answers[call]
  const next = answer instanceof Set ? [...answer][0] : answer
  if (answer instanceof Set && answer.size > 1) answer.delete(next)
  const data = await next
  if (data === undefined || data instanceof Error) throw data ?? new Error(`no answer to ${call}`)
  return { code: 0, data }
}

/** In place of the one in `api/client.ts`. */
export const client = { get: serve('GET'), post: serve('POST'), put: serve('PUT') }
