import { inject, onMounted, provide, type InjectionKey } from 'vue'
import { goToWeexLogin } from '@/account/weexLogin'
import { trackClick } from '@/api/analytics'
import { showFailure } from '@/api/failure'
import { open } from '@/platform/pages'
import { fetchAhead } from '@/platform/system'
import { openStrategyCard } from '@/strategy/ai/openCard'
import { isBusy, whileBusy, type Deed } from '@/strategy/record/busyCards'
import type { StrategyCard } from '@/strategy/record/card'
import { isUserSharedStrategy, type StrategyAction } from '@/strategy/record/cardState'
import { provideStartPopups } from './startPopups'
import { loadStartPlan, startFromCard, startFromDetail, startOwn } from './startStrategy'

export interface StrategyActions {
  /** Does what a tap on a card asks for. */
  handleStrategyAction: (action: StrategyAction, card: StrategyCard) => Promise<void>
  /** Starts a strategy from the library or by the AI: it has to pass every gate, and the user sees its settings. */
  startStrategy: (card: StrategyCard) => Promise<unknown>
  /** The same from the strategy's own page. */
  startFromDetail: (card: StrategyCard) => Promise<unknown>
  /**
   * Whether something, or one of these deeds, is being done with the strategy. Its button then shows that, and further
   * taps do nothing.
   */
  isBusy: typeof isBusy
}

const actionsKey: InjectionKey<StrategyActions> = Symbol('strategy actions')

const loadDeeds = () => import('./ownDeeds')

/** Everything that users do with their own strategies, except starting them. */
const own = (deed: Exclude<Deed, 'start'>) => (card: StrategyCard) =>
  whileBusy(card, async () => (await loadDeeds()).ownDeeds[deed](card), deed)

/**
 * For a page with cards of strategies, or about one strategy, which also places `StartPopups`. The page decides where
 * a strategy's log opens.
 */
export function provideStrategyActions({
  openLogs,
}: { openLogs?: (card: StrategyCard) => unknown } = {}): StrategyActions {
  const popups = provideStartPopups()

  const startStrategy = (card: StrategyCard) => startFromCard(popups, card).catch(showFailure)
  const fromDetail = (card: StrategyCard) => startFromDetail(popups, card).catch(showFailure)

  const deeds: Record<StrategyAction, (card: StrategyCard) => unknown> = {
    detail: openStrategyCard,
    // A shared strategy starts from its own page, which says who shares it.
    'use-now': (card) => (isUserSharedStrategy(card) ? openStrategyCard(card) : startStrategy(card)),
    'view-run': (card) =>
      whileBusy(card, async () => (await loadDeeds()).goToRun(card, () => popups.visible.value)),
    connect: () => goToWeexLogin(),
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
    fetchAhead(loadDeeds)
    fetchAhead(loadStartPlan)
    fetchAhead(() => import('./StartConfirmSheet.vue'))
  })

  const actions = { handleStrategyAction, startStrategy, startFromDetail: fromDetail, isBusy }
  provide(actionsKey, actions)
  return actions
}

export function useStrategyActions(): StrategyActions {
  const actions = inject(actionsKey)
  if (!actions) throw new Error('useStrategyActions() needs provideStrategyActions() above it')
  return actions
}
