import { showFailure } from '@/api/failure'
import { toast, withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { isAiCacheEntryUsed } from '@/strategy/ai/aiCache'
import type { StrategyCard } from '@/strategy/card/card'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import { goToMyStrategies } from '@/strategy/tabRequests'
import { planAiStart, planLibraryStart } from './startPlan'
import type { StartSuccessSummary } from './startSave'
import type { StartConfirmation } from './useStrategyStartConfirm'

interface StartPage {
  confirmation: StartConfirmation
  showSuccess: (summary: StartSuccessSummary) => void
  isVisible: () => boolean
}

/** Starts the strategy of a card with its own settings, once the user has seen them. */
export async function startFromCard(
  card: StrategyCard,
  { confirmation, showSuccess, isVisible }: StartPage,
): Promise<void> {
  const { id, _syntheticDraft: draft } = card
  if (draft && isAiCacheEntryUsed(draft)) {
    await goToMyStrategies()
    return
  }
  if (!draft && !id.trim()) {
    toast('index_assistant_pages_text88')
    return
  }

  function succeed(summary: StartSuccessSummary) {
    tellStrategyChange({ id, status: 'active' })
    showSuccess(summary)
  }

  const plan = await withLoading('strategy_index_pages_text86', () =>
    draft ? planAiStart(draft) : planLibraryStart(card, succeed),
  ).catch((error: unknown) => showFailure(error, 'strategy_index_pages_text87'))
  // Who has gone elsewhere meanwhile is not followed by a question.
  if (!plan || !isVisible()) return

  const way = await confirmation.ask(plan)
  if (way === 'start' && plan.start) {
    // After a failure the service may have gone further than its answer.
    if ((await plan.start(succeed)) === 'error') tellStrategyChange({ id })
  } else if (way && plan.editor) await open(plan.editor)
}
