/*
 * Ties the edit form of one instance to two things loaded beside it, the runtime options and the
 * account list. The record goes from `current` into the form through `show`, first when the form
 * is ready and later on a call from outside. Loaded options are handed to the form as they arrive,
 * and the account choices are worked out from the list and the form's own record.
 */
import { computed, reactive, ref, watch, type Ref } from 'vue'
import { bitgetApi } from '@/api/bitget'
import { useLoaded } from '@/ui/useLoaded'
import { bitgetAccounts } from '../accounts'
import { readRunOptions } from '../config/runOptions'
import { useConfigForm } from '../config/useConfigForm'
import { accountChoiceText } from '../obstacles'
import type { BitgetInstance } from './instance'

/** The settings of an instance while the user edits them. `current`: as the service last had it. */
export function useInstanceForm(current: Readonly<Ref<BitgetInstance>>) {
  const { id, isMartingale } = current.value
  const form = useConfigForm({ id, isLaunch: false, isMartingale })

  const isShown = ref(false)
  function show() {
    form.show(current.value.record)
    isShown.value = true
  }
  // `immediate` covers a form that is ready from the start, and `isShown` keeps a later change of
  // readiness from showing the record again.
  watch(
    () => form.isReady,
    (isReady) => isReady && !isShown.value && show(),
    { immediate: true },
  )

  function beginAnew() {
    form.beginAnew()
    show()
  }

  const options = useLoaded(async () => readRunOptions(await bitgetApi.getInstanceRuntimeOptions(id)), {
    about: () => current.value.symbol,
  })
  // Without data nothing is written, so options that the form already has stay.
  watch(
    () => options.data,
    (data) => data && (form.options = data),
  )

  const accounts = useLoaded(bitgetAccounts.get)
  /** The accounts that it can move to, and its own. Empty if there is nothing to choose. */
  const accountChoices = computed(() => {
    const own = form.own.credential_id
    const offered = (accounts.data ?? []).filter(
      ({ isActive, credentialId }) => isActive || credentialId === own,
    )
    // With own account 7, an offer of 7 alone gives an empty list, while 7 and 9 give both.
    const hasOther = offered.some(({ credentialId }) => credentialId !== own)
    return hasOther
      ? offered.map((account) => ({ value: account.credentialId, label: accountChoiceText(account) }))
      : []
  })

  return reactive({
    form,
    isShown,
    show,
    beginAnew,
    accountChoices,
    lacksOptions: computed(() => options.failed && !form.options),
    retryOptions: () => options.retry(),
  })
}
