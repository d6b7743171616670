import { computed, reactive, ref, watch } from 'vue'
import { trackClick } from '@/api/analytics'
import { UnansweredError } from '@/api/sendForSure'
import { currentSession, getToken } from '@/api/session'
import { $tr } from '@/locale'
import { toast } from '@/platform/dialogs'
import { useIsAway } from '@/ui/useIsAway'
import type { BitgetAccount } from '../account'
import { accountName, lookAtAccounts } from '../accounts'
import { describeBitgetError } from '../errors'
import { obstacleOn } from '../obstacles'
import { launchOnce, type LaunchBody } from './launchOnce'
import { buildLaunchPayload } from './launchPayload'
import { followLostLaunch, tellLaunch } from './tellLaunch'
import { useLaunchAccount } from './useLaunchAccount'
import type { LaunchSettings } from './useLaunchForm'

/** A launch, from the last tap in the wizard to its result. `close` closes the wizard. */
export function useLauncher(strategyId: string, settings: LaunchSettings, close: () => void) {
  const { form } = settings
  const place = useLaunchAccount()
  const isAway = useIsAway()

  const busy = ref(false)
  /** Why nothing has started at the last tap, or that nobody knows. */
  const problem = ref('')
  /** Nothing was sent, because the strategy isn't as the user had seen it. */
  const isChanged = ref(false)
  /** What was sent, as long as nobody knows what has come of it. */
  let lost: LaunchBody | null = null

  const starts = computed(() => form.values.auto_start !== 'false')

  /** What prevents a launch, whatever the settings, and what the user can do about it. */
  const obstacle = computed(() => {
    const text = settings.problem
    return text ? { text, action: '重试', act: settings.retry } : place.obstacle
  })

  // What the user was told at an earlier tap is no longer true.
  watch([() => obstacle.value?.text, () => settings.isSettled], () => (problem.value = ''))

  /** Whether everything that a new coin or leverage changes is loaded and on screen. If not, `problem` says so. */
  function isSettled(): boolean {
    if (settings.isSettled && !settings.problem) return true
    problem.value = settings.problem || 'bg_launch_wait'
    return false
  }

  async function launch(): Promise<void> {
    if (busy.value) return
    if (obstacle.value || !place.account) {
      problem.value = obstacle.value?.text ?? 'bg_launch_wait'
      return
    }
    const account = await place.agreeOn(starts.value)
    if (!account || busy.value) return
    busy.value = true
    problem.value = ''
    await launchOn(account)
    busy.value = false
  }

  async function launchOn(account: BitgetAccount): Promise<void> {
    const session = currentSession()
    const body = bodyFor(account)
    trackClick('bitget_launch', { id: strategyId, mode: starts.value ? 'start' : 'create' })
    try {
      const { isAsSeen } = settings
      const result = await launchOnce({ strategyId, body, isAsSeen, isLost: lost !== null })
      noteLost(null)
      isChanged.value = !result
      if (!result || session !== currentSession()) return
      close()
      void tellLaunch(result, isAway())
    } catch (error) {
      noteLost(error instanceof UnansweredError ? body : null)
      problem.value = await explain(error, account)
      if (session === currentSession() && getToken() && isAway()) toast(problem.value)
    }
  }

  const bodyFor = ({ credentialId }: BitgetAccount) =>
    buildLaunchPayload({
      credentialId,
      autoStart: starts.value,
      symbol: form.values.symbol ?? '',
      timeframe: form.values.timeframe ?? '',
      values: form.inForce,
      defaults: form.record,
      namesActions: form.options?.isScattered,
    })

  function noteLost(body: LaunchBody | null) {
    lost = body
    form.isLost = body !== null
  }

  async function explain(error: unknown, account: BitgetAccount): Promise<string> {
    if (!lost) await lookAtAccounts()
    return obstacleOn(account.credentialId) === 'unbound'
      ? $tr('bg_launch_unbound', { account: accountName(account) })
      : describeBitgetError(error, $tr('mine_index_pages_bitgetLaunchFailed'))
  }

  /** The wizard is closed. */
  function leave(): void {
    if (lost) void followLostLaunch({ strategyId, body: lost })
    lost = null
  }

  return reactive({
    account: computed(() => place.account),
    starts,
    obstacle,
    busy,
    problem,
    isChanged,
    isSettled,
    launch,
    leave,
  })
}
