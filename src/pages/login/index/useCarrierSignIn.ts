import { onScopeDispose, ref } from 'vue'
import { getCarrierAuth, getOneClickSdkKey, quietly } from '@/account/carrier'
import { fieldsOf, readJson } from '@/api/fields'
import type { CarrierReply } from '@/platform/carrierAuth'
import { toast } from '@/platform/dialogs'
import { carrierLook } from './carrierLook'

/** Why the carrier can't help: no answer, the phone is on Wi-Fi, or the number or phone isn't supported. */
export type CarrierFailure = 'timeout' | 'wifi' | 'unsupported'

const TOKEN_PATIENCE = 8000
/** In ms. How long the user waits for the carrier's page, whatever its own service says. */
const PATIENCE = 15_000

/** `enter` gets the token that the carrier issues for the phone's number. */
export function useCarrierSignIn(enter: (token: string) => void, fail: (why: CarrierFailure) => void) {
  const waiting = ref(false)
  const problem = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined
  /** Goes up with every end: whatever an earlier try still reports no longer counts. */
  let turn = 0

  function finish() {
    clearTimeout(timer)
    waiting.value = false
  }

  function close() {
    turn++
    finish()
    const carrier = getCarrierAuth()
    if (carrier) void quietly('close', carrier.close())
  }
  onScopeDispose(close)

  function giveUp(why: CarrierFailure) {
    close()
    fail(why)
  }

  async function start(): Promise<void> {
    const carrier = getCarrierAuth()
    problem.value = carrier ? '' : 'login_index_pages_text61'
    if (!carrier) return
    const mine = turn
    const only = (act: (reply: CarrierReply) => void) => (reply: CarrierReply) => {
      if (mine === turn) act(reply)
    }
    waiting.value = true
    timer = setTimeout(giveUp, PATIENCE, 'timeout')
    await quietly('secret', carrier.setSecret(getOneClickSdkKey()))
    try {
      await carrier.getToken(TOKEN_PATIENCE, carrierLook(), { reply: only(takeReply), tap: only(takeTap) })
    } catch {
      finish()
      problem.value = 'login_index_pages_text63'
    }
  }

  function takeReply({ resultCode, token }: CarrierReply): void {
    const code = String(resultCode)
    // The carrier's page is open: now it is up to the user.
    if (code === '600001') return finish()
    if (code.startsWith('7')) return
    if (code === '600000' && typeof token === 'string' && token) {
      close()
      return enter(token)
    }
    giveUp(['600011', '600015'].includes(code) ? 'wifi' : 'unsupported')
  }

  function takeTap({ resultCode, result }: CarrierReply): void {
    const code = String(resultCode)
    if (code === '700000' || code === '700001') close()
    const isUnticked = fieldsOf(readJson(result)).value('isChecked') === false
    if (code === '700002' && isUnticked) toast('login_index_pages_text66')
  }

  return { waiting, problem, start }
}
