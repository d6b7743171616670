import { ref } from 'vue'
import { activityApi } from '@/api/activity'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { wasRefused } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { getToken } from '@/api/session'
import { $tr } from '@/locale'
import { toast, withLoading } from '@/platform/dialogs'
import { ensureExchangeConnected, requireLogin } from '@/account/gates'
import { useIsLeft, useLatest } from '@/ui/useLatest'
import { readClaimReply, type RewardClaimRow } from './reward'

interface ClaimOptions {
  /** Fields that may hold the number of rewards to claim; the first one found counts. */
  countNames?: string[]
  /** `unavailable_reason` blocks the claim; it is shown when the user can do something about it. */
  blockedByReason?: boolean
  nothingText?: string
  failureText?: string
  /** Runs after a claim that the service has answered. */
  onAnswered?: () => void
}

/** Claiming every reward that the user has earned in activities. */
export function useRewardClaim({
  countNames = ['claimable_count', 'reward_count', 'total'],
  blockedByReason = false,
  nothingText = 'home_activity_no_rewards',
  failureText = nothingText,
  onAnswered,
}: ClaimOptions = {}) {
  const claiming = ref(false)
  const claimBlocked = ref(true)
  const claimableCount = ref(0)
  /** Why an account at WEEX is needed first, in the service's words. */
  const blockedText = ref('')
  /** The service has said what can be claimed. */
  let isKnown = false
  const rewards = ref<RewardClaimRow[]>([])
  const rewardsShown = ref(false)
  const latestStatus = useLatest()
  const isLeft = useIsLeft()
  const canClaim = () => !claimBlocked.value && claimableCount.value > 0

  async function loadClaimStatus(): Promise<void> {
    const wanted = latestStatus()
    const reply = getToken() ? await activityApi.getBatchClaimRewardStatus().catch(() => null) : null
    if (!wanted()) return
    isKnown = reply !== null
    const field = fieldsOf(unwrapData(reply))
    const reason = blockedByReason ? field.line('unavailable_reason') : ''
    claimBlocked.value = reply === null || field.flag('button_disabled') || reason !== ''
    claimableCount.value = field.number(...countNames) ?? 0
    blockedText.value = reason === 'need_weex_login' ? field.line('msg', 'message') : ''
    toast(blockedText.value)
  }

  async function claimActivityRewards(): Promise<void> {
    if (claiming.value || !requireLogin()) return
    claiming.value = true
    try {
      if (!isKnown) await loadClaimStatus()
      const content = blockedText.value || 'activity_needs_account'
      if (!canClaim() && !blockedText.value) toast(isKnown ? nothingText : failureText)
      else if (await ensureExchangeConnected({ content }))
        await (canClaim() ? sendClaim() : loadClaimStatus())
    } finally {
      claiming.value = false
    }
  }

  async function sendClaim(): Promise<void> {
    try {
      const { succeeded, count, rows, reason } = readClaimReply(
        await withLoading('common.loading', () => activityApi.batchClaimRewards()),
      )
      if (!succeeded) {
        toast(reason || nothingText)
      } else if (rows.length > 0 && !isLeft()) {
        rewards.value = rows
        rewardsShown.value = true
      } else {
        toast(count > 0 ? $tr('activity_reward_pages_text4', { count }) : $tr('activity_reward_pages_text6'))
      }
      onAnswered?.()
    } catch (error) {
      await loadClaimStatus()
      // If the answer was lost, the service may have paid the rewards anyway.
      const isPaid = !wasRefused(error) && isKnown && !blockedText.value && claimableCount.value === 0
      if (isPaid) {
        toast('activity_reward_pages_text6')
        onAnswered?.()
      } else {
        showFailure(error, failureText)
      }
      return
    }
    await loadClaimStatus()
  }

  return {
    claiming,
    canClaim,
    blockedText,
    rewards,
    rewardsShown,
    loadClaimStatus,
    claimActivityRewards,
  }
}
