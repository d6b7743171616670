import { inject, onMounted, provide, type InjectionKey } from 'vue'
import { trackClick } from '@/api/analytics'
import { showFailure } from '@/api/failure'
import { toast } from '@/platform/dialogs'
import { open, usePage } from '@/platform/pages'
import { fetchAhead } from '@/platform/system'
import { isAiCacheEntryUsed } from '@/strategy/ai/aiCache'
import { provideStartPopups } from '@/strategy/start/startPopups'
import { goToMyStrategies } from '@/strategy/tabRequests'
import { isBusy, whileBusy, type Deed } from './busyCards'
import type { StrategyCard } from './card'
import { isUserSharedStrategy, type StrategyAction } from './cardState'
import { openStrategyCard } from './detailPage'

export interface StrategyActions {
  /** Does what a tap on a card asks for. */
  handleStrategyAction: (action: StrategyAction, card: StrategyCard) => Promise<void>
  /** Starts a strategy of the library or of the AI: past every gate, with settings that the user has seen. */
  startStrategy: (card: StrategyCard) => Promise<void>
  /** Something is being done with the strategy, or one of these deeds: its button turns, and further taps do nothing. */
  isBusy: typeof isBusy
}

const actionsKey: InjectionKey<StrategyActions> = Symbol('strategy actions')

const loadStart = () => import('@/strategy/start/cardStart')

/** What a user does with a strategy of his own. */
async function doWithOwn(deed: Deed, card: StrategyCard): Promise<void> {
  const { ownStrategy } = await import('./ownStrategy')
  await ownStrategy[deed](card)
}
const own = (deed: Deed) => (card: StrategyCard) => whileBusy(card, () => doWithOwn(deed, card), deed)

/**
 * For a page with cards of strategies or with one strategy, which also places `StartPopups`. The logs of a strategy
 * open where the page says.
 */
export function provideStrategyActions({
  openLogs,
}: { openLogs?: (card: StrategyCard) => unknown } = {}): StrategyActions {
  const { visible } = usePage()
  const popups = provideStartPopups()

  async function start(card: StrategyCard) {
    const { id, _syntheticDraft: draft } = card
    if (draft && isAiCacheEntryUsed(draft)) await goToMyStrategies()
    else if (!draft && !id.trim()) toast('index_assistant_pages_text88')
    else if (await popups.passGates(card)) {
      const { startFromCard } = await loadStart()
      await startFromCard(card, popups, () => visible.value)
    }
  }

  /** The card is marked before the first gate. Also tells when the code of a start could not be loaded. */
  const startStrategy = (card: StrategyCard) =>
    popups.whileStarting(card, () => start(card)).catch((error: unknown) => showFailure(error))

  const deeds: Record<StrategyAction, (card: StrategyCard) => unknown> = {
    detail: openStrategyCard,
    // A shared strategy starts from its own page, which says whose it is.
    'use-now': (card) => (isUserSharedStrategy(card) ? openStrategyCard(card) : startStrategy(card)),
    'view-run': goToMyStrategies,
    logs: (card) => openLogs?.(card),
    start: (card) => popups.whileStarting(card, () => doWithOwn('start', card)),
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
    fetchAhead(loadStart)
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
