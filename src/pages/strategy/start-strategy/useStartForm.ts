import { computed, onScopeDispose, reactive, ref, watchEffect } from 'vue'
import { getToken } from '@/api/session'
import { takeSharedRisk } from '@/strategy/access/sharedRisk'
import { fieldLocks, type FieldLocks } from '@/strategy/settings/fields/fieldLocks'
import { normalizeStrategyForm, type StrategyConfigForm } from '@/strategy/settings/form'
import type { GridRange } from '@/strategy/settings/formRules'
import type { StartSettings } from '@/strategy/start/loadStartSettings'
import { forgetStartDraft, keepStartDraft, readStartDraft } from '@/strategy/start/startDraft'

/**
 * What the user sets a strategy up with: its own settings at first, then his. A later answer of the service changes
 * nothing of it.
 */
export function useStartForm(strategyId: string, settings: () => StartSettings) {
  const locks = computed(() => fieldLocks(normalizeStrategyForm(settings().row).lockedFields))
  const draft = readStartDraft(strategyId)

  const config = reactive<StrategyConfigForm>({
    ...settings().form,
    ...(draft && withoutLocked(draft.config, locks.value)),
  })
  const range = reactive<GridRange>({ upperPrice: '', lowerPrice: '', gridCount: '', ...draft?.range })
  const step = ref(draft?.step ?? 0)
  /** The tick may have been given in the confirmation before: then nobody asks for it again. */
  const hasAccepted = takeSharedRisk(strategyId) || (draft?.acceptsSharedRisk ?? false)
  const acceptsSharedRisk = ref(hasAccepted)

  watchEffect(() =>
    keepStartDraft({
      strategyId,
      step: step.value,
      config: { ...config },
      range: { ...range },
      acceptsSharedRisk: acceptsSharedRisk.value,
    }),
  )
  // Who leaves begins anew the next time, unless it was his login that ran out.
  onScopeDispose(() => {
    if (getToken()) forgetStartDraft()
  })

  return { config, range, step, locks, acceptsSharedRisk, hasAccepted }
}

/** The author may have locked a field since. */
const withoutLocked = (config: StrategyConfigForm, locks: FieldLocks): Partial<StrategyConfigForm> =>
  Object.fromEntries(Object.entries(config).filter(([name]) => !locks[name as keyof FieldLocks]))
