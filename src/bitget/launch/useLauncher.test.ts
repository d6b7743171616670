/*
 * Runs launches from tap to result against a mocked service. openWizard mounts a page that renders
 * nothing but hosts useLaunchForm and useLauncher, and each test then decides when the service
 * answers or fails and whether the user closes the wizard or leaves the page meanwhile. Checked is
 * what the user would notice: the problem text, the toast, whether the strategy still counts as
 * launching, and whether the settings stay stored.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, nextTick, ref } from 'vue'
import { bitgetApi } from '@/api/bitget'
import { NetworkError } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { storeTokens } from '@/api/session'
import { dialogs, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { emptyUserState } from '@/session/userState'
import { readPlazaStrategy } from '../plaza/plazaStrategy'
import { isLaunching } from './busyLaunches'
import { useLauncher } from './useLauncher'
import { useLaunchForm, type LaunchSettings } from './useLaunchForm'

vi.mock('@/api/bitget')
vi.mock('@/platform/pages')
const api = vi.mocked(bitgetApi)

const lost = new NetworkError('no answer')
const options = {
  symbols: ['BTCUSDT'],
  timeframes: ['15m'],
  default_config: { values: { symbol: 'BTCUSDT', leverage: 5, sizing_mode: 'quantity', fixed_qty: '0.1' } },
}

let page: ReturnType<typeof mount>
beforeEach(() => {
  // A test leaves its replies behind, such as the detail request that keeps failing after the
  // first one, so the defaults below are set anew each time.
  vi.resetAllMocks()
  emptyUserState()
  storeTokens('token', 'refresh')
  api.getAccounts.mockResolvedValue({ data: { items: [{ credential_id: 7, is_active: true }] } })
  api.getStrategyRuntimeOptions.mockResolvedValue({ data: options })
  api.getStrategyPlazaDetail.mockResolvedValue({ data: { bg_strategy_id: 's1', user_run_status: null } })
})
afterEach(() => page.unmount())

async function openWizard() {
  const strategy = readPlazaStrategy({
    bg_strategy_id: 's1',
    name: 'Mine',
    symbol: 'BTCUSDT',
    timeframe: '15m',
  })
  const show = ref(true)
  let launcher!: ReturnType<typeof useLauncher>
  let settings!: LaunchSettings
  page = mount(
    defineComponent(() => {
      settings = useLaunchForm(strategy)
      launcher = useLauncher(strategy, settings, show)
      return () => null
    }),
  )
  // launch() gives up early without an account, and the form takes its values from the options
  // reply, so both have to be there before a test taps.
  await vi.waitUntil(() => launcher.account && launcher.isSettled())
  return { launcher, settings, show }
}

test('while the line is down, no tap says that nothing was started', async () => {
  const { launcher } = await openWizard()
  api.launchStrategy.mockImplementation(async () => {
    // The detail request still works before the launch and fails from then on, so neither reply
    // can tell what became of the launch.
    api.getStrategyPlazaDetail.mockRejectedValue(lost)
    throw lost
  })
  for (const tap of ['first', 'second']) {
    await quickly(launcher.launch)
    expect([tap, launcher.problem]).toEqual([tap, expect.stringContaining('“确认启动”没有收到回复')])
  }
  // Two taps, one request: the first may have reached the service, so the second must not send
  // another.
  expect(api.launchStrategy).toHaveBeenCalledTimes(1)
})

test('who closes the wizard before anything was sent has called the launch off', async () => {
  const { launcher, show } = await openWizard()
  const detail = await api.getStrategyPlazaDetail('s1')
  let answer!: () => void
  // Holds the launch at the step before anything is sent, until answer() is called.
  api.getStrategyPlazaDetail.mockImplementation(() => new Promise((end) => (answer = () => end(detail))))
  const launched = launcher.launch()
  await vi.waitUntil(() => isLaunching('s1'))
  show.value = false
  // This resolves while the detail request is still open, so closing the wizard must end the
  // launch without waiting for the service.
  await launched
  expect([dialogs.toast?.text, isLaunching('s1')]).toEqual(['bg_start_called_off', false])
  answer()
  // Lets the promises that wait for the late reply run first; a launch set off by it would
  // otherwise go unnoticed.
  await new Promise((resolve) => setTimeout(resolve))
  expect(api.launchStrategy).not.toHaveBeenCalled()
})

const isKept = () => storage.get('bitget-settings:launch-s1') !== undefined

test('what was sent is not called off: its card stays busy until its result is known and told', async () => {
  const { launcher, settings, show } = await openWizard()
  settings.form.set({ note: 'mine' })
  let answer!: () => void
  const done = { data: { start: { ok: true }, instance: { instance_id: 'i1' } } }
  api.launchStrategy.mockImplementation(() => new Promise((end) => (answer = () => end(done))))
  const launched = launcher.launch()
  await vi.waitUntil(() => api.launchStrategy.mock.calls.length)
  show.value = false
  // Watchers of `show` get to run while the page is still mounted.
  await nextTick()
  page.unmount()
  expect([isLaunching('s1'), isKept()]).toEqual([true, true])
  answer()
  await launched
  expect(dialogs.toast?.text).toBe('「Mine」：已启用，即将开始运行')
  // The result ends the busy state, and form.forget() drops the stored settings.
  expect([isLaunching('s1'), isKept()]).toEqual([false, false])
})

test('who has left the page with the wizard open hears what has come of a lost launch, too', async () => {
  // The test before this one ends with the very toast expected here, so a leftover would pass for
  // a new one.
  toast('nothing')
  const { launcher } = await openWizard()
  const runs = { data: { bg_strategy_id: 's1', user_run_status: 'active' } }
  api.launchStrategy.mockImplementation(async () => {
    page.unmount()
    // For 30 seconds the detail request fails as well; after that it reports the strategy as
    // active, which settles the question.
    const back = Date.now() + 30_000
    api.getStrategyPlazaDetail.mockImplementation(async () => {
      if (Date.now() < back) throw lost
      return runs
    })
    throw lost
  })
  await quickly(async () => {
    await launcher.launch()
    // launch() ends without a result here, while the follow-up goes on by itself; the strategy
    // counts as launching until that is over.
    while (isLaunching('s1')) await new Promise((resolve) => setTimeout(resolve, 100))
  })
  expect(dialogs.toast?.text).toBe('「Mine」：已启用，即将开始运行')
})
