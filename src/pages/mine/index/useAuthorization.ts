import { computed, reactive } from 'vue'
import { bitgetAuthorizations } from '@/bitget/accounts'
import { isAuthorizationUsable, pickAuthorization } from '@/bitget/authorization'

/** The authorisation that counts for an account, as last answered. */
export function useAuthorization(credentialId: () => string) {
  const all = bitgetAuthorizations.answer
  const record = computed(() => all.value && pickAuthorization(all.value, credentialId()))
  return reactive({
    record,
    /** Null while nobody knows. */
    isUsable: computed(() => all.value && isAuthorizationUsable(record.value)),
  })
}
