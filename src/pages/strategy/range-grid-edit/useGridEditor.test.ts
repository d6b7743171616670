import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, shallowReactive } from 'vue'
import { replaceUserInfo } from '@/session/userInfo'
import { emptyUserState } from '@/session/userState'
import { BusinessError, NetworkError } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { storeTokens } from '@/api/session'
import { dialogs } from '@/platform/dialogs'
import { redirect } from '@/platform/pages'
import { provideStartPopups } from '@/strategy/start/startPopups'
import type { Loaded } from '@/ui/useLoaded'
import { changeSymbol, loadGrid, type GridMode, type GridToEdit } from './gridToEdit'
import { useGridEditor } from './useGridEditor'

vi.mock('@/platform/pages')

/** The service, with one grid. */
const service = vi.hoisted(() => ({
  margin: '600',
  calls: [] as string[],
  answers: {} as Record<string, () => unknown>,
  serve: (method: string) => async (path: string, body: { profile?: { account: { margin: string } } }) => {
    const call = `${method} ${path.replace('/api/v1/', '')}`
    if (method !== 'GET') service.calls.push(call)
    if (method === 'PUT') service.margin = body.profile!.account.margin
    return { code: 0, data: service.answers[call]?.() ?? null }
  },
}))
vi.mock('@/api/client', async (original) => ({
  ...(await original<typeof import('@/api/client')>()),
  client: { get: service.serve('GET'), post: service.serve('POST'), put: service.serve('PUT') },
}))

const GRID = 'strategies/15/range-grid'
const CREATE = 'POST strategies/range-grid'

const record = () => ({
  profile: {
    account: { margin: service.margin },
    symbols: { BTCUSDT: { leverage: 5, rules: {}, instrument: { price_step: '0.1' } } },
  },
  config_hash: `hash of ${service.margin}`,
})
const row = {
  id: 15,
  name: 'Grid',
  engine: 'martingale',
  symbol: 'BTC/USDT',
  martingale_config: {},
  risk_level_override: 'low',
}

beforeEach(() => {
  emptyUserState()
  storeTokens('token', 'refresh')
  replaceUserInfo({ id: 7, strategy_guide_completed: true })
  service.margin = '600'
  service.calls = []
  service.answers = {
    [`GET ${GRID}`]: record,
    [`PUT ${GRID}`]: record,
    [`GET ${GRID}/readiness`]: () => ({ ready: true }),
    [`POST ${GRID}/start`]: () => ({ id: 15 }),
    [CREATE]: () => ({ strategy_id: 99, created: true }),
    'GET strategies/range-grid/defaults': () => ({ ...record(), supported_symbols: ['BTCUSDT'] }),
    'GET strategies/15': () => row,
    'GET exchange/accounts': () => [{ id: 1, exchange: 'WEEX', is_active: true }],
    'GET survey/status': () => ({ can_start_strategy: true }),
    'GET exchange/weex/usdt-balance': () => ({ available: '200', total_usdt: '200' }),
  }
})

let page: ReturnType<typeof mount>
afterEach(() => page.unmount())

async function openEditor(mode: GridMode) {
  const id = mode === 'create' ? '' : '15'
  const loaded = shallowReactive({
    data: (await loadGrid(mode, id))!,
    failed: false,
    reload: async () => void (loaded.data = (await loadGrid(mode, id))!),
  }) as unknown as Loaded<GridToEdit>
  let editor!: ReturnType<typeof useGridEditor>
  const Below = defineComponent(() => {
    editor = useGridEditor(mode, id, loaded)
    return () => null
  })
  page = mount(
    defineComponent({
      components: { Below },
      setup: () => void provideStartPopups(),
      template: '<Below />',
    }),
  )
  return editor
}

test('a save whose answer gets lost is found, and is no change from elsewhere', async () => {
  const { form, submit, isChanged, grid } = await openEditor('edit')
  service.answers[`PUT ${GRID}`] = () => {
    throw new NetworkError('no answer')
  }
  form['account.margin'] = '700'
  await submit()
  expect(dialogs.toast?.text).toBe('strategy_range_grid_saved')
  expect([isChanged.value, grid.value.hash]).toEqual([false, 'hash of 700'])
})

test('a save that arrives after it was told as failed is no change from elsewhere for the next one', async () => {
  const { form, submit, problem } = await openEditor('edit')
  const answers = [
    () => {
      service.margin = '600'
      throw new NetworkError('no answer')
    },
    () => {
      service.margin = '700'
      throw new BusinessError({ statusCode: 200, data: { code: 409, msg: 'Another version' } })
    },
    record,
  ]
  service.answers[`PUT ${GRID}`] = () => answers.shift()!()
  form['account.margin'] = '700'
  await quickly(submit)
  expect(problem.value).toContain('没有完成')
  form['account.margin'] = '800'
  await submit()
  expect([problem.value, service.margin]).toEqual(['', '800'])
})

test.each([
  ['only says yes', () => null],
  ['leaves out the profile', () => ({ config_hash: 'new' })],
  ['leaves out the hash', () => ({ profile: record().profile })],
  [
    'gets lost',
    () => {
      throw new NetworkError('no answer')
    },
  ],
])('a grid starts, changed or not, if the answer to its save %s', async (_, answer) => {
  service.answers[`PUT ${GRID}`] = answer
  const { submit, problem } = await openEditor('start')
  await submit()
  expect([problem.value, service.calls]).toEqual(['', [`PUT ${GRID}`, `POST ${GRID}/start`]])
  page.unmount()

  const again = await openEditor('start')
  again.form['account.margin'] = '700'
  await again.submit()
  expect([again.problem.value, service.calls.at(-1)]).toEqual(['', `POST ${GRID}/start`])
  expect([again.grid.value.hash, again.isChanged.value]).toEqual(['hash of 700', false])
})

test('a refused save starts nothing, even if it would have changed nothing', async () => {
  service.answers[`PUT ${GRID}`] = () => {
    throw new BusinessError({ statusCode: 200, data: { code: 400, msg: 'Not now' } })
  }
  const { submit } = await openEditor('start')
  await submit()
  expect([dialogs.toast?.text, service.calls]).toEqual(['Not now', [`PUT ${GRID}`]])
})

test('nothing starts with another budget than the page shows, even if the service stores its own', async () => {
  service.answers[`PUT ${GRID}`] = () => {
    service.margin = '500'
    return record()
  }
  const { form, submit, problem } = await openEditor('start')
  await submit()
  expect([service.calls, form['account.margin']]).toEqual([[`PUT ${GRID}`], '500'])
  expect(problem.value).toContain('margin')
  await submit()
  expect([service.calls.at(-1), problem.value]).toEqual([`POST ${GRID}/start`, ''])
})

test('the contract of a coin comes back with it', async () => {
  const { form, grid } = await openEditor('create')
  const step = 'symbols.BTCUSDT.instrument.price_step'
  expect(form[step]).toBe('0.1')
  changeSymbol(form, 'ETHUSDT', grid.value)
  expect(form[step]).toBe('')
  changeSymbol(form, 'BTCUSDT', grid.value)
  expect(form[step]).toBe('0.1')
})

test('two taps make one grid, and the page stays busy until it is left', async () => {
  const { submit, busy } = await openEditor('create')
  await Promise.all([submit(), submit()])
  await submit()
  expect(service.calls).toEqual([CREATE])
  expect(redirect).toHaveBeenCalledExactlyOnceWith(expect.any(String), { strategyId: '99' })
  expect(busy.value).toBe(true)
})

test('a grid whose answer got lost gets the settings that were changed since', async () => {
  service.answers['GET strategies/99'] = () => ({ ...row, id: 99, user_run_status: 'draft' })
  service.answers['GET strategies/99/range-grid'] = record
  service.answers['PUT strategies/99/range-grid'] = record
  const answer = service.answers[CREATE]!
  service.answers[CREATE] = () => {
    throw new NetworkError('no answer')
  }
  const { form, submit, problem } = await openEditor('create')
  await quickly(submit)
  expect(problem.value).not.toBe('')
  service.answers[CREATE] = answer
  service.calls = []
  form['account.margin'] = '300'
  await submit()
  expect(service.calls).toEqual([CREATE, 'PUT strategies/99/range-grid'])
  expect([problem.value, service.margin]).toEqual(['', '300'])
})

test('who leaves while his grid is made is not fetched back', async () => {
  vi.mocked(redirect).mockClear()
  const { submit } = await openEditor('create')
  const created = submit()
  page.unmount()
  await created
  expect(service.calls).toEqual([CREATE])
  expect(redirect).not.toHaveBeenCalled()
})

test('a start saves and starts; what the service still misses is told before either', async () => {
  service.answers[`GET ${GRID}/readiness`] = () => ({
    ready: false,
    blockers: ['exchange_account_missing', 'new_code'],
  })
  const { submit, busy } = await openEditor('start')
  const started = submit()
  const notice = await vi.waitUntil(() => dialogs.questions[0])
  expect(notice.options.content).toBe('还差以下条件：\n· 未绑定可用的交易所账户\n· new_code')
  notice.answer(true)
  await started
  expect([service.calls, busy.value]).toEqual([[], false])

  // Unless it is certainly not allowed, the service decides.
  service.answers[`GET ${GRID}/readiness`] = () => ({})
  await submit()
  expect(service.calls).toEqual([`PUT ${GRID}`, `POST ${GRID}/start`])
  expect(busy.value).toBe(true)
})
