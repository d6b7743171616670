import { failureText } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { isRefusal } from '@/api/lostAnswer'
import { readList, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { UnansweredError, type Wish } from '@/api/sendForSure'
import { sendOnce } from '@/session/sendOnce'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { readOwnRunStatus } from '@/strategy/record/runStatus'
import { hasSettings } from './hasSettings'
import { isConflict } from './saveFailure'

/** What the user has asked for, unless he wants more than that. */
const CREATE: Wish = { what: 'page.strategy.create' }

/** What existed before a try, and what was sent. */
interface Known {
  ids: string[]
  sent: object
}

/**
 * Creates a strategy and returns its id. If the answer is lost, the strategy that was created is looked for, now and
 * on the next try, so that no second one comes into being. It then gets the settings of that next try. If it can't have
 * them, because another strategy runs on its coin with other ones, it stays a draft beside the new one.
 */
export async function createOnce<Body extends { name?: string }>(
  body: Body,
  wish: Wish = CREATE,
): Promise<string> {
  const { name = '' } = body
  const findNew = async ({ ids }: Known) => (await idsNamed(name)).filter((id) => !ids.includes(id))
  return sendOnce<string, Known>({
    what: ['strategy', name],
    wish,
    look: async () => ({ ids: await idsNamed(name), sent: body }),
    send: async (known) =>
      fieldsOf(unwrapData(await strategyApi.create(body))).id('id') || ((await findNew(known))[0] ?? ''),
    async find(known) {
      for (const id of await findNew(known)) {
        const record = unwrapData(await fetchStrategy(id))
        // Any other strategy with that name belongs to the user, above all one that has already run.
        const isDraft = readOwnRunStatus(record) === 'draft'
        const isMade = [known.sent, body].some((sent) => hasSettings(record, sent, { isNew: true }))
        if (!isDraft || !isMade) continue
        if (JSON.stringify(known.sent) === JSON.stringify(body) || (await canTake(id, body))) return id
        // From here on, it is one that existed before.
        Object.assign(known, { ids: [...known.ids, id], sent: body })
      }
      return null
    },
  })
}

/** Saves the settings. False if the service refuses them for a strategy that exists. */
async function canTake(id: string, body: object): Promise<boolean> {
  try {
    await strategyApi.update(id, body)
    return true
  } catch (error) {
    if (isConflict(error)) return false
    // To go on looking wouldn't help, and the user has to know why.
    throw isRefusal(error) ? new UnansweredError(failureText(error)) : error
  }
}

/** The user's own strategies with that name. Rejects if the service doesn't say. */
export async function rowsNamed(name: string): Promise<object[]> {
  const rows = readList(await strategyApi.getMine({ page: 1, size: 50, keyword: name }))
  return rows.filter((row) => fieldsOf(row).line('name') === name) as object[]
}

export const idsNamed = async (name: string): Promise<string[]> =>
  (await rowsNamed(name)).map((row) => fieldsOf(row).id('id')).filter(Boolean)
