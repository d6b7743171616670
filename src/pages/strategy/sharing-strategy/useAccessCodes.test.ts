/*
 * Creates codes against a service whose list shows `TRV-` for every one, and checks that each new
 * code still reads whole after the reload that follows its creation. One run answers with an id;
 * in the other the key has to be found through the list.
 */
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { emptyUserState } from '@/session/userState'
import { useAccessCodes } from './useAccessCodes'

vi.mock('@/platform/pages')
vi.mock('@/api/strategy')

const terms = { duration_days: 30, max_uses: 0, code_label: '' }

test.each([
  ['with its id', (id: number, code: string) => ({ id, code })],
  ['alone', (_id: number, code: string) => code],
])('a new code that is given %s stays whole, though the list has only beginnings', async (_, answer) => {
  emptyUserState()
  const api = vi.mocked(strategyApi)
  const rows = [{ id: 1, prefix: 'TRV-' }]
  api.getAccessCodes.mockImplementation(async () => ({ code: 0, data: rows }))
  api.createAccessCode.mockImplementation(async () => {
    // Counted before the row goes in: one row gives id 2 and `TRV-CODE2`.
    const id = rows.length + 1
    rows.unshift({ id, prefix: 'TRV-' })
    return { code: 0, data: answer(id, `TRV-CODE${id}`) }
  })
  const { codes, create } = effectScope().run(() => useAccessCodes('7'))!
  const shown = () => codes.data?.map(({ id, code, known }) => [id, code, known])
  await vi.waitUntil(() => codes.data)

  await create(terms, ['1'])
  await vi.waitFor(() => expect(shown()?.[0]).toEqual(['2', 'TRV-CODE2', 'here']))
  // All rows begin alike, so only the keys in `before` tell that row 3 is the new one.
  await create(terms, ['1', '2'])
  await vi.waitFor(() =>
    expect(shown()).toEqual([
      ['3', 'TRV-CODE3', 'here'],
      ['2', 'TRV-CODE2', 'here'],
      ['1', 'TRV-', 'beginning'],
    ]),
  )
})
