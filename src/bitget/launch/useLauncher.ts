import { computed, reactive, ref, toRef, watch, type Ref } from 'vue'
import { trackClick } from '@/api/analytics'
import { UnansweredError } from '@/api/sendForSure'
import { currentSession, getToken } from '@/api/session'
import { $tr } from '@/locale'
import { toast } from '@/platform/dialogs'
import { lateText } from '@/strategy/record/lateText'
import { useIsAway } from '@/ui/useIsAway'
import type { BitgetAccount } from '../account'
import { accountName, lookAtAccounts } from '../accounts'
import { useFormSending } from '../config/useFormSending'
import { describeBitgetError } from '../errors'
import { obstacleOn } from '../obstacles'
import type { PlazaStrategy } from '../plaza/plazaStrategy'
import { whileLaunching } from './busyLaunches'
import { launchOnce, type LaunchBody, type LaunchResult } from './launchOnce'
import { buildLaunchPayload } from './launchPayload'
import { followLostLaunch, tellLaunch } from './tellLaunch'
import { useLaunchAccount } from './useLaunchAccount'
import type { LaunchSettings } from './useLaunchForm'

/** A launch, from the last tap in the wizard to its result. `show`: whether the wizard is open. */
export function useLauncher(
  { id: strategyId, title }: Pick<PlazaStrategy, 'id' | 'title'>,
  settings: LaunchSettings,
  show: Ref<boolean>,
) {
  const { form } = settings
  const place = useLaunchAccount()
  const isOtherPage = useIsAway()
  /** Then he hears in a message what has come of it. */
  const isAway = () => !show.value || isOtherPage()

  const sending = useFormSending(form, show, {
    calledOff: 'bg_start_called_off',
    follow: (body: LaunchBody) => followLostLaunch({ strategyId, body }, title),
  })
  /** Why nothing has started at the last tap, or that nobody knows. */
  const problem = ref('')
  /** Nothing was sent, because the strategy isn't as the user had seen it. */
  const isChanged = ref(false)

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
    if (sending.busy) return
    if (obstacle.value || !place.account) {
      problem.value = obstacle.value?.text ?? 'bg_launch_wait'
      return
    }
    const account = await place.agreeOn(starts.value)
    if (!account || sending.busy) return
    sending.begin()
    problem.value = ''
    const result = await launchOn(account)
    sending.busy = false
    if (!result) return void sending.followIfClosed()
    void tellLaunch(result, isAway() ? title : '')
    form.forget()
    show.value = false
  }

  /** Without a result, the wizard says why, unless the user has called it off. */
  async function launchOn(account: BitgetAccount): Promise<LaunchResult | undefined> {
    const session = currentSession()
    const body = bodyFor(account)
    trackClick('bitget_launch', { id: strategyId, mode: starts.value ? 'start' : 'create' })
    try {
      const { isAsSeen } = settings
      const { attempt, lost } = sending
      const steps = () => launchOnce({ strategyId, body, isAsSeen, isLost: lost !== null, attempt })
      const result = await whileLaunching(strategyId, () => attempt.run(steps()))
      if (result === undefined) return undefined
      sending.lost = null
      isChanged.value = !result
      return result && session === currentSession() ? result : undefined
    } catch (error) {
      sending.lost = error instanceof UnansweredError && session === currentSession() ? body : null
      form.outlives = sending.lost !== null || !show.value
      problem.value = await explain(error, account)
      if (session === currentSession() && getToken() && isAway()) toast(lateText(title, problem.value))
      return undefined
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

  async function explain(error: unknown, account: BitgetAccount): Promise<string> {
    if (!sending.lost) await lookAtAccounts()
    return obstacleOn(account.credentialId) === 'unbound'
      ? $tr('bg_launch_unbound', { account: accountName(account) })
      : describeBitgetError(error, $tr('mine_index_pages_bitgetLaunchFailed'))
  }

  return reactive({
    account: computed(() => place.account),
    starts,
    obstacle,
    busy: toRef(sending, 'busy'),
    problem,
    isChanged,
    isSettled,
    launch,
  })
}
