import { reactive, ref, watch } from 'vue'
import { requireLogin } from '@/account/gates'
import { codeOf, ReplyError, untoldFailure } from '@/api/failure'
import { currentSession } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { toast } from '@/platform/dialogs'
import {
  ACCESS_CODE_LENGTH,
  accessSource,
  forgetAccess,
  isByInvitation,
  isByUser,
  lacksAccess,
  needsAccessCode,
  noteAccess,
  type SharedStrategy,
} from '@/strategy/record/accessCode'
import type { StrategyCard } from '@/strategy/record/card'
import { usePopupAnswer } from '@/ui/usePopupAnswer'

/**
 * Asks for the access code of a strategy that its author gives by invitation, once for each user and strategy:
 *
 *     const access = useAccessStep()
 *     if (!(await access.ensureAccess(strategy))) return
 *
 *     <AccessCodePopup v-model:show="access.open" :step="access" />
 */
export function useAccessStep() {
  const { open, ask, answer } = usePopupAnswer<true>()
  const code = ref('')
  /** Why the code wasn't accepted. */
  const refusal = ref('')
  const redeeming = ref(false)
  let asked: SharedStrategy | undefined

  /** Whether the user may use the strategy. Users who aren't signed in go to the login. `why` shows with the question. */
  async function ensureAccess(strategy: SharedStrategy, why = ''): Promise<boolean> {
    if (!requireLogin()) return false
    if (!needsAccessCode(strategy)) return true
    if (why || asked?.id !== strategy.id) code.value = ''
    asked = strategy
    const answered = ask()
    refusal.value = why
    return (await answered) === true
  }

  /**
   * Takes a step that the service refuses to users without access. A code can have expired since, or been revoked: then
   * the user enters a new one, and the step is taken again. Null if he has none.
   */
  async function withAccess<Result>(card: StrategyCard, step: () => Promise<Result>): Promise<Result | null> {
    try {
      return await step()
    } catch (error) {
      const source = accessSource(card)
      // Its author may have let everybody use it so far.
      const wasFree = source.marketplaceAccess === 'public_free'
      if (!lacksAccess(error) || !(wasFree || isByInvitation(source)) || isByUser(source)) throw error
      forgetAccess(source.id)
      const why = wasFree ? 'strategy_locked' : 'user_share_access_ended'
      const invited = { ...source, marketplaceAccess: 'public_invite' }
      return (await ensureAccess(invited, why)) ? withAccess(card, step) : null
    }
  }

  watch([code, open], () => (refusal.value = ''), { flush: 'sync' })

  /** A refused code stays in the field. */
  async function redeem(): Promise<void> {
    const strategy = asked
    const typed = code.value.trim()
    if (redeeming.value || !strategy) return
    if (typed.length !== ACCESS_CODE_LENGTH) {
      refusal.value = typed ? 'user_share_redeem_length' : 'user_share_redeem_empty'
      return
    }

    const session = currentSession()
    redeeming.value = true
    try {
      const data = await strategyApi.redeemMarketplace(strategy.id, typed)
      // Only the service's own answer counts here: without it, the start would fail later.
      if (String(codeOf({ statusCode: 200, data })) !== '0') throw new ReplyError({ statusCode: 200, data })
      if (session !== currentSession()) return
      noteAccess(strategy.id)
      toast('user_share_redeem_success')
      // In the meantime, the user may have been asked about another strategy.
      if (asked?.id === strategy.id) answer(true)
    } catch (error) {
      if (asked?.id === strategy.id) refusal.value = untoldFailure(error, 'user_share_redeem_failed')
    } finally {
      redeeming.value = false
    }
  }

  return reactive({ open, code, refusal, redeeming, ensureAccess, withAccess, redeem })
}

export type AccessStep = ReturnType<typeof useAccessStep>
