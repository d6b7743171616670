import { reactive } from 'vue'
import { authApi } from '@/api/auth'
import { sendOrFind } from '@/api/lostAnswer'

const SHORTEST = 6
const LONGEST = 20

/** A password to be set, typed twice, and what is wrong with it. */
export function useNewPassword() {
  const typed = reactive({ password: '', confirmation: '' })

  const rules = {
    password() {
      if (!typed.password) return 'login_index_pages_text55'
      if (typed.password.length < SHORTEST) return 'mine_change_password_pages_text7'
      return typed.password.length > LONGEST ? 'set_password_index_pages_text13' : ''
    },
    confirmation() {
      if (!typed.confirmation) return 'register_index_pages_text25'
      return typed.confirmation === typed.password ? '' : 'register_index_pages_text33'
    },
  }

  return { typed, rules }
}

/** Sends a new password. If the answer is lost, signing in with it shows whether it counts. */
export const sendPassword = (username: string, password: string, send: () => Promise<unknown>) =>
  sendOrFind(send, () => authApi.login({ username, password }))
