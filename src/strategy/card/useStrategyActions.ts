import { inject, onMounted, provide, type InjectionKey } from 'vue'
import { goToWeexLogin } from '@/account/weexLogin'
import { trackClick } from '@/api/analytics'
import { showFailure } from '@/api/failure'
import { open } from '@/platform/pages'
import { fetchAhead } from '@/platform/system'
import { provideStartPopups } from '@/strategy/start/startPopups'
import { loadStartPlan, startFromCard, startOwn } from '@/strategy/start/startStrategy'
import { goToMyStrategies } from '@/strategy/tabRequests'
import { isBusy, whileBusy, type Deed } from './busyCards'
import type { StrategyCard } from './card'
import { isUserSharedStrategy, type StrategyAction } from './cardState'
import { openStrategyCard } from './detailPage'

export interface StrategyActions {
  /** Does what a tap on a card asks for. */
  handleStrategyAction: (action: StrategyAction, card: StrategyCard) => Promise<void>
  /** Starts a strategy of the library or of the AI: past every gate, with settings that the user has seen. */
  startStrategy: (card: StrategyCard) => Promise<unknown>
  /** Something is being done with the strategy, or one of these deeds: its button turns, and further taps do nothing. */
  isBusy: typeof isBusy
}

const actionsKey: InjectionKey<StrategyActions> = Symbol('strategy actions')

/** What a user does with a strategy of his own, beside starting it. */
const own = (deed: Exclude<Deed, 'start'>) => (card: StrategyCard) =>
  whileBusy(card, async () => (await import('./ownStrategy')).ownStrategy[deed](card), deed)

/**
 * For a page with cards of strategies or with one strategy, which also places `StartPopups`. The logs of a strategy
 * open where the page says.
 */
export function provideStrategyActions({
  openLogs,
}: { openLogs?: (card: StrategyCard) => unknown } = {}): StrategyActions {
  const popups = provideStartPopups()

  const startStrategy = (card: StrategyCard) => startFromCard(popups, card).catch(showFailure)

  const deeds: Record<StrategyAction, (card: StrategyCard) => unknown> = {
    detail: openStrategyCard,
    // A shared strategy starts from its own page, which says whose it is.
    'use-now': (card) => (isUserSharedStrategy(card) ? openStrategyCard(card) : startStrategy(card)),
    'view-run': goToMyStrategies,
    connect: goToWeexLogin,
    logs: (card) => openLogs?.(card),
    start: (card) => startOwn(popups, card),
    pause: own('pause'),
    close: own('close'),
    delete: own('delete'),
    edit: own('edit'),
    backtest: own('backtest'),
    share: ({ id }) => id && open('/pages/strategy/sharing-strategy', { id }),
  }

  async function handleStrategyAction(action: StrategyAction, card: StrategyCard) {
    trackClick('strategy_action', { action, id: card.id, name: card.title })
    try {
      await deeds[action](card)
    } catch (error) {
      showFailure(error)
    }
  }

  onMounted(() => {
    fetchAhead(loadStartPlan)
    fetchAhead(() => import('@/strategy/start/StartConfirmSheet.vue'))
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
