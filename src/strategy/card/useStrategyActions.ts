import { inject, onMounted, provide, type InjectionKey } from 'vue'
import { ensureExchangeConnected } from '@/account/gates'
import { trackClick } from '@/api/analytics'
import { showFailure } from '@/api/failure'
import { open, usePage } from '@/platform/pages'
import { fetchAhead } from '@/platform/system'
import { isSharedByOther } from '@/strategy/access/sharedRisk'
import { takePendingSuccess } from '@/strategy/start/pendingSuccess'
import { provideStartPopups } from '@/strategy/start/startPopups'
import { useStrategyStartConfirm } from '@/strategy/start/useStrategyStartConfirm'
import { goToMyStrategies } from '@/strategy/tabRequests'
import { isBusy, whileBusy } from './busyCards'
import type { StrategyCard } from './card'
import { isUserSharedStrategy, type StrategyAction } from './cardState'
import { openStrategyCard } from './detailPage'

export interface StrategyActions {
  /** Does what a tap on a card asks for. */
  handleStrategyAction: (action: StrategyAction, card: StrategyCard) => Promise<void>
  /** Starts a strategy of the library whose page is open: after every gate, with settings that the user has seen. */
  startStrategy: (card: StrategyCard) => Promise<void>
  /** Something is being done with the strategy: its button turns, and further taps do nothing. */
  isBusy: (card: StrategyCard) => boolean
}

const actionsKey: InjectionKey<StrategyActions> = Symbol('strategy actions')

const loadStart = () => import('@/strategy/start/cardStart')

/** What a user does with a strategy of his own: one thing at a time. */
const own = (deed: 'start' | 'pause' | 'delete' | 'edit') => (card: StrategyCard) =>
  whileBusy(card, async () => {
    const { ownStrategy } = await import('./ownStrategy')
    await ownStrategy[deed](card)
  })

/**
 * For a page with cards of strategies, which also places `StartPopups`. The logs of a strategy open where the page
 * says.
 */
export function provideStrategyActions({
  openLogs,
}: { openLogs?: (card: StrategyCard) => unknown } = {}): StrategyActions {
  const { visible, onShow } = usePage()
  const confirmation = useStrategyStartConfirm()
  const { confirmRisk, whileStarting, showSuccess } = provideStartPopups(confirmation)
  const isVisible = () => visible.value

  async function useNow(card: StrategyCard) {
    // Who has gone elsewhere during the check is not followed by questions.
    if (!(await ensureExchangeConnected()) || !isVisible()) return
    if (isUserSharedStrategy(card)) await openStrategyCard(card)
    else await goToStart(card)
  }

  async function goToStart(card: StrategyCard) {
    if (!(await confirmRisk(card))) return
    const { startFromCard } = await loadStart()
    await startFromCard(card, { confirmation, showSuccess, isVisible })
  }

  const deeds: Record<StrategyAction, (card: StrategyCard) => unknown> = {
    detail: openStrategyCard,
    'use-now': (card) => whileStarting(card, () => useNow(card)),
    'view-run': goToMyStrategies,
    logs: (card) => openLogs?.(card),
    start: own('start'),
    pause: own('pause'),
    delete: own('delete'),
    edit: own('edit'),
    share: ({ id }) => id && open('/pages/strategy/sharing-strategy', { id }),
  }

  async function handleStrategyAction(action: StrategyAction, card: StrategyCard) {
    trackClick('strategy_action', { action, id: card.id, name: card.title })
    try {
      await deeds[action](card)
    } catch (error) {
      // Such as code that didn't come without a network.
      showFailure(error)
    }
  }

  // A start that went through the risk assessment ends here.
  onShow(() => {
    const summary = takePendingSuccess()
    if (summary) showSuccess(summary)
  })
  onMounted(() => {
    fetchAhead(loadStart)
    fetchAhead(() => import('@/strategy/start/StartConfirmSheet.vue'))
  })

  const startStrategy = (card: StrategyCard) =>
    whileStarting(card, async () => {
      // The confirmation has no tick yet for strategies of other users.
      if ((await ensureExchangeConnected()) && !isSharedByOther(card)) await goToStart(card)
    })

  const actions = { handleStrategyAction, startStrategy, isBusy }
  provide(actionsKey, actions)
  return actions
}

export function useStrategyActions(): StrategyActions {
  const actions = inject(actionsKey)
  if (!actions) throw new Error('useStrategyActions() needs provideStrategyActions() above it')
  return actions
}
