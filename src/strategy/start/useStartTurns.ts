import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { dialogs, toast } from '@/platform/dialogs'
import { beginAttempt, type Attempt } from '@/session/attempt'
import { isBusy, whileBusy } from '@/strategy/record/busyCards'
import type { StrategyCard } from '@/strategy/record/card'
import { PATIENCE } from '@/ui/useIsSlow'

/** A start, from the tap to its end. */
export interface StartTurn {
  /** From the user's last "yes" until something is sent. */
  attempt: Attempt
  /** He has turned to something else after that: a message tells him the result. */
  isLeft: boolean
}

/** Who may start something on a page, and what becomes of it if the user doesn't want to wait any longer. */
export function useStartTurns() {
  const current = shallowRef<StartTurn>()
  const isStarting = computed(() => current.value !== undefined)
  let awaited: StartTurn | undefined
  /** Whether it is too late to call off what the user waits for. */
  const isSent = ref(false)

  /** Until a start has ended, no tap on this or another card starts anything: a second start would buy twice. */
  async function oneAtATime<Result>(
    card: StrategyCard,
    start: (turn: StartTurn) => Promise<Result>,
  ): Promise<Result | undefined> {
    if (current.value) return undefined
    // Nobody knows yet what has come of the last one.
    if (isBusy(card, 'start')) toast('strategy_start_unclear')
    const turn: StartTurn = { attempt: beginAttempt(), isLeft: false }
    current.value = turn
    const giveWay = () => turn.attempt.callOff() && toast('bg_start_called_off')
    try {
      return await whileBusy(card, () => start(turn), 'start', { giveWay })
    } finally {
      letOthersStart(turn)
    }
  }

  /** Others may start, and no question is open in front of it: then a message has to say what it is about. */
  const isLate = (turn: StartTurn) => turn.isLeft || (current.value !== turn && awaited !== turn)

  function letOthersStart(turn: StartTurn) {
    if (current.value === turn) current.value = undefined
  }

  /** Ask it right before sending. If there is no answer for a while, only its own card has to wait for it. */
  function maySend(turn: StartTurn): boolean {
    if (!turn.attempt.maySend()) return false
    if (awaited === turn) isSent.value = true
    setTimeout(() => letOthersStart(turn), PATIENCE)
    return true
  }

  /** The user waits for this, in front of its question or on the page where he has set it up. */
  async function whileAwaited<Result>(turn: StartTurn, work: () => Promise<Result>): Promise<Result> {
    awaited = turn
    isSent.value = false
    try {
      return await work()
    } finally {
      if (awaited === turn) awaited = undefined
    }
  }

  /** He closes that. What hasn't been sent by then is called off. If something has led him away, that has told him why. */
  function leave(isLedAway = false) {
    const turn = awaited
    if (!turn) return
    awaited = undefined
    if (!turn.attempt.callOff()) turn.isLeft = true
    else if (!isLedAway) toast('bg_start_called_off')
    letOthersStart(turn)
  }
  onScopeDispose(() => leave(dialogs.toast !== null))

  return { isStarting, isSent, isLate, oneAtATime, maySend, whileAwaited, leave }
}
