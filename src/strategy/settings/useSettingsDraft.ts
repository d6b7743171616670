import { computed, ref, watch } from 'vue'
import { useEditedForm } from '@/session/useEditedForm'
import type { PagePath } from '@/platform/pageTable'
import { withCoin } from './coinAmount'
import { differingSettings, settingLabels, type SettingName } from './differingSettings'
import { fieldLocks, lockedOf } from './fields/fieldLocks'
import type { StrategyConfigForm } from './form'
import { hasOrderPercent } from './orderSize'

/** Settings in steps. The current step is one of the fields. */
export interface SteppedForm extends StrategyConfigForm {
  step: number
}

export interface SettingsNews {
  news: SettingName[]
  /** Some of the user's changes are no longer possible. `DraftNotices` says so. */
  hasLost: boolean
}

interface SettingsSource<Form> {
  form: Form
  /** As the user knows it from before: see `useEditedForm`. */
  known?: Form
  lockedFields?: readonly string[]
}

/**
 * A strategy's settings while the user changes them, over several visits if necessary. `DraftNotices` says what has
 * been kept, and what the platform has locked since: locked fields return to their old value.
 */
export function useSettingsDraft<Form extends SteppedForm>(
  page: PagePath,
  subject: string,
  empty: () => Form,
  source: () => SettingsSource<Form>,
) {
  const edited = useEditedForm(page, subject, empty, withCoin, differingSettings)
  const { form, record, changes, isResumed, overtaken, show, undo, markSaved } = edited
  const locks = computed(() => fieldLocks(source().lockedFields, source().form.order))
  const hasLost = ref(false)

  /** The amount for a share of the balance changes by itself. */
  const ownChanges = computed(() => {
    const { order, ...others } = changes.value
    const before = record.value?.order
    const isSameShare =
      hasOrderPercent(order?.percent) && order?.mode === before?.mode && order?.percent === before?.percent
    return isSameShare ? (others as Partial<Form>) : changes.value
  })

  watch(
    source,
    ({ form: loaded, known }) => {
      show(loaded, known)
      const locked = lockedOf(locks.value, ownChanges.value, loaded)
      undo(locked)
      if (locked.length) hasLost.value = true
    },
    { immediate: true },
  )

  const isChanged = computed(() => Object.keys(ownChanges.value).some((name) => name !== 'step'))

  isResumed.value = isChanged.value
  if (!isChanged.value) form.step = 0

  /** See `useEditedForm`. What a share of the balance comes to is no news. */
  const takeNews = () => edited.takeNews() as SettingName[]

  /** For right before a save: reads the strategy again. What was changed or locked elsewhere, the user sees first. */
  async function findNews(loaded: Parameters<typeof edited.findNews>[0]): Promise<SettingsNews> {
    hasLost.value = false
    const news = (await edited.findNews(loaded)) as SettingName[]
    return { news, hasLost: hasLost.value }
  }

  const notices = computed(() => ({
    isResumed: isResumed.value && isChanged.value,
    overtaken: settingLabels(overtaken.value as SettingName[]),
    hasLost: hasLost.value,
  }))
  return { form, record, changes, locks, notices, takeNews, findNews, undo, markSaved }
}
