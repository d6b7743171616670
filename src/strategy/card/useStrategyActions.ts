import { inject, provide, type InjectionKey } from 'vue'
import { ensureExchangeConnected } from '@/account/gates'
import { provideStartPopups } from '@/strategy/start/startPopups'
import { goToMyStrategies } from '@/strategy/tabRequests'
import { isBusy, whileBusy } from './busyCards'
import type { StrategyCard } from './card'
import { isUserSharedStrategy, STRATEGY_ACTION, type StrategyAction } from './cardState'
import { openStrategyCard } from './detailPage'

export interface StrategyActions {
  /** Does what a tap on a card asks for. */
  handleStrategyAction: (action: StrategyAction, card: StrategyCard) => Promise<void>
  /** Something is being done with the strategy: its button turns, and further taps do nothing. */
  isBusy: (card: StrategyCard) => boolean
}

const actionsKey: InjectionKey<StrategyActions> = Symbol('strategy actions')

/** For a page with cards of strategies, which also places `StartPopups`. */
export function provideStrategyActions(): StrategyActions {
  const { confirmRisk, showSuccess } = provideStartPopups()

  async function start({ id, title, _syntheticDraft: draft, ...risk }: StrategyCard) {
    if (!(await ensureExchangeConnected()) || !(await confirmRisk({ id, ...risk }))) return
    if (draft) {
      const { startAiStrategy } = await import('@/strategy/ai/aiStart')
      await startAiStrategy(draft, { source: 'ai_generated', onSuccessData: showSuccess })
      return
    }
    const { quickStartStrategy } = await import('@/strategy/start/quickStart')
    await quickStartStrategy({
      strategyId: id,
      fallbackName: title,
      navigateToMine: false,
      onSuccessData: showSuccess,
    })
  }

  async function handleStrategyAction(action: StrategyAction, card: StrategyCard) {
    if (action === STRATEGY_ACTION.VIEW_RUN) await goToMyStrategies()
    else if (action === STRATEGY_ACTION.USE_NOW && !isUserSharedStrategy(card))
      await whileBusy(card, () => start(card))
    else await openStrategyCard(card)
  }

  const actions = { handleStrategyAction, isBusy }
  provide(actionsKey, actions)
  return actions
}

export function useStrategyActions(): StrategyActions {
  const actions = inject(actionsKey)
  if (!actions) throw new Error('useStrategyActions() needs provideStrategyActions() above it')
  return actions
}
