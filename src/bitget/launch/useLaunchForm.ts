import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { bitgetApi } from '@/api/bitget'
import { $tr } from '@/locale'
import { useLoaded } from '@/ui/useLoaded'
import { positionActionsOf } from '../config/form'
import { readRunOptions } from '../config/runOptions'
import { useConfigForm } from '../config/useConfigForm'
import { describeBitgetError } from '../errors'
import type { PlazaStrategy } from '../plaza/plazaStrategy'
import { noteUnlisted } from '../plaza/unlisted'

/** In ms. Users who type "125" don't mean 1 and 12. */
const TYPING_MS = 500

/**
 * The settings of a launch. The strategy's own settings depend on coin and leverage, so they are loaded again when one
 * of these changes, and anything that the user hasn't changed follows.
 */
export function useLaunchForm(strategy: PlazaStrategy) {
  const { id, symbol, timeframe, isMartingale } = strategy
  const form = useConfigForm({ id, isLaunch: true, isMartingale })
  if (!form.isResumed) form.set({ symbol, timeframe })

  /** The user's choice; "" means the strategy's own. After a reload, it is the one that the settings are for. */
  const leverage = ref(form.values.leverage === form.own.leverage ? (form.own.leverage ?? '') : '')
  const isTyping = ref(false)
  const problem = ref('')

  async function fetchOptions() {
    problem.value = ''
    try {
      const query = { symbol: form.values.symbol, leverage: Number(leverage.value) || undefined }
      const reply = await bitgetApi.getStrategyRuntimeOptions(strategy.id, query)
      const options = readRunOptions(reply)
      if (!options?.defaults) throw new Error($tr('bg_launch_no_defaults'))
      return options
    } catch (error) {
      noteUnlisted(strategy.id, error)
      problem.value = describeBitgetError(error, $tr('bg_launch_no_options'))
      throw error
    }
  }
  const options = useLoaded(fetchOptions, { about: () => `${form.values.symbol} ${leverage.value}` })

  watch(
    () => options.data,
    (data) => {
      if (!data?.defaults) return
      form.options = data
      form.show(data.defaults, {
        symbol: form.values.symbol || data.symbol,
        timeframe: form.values.timeframe || data.timeframe,
      })
      // Too much for the last coin may be right for this one.
      if (!isTyping.value && !isAskedAbout()) askAbout()
    },
  )

  /** Whether the settings on screen are for the leverage that was last asked about. */
  const isAskedAbout = () => (form.values.leverage ?? '') === (leverage.value || (form.own.leverage ?? ''))

  const isWrong = () => form.mistakes.some(({ key }) => key === 'leverage')

  let timer: ReturnType<typeof setTimeout> | undefined
  watch(
    () => form.values.leverage,
    () => {
      clearTimeout(timer)
      isTyping.value = !isAskedAbout() && !isWrong()
      if (isTyping.value) timer = setTimeout(askAbout, TYPING_MS)
    },
  )
  onScopeDispose(() => clearTimeout(timer))

  function askAbout() {
    isTyping.value = false
    if (!isWrong()) leverage.value = form.values.leverage?.trim() ?? ''
  }

  function beginAnew() {
    form.options = null
    form.beginAnew({ symbol, timeframe })
    leverage.value = ''
    void options.reload({ clear: true })
  }

  /**
   * Whether the strategy's position actions are still those on screen. If not, all of its settings show anew. Rejects
   * if the service doesn't say.
   */
  async function isAsSeen(): Promise<boolean> {
    const now = await fetchOptions()
    const [actions, seen] = [now.defaults ?? {}, form.record].map(positionActionsOf)
    if (JSON.stringify(actions) === JSON.stringify(seen)) return true
    options.data = now
    return false
  }

  return reactive({
    form,
    isAsSeen,
    beginAnew,
    problem: computed(() => (options.failed ? problem.value : '')),
    retry: () => options.retry(),
    /** Whether the settings on screen are for this coin and leverage. */
    isSettled: computed(() => options.data !== null && !options.loading && !isTyping.value),
  })
}

export type LaunchSettings = ReturnType<typeof useLaunchForm>
