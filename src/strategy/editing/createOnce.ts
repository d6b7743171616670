import { sendRemembered } from '@/session/sendRemembered'
import { fieldsOf } from '@/api/fields'
import { findList, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'

/**
 * Creates a strategy, and gives its id. Where the answer gets lost, now or at an earlier try, the strategy of that name
 * that has come since is it: then it takes the settings of this try, and there is no second one.
 */
export async function createOnce<Body extends { name?: string }>(body: Body): Promise<string> {
  const { name = '' } = body
  const findNew = async (before: string[]) =>
    (await idsNamed(name)).find((id) => !before.includes(id)) ?? null
  return sendRemembered('open-create', {
    what: name,
    look: () => idsNamed(name),
    send: async (before) => {
      const id = fieldsOf(unwrapData(await strategyApi.create(body))).id('id')
      return id || ((await findNew(before)) ?? '')
    },
    find: findNew,
    adopt: (id) => strategyApi.update(id, body),
  })
}

/** Rejects where the service doesn't say: without knowing, nothing is created. */
async function idsNamed(name: string): Promise<string[]> {
  const rows = findList(await strategyApi.getMine({ page: 1, size: 50, keyword: name }))
  if (!rows) throw new Error('no list of strategies')
  return rows.map((row) => fieldsOf(row)).flatMap((row) => (row.line('name') === name ? row.id('id') : []))
}
