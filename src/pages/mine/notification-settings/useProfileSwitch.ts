import { computed, ref } from 'vue'
import { useLogin } from '@/account/login'
import { showFailure } from '@/api/failure'
import { authApi, type ProfileChanges } from '@/api/auth'
import { readFlag } from '@/api/fields'

/**
 * A switch whose state the service keeps. It shows the new state while the service is told, and goes back if that
 * fails.
 */
export function useProfileSwitch(
  name: `notify_trade_${string}` & keyof ProfileChanges,
  { byDefault }: { byDefault: boolean },
) {
  const login = useLogin()
  const wanted = ref<boolean | null>(null)

  const on = computed({
    get: () => wanted.value ?? readFlag(login.profile[name]) ?? byDefault,
    set: (next) => void tell(next),
  })

  async function tell(next: boolean) {
    if (wanted.value !== null) return
    wanted.value = next
    const change = { [name]: next }
    try {
      await login.changeProfile(change, () => authApi.updateMe(change))
    } catch (error) {
      showFailure(error, 'mine_notification_settings_pages_text10')
    } finally {
      wanted.value = null
    }
  }

  return { on, saving: computed(() => wanted.value !== null) }
}
