import { reactive } from 'vue'

export type SignInMode = 'password' | 'sms' | 'oneclick'

/**
 * What the sign-in page shows as typed. Whoever has just registered or reset his password finds it filled in,
 * with one tap left. It is never stored, and goes with the page.
 */
export const signInDraft = reactive({ mode: 'password' as SignInMode, account: '', password: '' })

export function prefillSignIn(account: string, password: string): void {
  Object.assign(signInDraft, { mode: 'password', account, password })
}
