import { shallowReactive, watch, type Ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { beginAttempt } from '@/session/attempt'
import { useIsLeft } from '@/ui/useLatest'
import type { ConfigForm } from './useConfigForm'

interface Ways<Sent> {
  /** Says that nothing was done. */
  calledOff: string
  /** Finds out what has come of something that got no answer, and tells the user. True if it was done. */
  follow: (lost: Sent) => Promise<boolean>
}

/**
 * A form on its way to the service. The user may close it meanwhile: as long as nothing was sent, that calls it off;
 * otherwise he hears what has come of it. `show`: whether the form is open.
 */
export function useFormSending<Sent extends object>(
  form: Pick<ConfigForm, 'outlives' | 'forget'>,
  show: Ref<boolean>,
  { calledOff, follow }: Ways<Sent>,
) {
  const isLeft = useIsLeft()

  const sending = shallowReactive({
    busy: false,
    attempt: beginAttempt(),
    /** What was sent, as long as nobody knows what has come of it. */
    lost: null as Sent | null,
    begin() {
      sending.busy = true
      sending.attempt = beginAttempt()
    },
    /** Call it at the end: in front of the form, the next tap finds out. */
    async followIfClosed(): Promise<void> {
      const { lost } = sending
      if (!lost || (show.value && !isLeft())) return
      sending.lost = null
      if (await follow(lost)) form.forget()
    },
  })

  watch(show, (isOpen) => {
    if (isOpen) return
    if (!sending.busy) return void sending.followIfClosed()
    // He may want to try again, with the same settings.
    form.outlives = true
    // An earlier one may have arrived all the same.
    if (sending.attempt.callOff() && !sending.lost) toast(calledOff)
  })

  return sending
}
