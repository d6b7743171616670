import { readonly, ref } from 'vue'

/**
 * Whether WEEX has ended the user's authorisation. Any call that involves WEEX may find out. It stays so until the
 * user authorises the app again.
 */
const ended = ref(false)
export const isWeexAuthEnded = readonly(ended)

let turn = 0

/** The user has authorised the app again, or has signed out: what earlier calls find out no longer matters. */
export function renewWeexAuth(): void {
  turn++
  ended.value = false
}

/** Call it before a call, and the returned function if WEEX refuses that call. */
export function expectWeexRefusal(): () => void {
  const asked = turn
  return () => {
    if (asked === turn) ended.value = true
  }
}
