import { storeForUser } from '@/account/userState'
import { BusinessError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { sendOrFind } from '@/api/lostAnswer'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { storage } from '@/platform/storage'

/** A create without an answer: the user's strategies of that name from before tell whether one has come of it. */
interface OpenCreate {
  name: string
  before: string[]
}
const KEY = 'open-create'

/**
 * Creates a strategy, and gives its id. Where the answer gets lost, now or at an earlier try, the strategy that has
 * come since is it: then it takes the settings of this try, and there is no second one.
 */
export async function createOnce<Body extends { name?: string }>(body: Body): Promise<string> {
  const { name = '' } = body
  const earlier = storage.get(KEY) as OpenCreate | undefined
  const found = isPlainObject(earlier) && earlier.name === name ? await findNew(earlier) : ''
  if (found) await strategyApi.update(found, body)
  const id = found || (await create(body, { name, before: await idsNamed(name) }))
  storage.remove(KEY)
  return id
}

async function create(body: object, attempt: OpenCreate): Promise<string> {
  storeForUser(KEY, attempt)
  try {
    const find = async () => (await findNew(attempt)) || null
    const id = await sendOrFind(
      async () => fieldsOf(unwrapData(await strategyApi.create(body))).id('id'),
      find,
    )
    return id || (await findNew(attempt))
  } catch (error) {
    if (error instanceof BusinessError) storage.remove(KEY)
    throw error
  }
}

const findNew = async ({ name, before }: OpenCreate) =>
  (await idsNamed(name)).find((id) => !before.includes(id)) ?? ''

/** Rejects where the service doesn't say: without knowing, nothing is created. */
async function idsNamed(name: string): Promise<string[]> {
  const rows = findList(await strategyApi.getMine({ page: 1, size: 50, keyword: name }))
  if (!rows) throw new Error('no list of strategies')
  return rows.map((row) => fieldsOf(row)).flatMap((row) => (row.line('name') === name ? row.id('id') : []))
}
