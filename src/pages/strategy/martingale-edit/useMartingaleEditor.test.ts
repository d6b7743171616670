import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, shallowReactive } from 'vue'
import { replaceUserInfo } from '@/session/userInfo'
import { emptyUserState } from '@/session/userState'
import { NetworkError } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { storeTokens } from '@/api/session'
import { dialogs } from '@/platform/dialogs'
import { goBackOrHome } from '@/platform/pages'
import { provideStartPopups, type StartPopups } from '@/strategy/start/startPopups'
import type { Loaded } from '@/ui/useLoaded'
import { loadMartingale, type EditMode, type MartingaleToEdit } from './martingaleToEdit'
import { useMartingaleEditor } from './useMartingaleEditor'

vi.mock('@/platform/pages')

/** The service, with one martingale. */
const service = vi.hoisted(() => ({
  row: {} as Record<string, unknown>,
  calls: [] as string[],
  answers: {} as Record<string, unknown>,
  /** Replaces its answer to a save. */
  failure: null as Error | null,
  serve: (method: string) => async (path: string, body: object) => {
    const call = `${method} ${path.replace('/api/v1/', '')}`
    if (method !== 'GET') service.calls.push(call)
    if (method === 'PUT') Object.assign(service.row, body)
    if (method === 'PUT' && service.failure) throw service.failure
    return { code: 0, data: service.answers[call] ?? (path.endsWith('/15') ? { ...service.row } : null) }
  },
}))
vi.mock('@/api/client', async (original) => ({
  ...(await original<typeof import('@/api/client')>()),
  client: { get: service.serve('GET'), post: service.serve('POST'), put: service.serve('PUT') },
}))

beforeEach(() => {
  emptyUserState()
  storeTokens('token', 'refresh')
  replaceUserInfo({ id: 7, strategy_guide_completed: true })
  service.calls = []
  service.failure = null
  service.answers = {
    'GET exchange/accounts': [{ id: 1, exchange: 'WEEX', is_active: true }],
    'GET survey/status': { can_start_strategy: true },
    'GET exchange/weex/usdt-balance': { available: '200' },
    'POST strategies/15/start': { id: 15 },
    'GET strategies/': [],
  }
  service.row = {
    id: 15,
    name: 'Ladder',
    engine: 'martingale',
    symbol: 'BTC/USDT',
    leverage: 5,
    risk_level_override: 'low',
    martingale_config: {
      funding: { mode: 'fixed_usdt' },
      batch_generation: { costs: [10, 20] },
      add_thresholds_pct: [3],
      take_profit_pct: 30,
      stop_loss_pct: 5,
    },
  }
})

let page: ReturnType<typeof mount>
afterEach(() => page.unmount())

async function openEditor(mode: EditMode) {
  const load = () => loadMartingale(mode, '15', '')
  const reload = async () => void (loaded.data = await load())
  const loaded = shallowReactive({ data: await load(), reload }) as unknown as Loaded<MartingaleToEdit>
  let editor!: ReturnType<typeof useMartingaleEditor>
  let popups!: StartPopups
  const Below = defineComponent(() => {
    editor = useMartingaleEditor(mode, '15', loaded)
    return () => null
  })
  const setup = () => void (popups = provideStartPopups())
  page = mount(defineComponent({ components: { Below }, setup, template: '<Below />' }))
  return { ...editor, popups }
}

test('a save whose answer gets lost is found, and leaves the page once', async () => {
  const { form, submit, busy } = await openEditor('edit')
  service.failure = new NetworkError('no answer')
  form.steps.fixed_usdt[1]!.cost = '22.50'
  await Promise.all([submit(), submit()])
  expect(service.calls).toEqual(['PUT strategies/15'])
  expect(dialogs.toast?.icon).toBe('success')
  expect(goBackOrHome).toHaveBeenCalledOnce()
  expect(busy.value).toBe(true)
})

test('what the save leaves stopped is started, and a failure lets the user try again', async () => {
  const { submit, busy, popups } = await openEditor('start')
  service.answers['GET exchange/weex/usdt-balance'] = { available: '0' }
  const started = submit()
  const notice = await vi.waitUntil(() => dialogs.questions[0])
  notice.answer(true)
  await started
  expect([service.calls, busy.value]).toEqual([[], false])

  service.answers['GET exchange/weex/usdt-balance'] = { available: '200' }
  await quickly(() => Promise.all([submit(), submit()]))
  expect(service.calls).toEqual(['PUT strategies/15', 'POST strategies/15/start'])
  expect([busy.value, popups.succeeded.value]).toEqual([true, true])
})

test('nothing starts with another coin than the page shows', async () => {
  const { submit, problem, strategy } = await openEditor('start')
  service.row = { ...service.row, symbol: 'DOGE/USDT' }
  await submit()
  expect([service.calls, problem.value]).toEqual([[], expect.stringContaining('交易对')])
  expect(strategy.value.settings.form.symbol).toBe('DOGE/USDT')
  await submit()
  expect(service.calls).toEqual(['PUT strategies/15', 'POST strategies/15/start'])
})
