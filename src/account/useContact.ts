import { reactive, watch } from 'vue'
import type { Choice } from '@/ui/choice'
import {
  CN_AREA_CODE,
  CN_MOBILE_PATTERN,
  joinPhoneNumber,
  phoneAsAccount,
  validatePhoneNumber,
} from './phone'
import { signInDraft } from './signInDraft'
import type { Contact } from './verificationCode'

export type ContactKind = 'phone' | 'email'

export const CONTACT_KINDS: Choice<ContactKind>[] = [
  { value: 'phone', label: 'login_index_pages_text13' },
  { value: 'email', label: 'forgot_password_index_pages_text5' },
]

export interface TypedContact {
  kind: ContactKind
  areaCode: string
  phone: string
  email: string
  code: string
}

/**
 * A phone number or an e-mail address with the code that was sent there, for `ContactFields`. Users who have just
 * tried to sign in needn't type theirs again. `only` means that there is no choice between the two.
 */
export function useContact(only?: ContactKind) {
  const account = only ? '' : signInDraft.account
  const isEmail = account.includes('@')
  const typed = reactive<TypedContact>({
    kind: only ?? (isEmail ? 'email' : 'phone'),
    areaCode: CN_AREA_CODE,
    phone: CN_MOBILE_PATTERN.test(account) ? account : '',
    email: isEmail ? account : '',
    code: '',
  })
  const isPhone = () => typed.kind === 'phone'

  // A code only works for the address to which it was sent.
  watch(isPhone, () => (typed.code = ''))

  const rules = {
    contact() {
      if (isPhone()) return validatePhoneNumber(typed.areaCode, typed.phone)
      return typed.email ? '' : 'register_index_pages_text27'
    },
    code() {
      if (typed.code) return ''
      return isPhone() ? 'login_index_pages_text59' : 'register_index_pages_text31'
    },
  }

  const contact = (): Contact =>
    isPhone() ? { phone: joinPhoneNumber(typed.areaCode, typed.phone) } : { email: typed.email }

  /** The name with which the user signs in. */
  const accountName = () =>
    isPhone() ? phoneAsAccount(joinPhoneNumber(typed.areaCode, typed.phone)) : typed.email

  return { typed, rules, contact, accountName }
}
