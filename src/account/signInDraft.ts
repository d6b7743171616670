import { reactive } from 'vue'
import { openLoginPage } from '@/api/loginPage'

export type SignInMode = 'password' | 'sms' | 'oneclick'

/**
 * What the sign-in page shows as typed. Whoever has just registered or reset his password finds it filled in,
 * with one tap left. It is never stored, and goes with the page.
 */
export const signInDraft = reactive({ mode: 'password' as SignInMode, account: '', password: '' })

function fillSignIn(account: string, password: string): void {
  Object.assign(signInDraft, { mode: 'password', account, password })
}

export const forgetSignInDraft = () => fillSignIn('', '')

export function openFilledSignIn(account: string, password: string): Promise<void> {
  fillSignIn(account, password)
  return openLoginPage({ replace: true })
}
