import { reactive } from 'vue'
import { openLoginPage } from '@/api/loginPage'

export type SignInMode = 'password' | 'sms' | 'oneclick'

/**
 * The text in the fields of the sign-in page. Users who have just registered or reset their password find it filled
 * in, and only have to tap once. It is never stored, and is gone when the page closes.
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
