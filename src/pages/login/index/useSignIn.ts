import { routeAfterSignIn } from '@/account/afterSignIn'
import { loginFault } from '@/api/session'
import { confirm } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import type { Profile } from '@/session/userInfo'
import { useSubmission } from '@/session/useSubmission'
import { useLatest } from '@/ui/useLatest'

/** Signs in and goes on. Users who have left the page in the meantime stay where they are, signed in. */
export function useSignIn(fallback: string) {
  const { sending, problem, submit } = useSubmission(fallback)
  const latest = useLatest()
  // Users who come back may have another password by now.
  usePage().onShow(() => (problem.value = ''))

  const enter = (signIn: () => Promise<Profile>) =>
    submit(async () => {
      const here = latest()
      const user = await signIn()
      const fault = loginFault()
      if (fault)
        await confirm({ title: 'login_not_kept', content: `login_not_kept_${fault}`, showCancel: false })
      if (here()) await routeAfterSignIn(user)
    })

  return { sending, problem, enter }
}
