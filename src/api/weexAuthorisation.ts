import { readonly, ref } from 'vue'

/**
 * Whether WEEX has ended the user's authorisation: any call that has to do with WEEX may hear of it. It stays so until
 * the user authorises the app anew.
 */
const ended = ref(false)
export const isWeexAuthEnded = readonly(ended)

let turn = 0

/** The user has authorised the app anew, or has left: what earlier calls hear concerns nobody any more. */
export function renewWeexAuth(): void {
  turn++
  ended.value = false
}

/** To be taken before a call, and run when WEEX refuses it. */
export function expectWeexRefusal(): () => void {
  const asked = turn
  return () => {
    if (asked === turn) ended.value = true
  }
}
