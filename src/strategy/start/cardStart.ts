import { showFailure } from '@/api/failure'
import { withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { passOnSharedRisk } from '@/strategy/access/sharedRisk'
import type { StrategyCard } from '@/strategy/card/card'
import { planAiStart, planLibraryStart } from './startPlan'
import type { StartPopups } from './startPopups'

/** Past the first gates, the user sees with which settings a strategy starts, and it starts with these. */
export async function startFromCard(
  card: StrategyCard,
  { confirmation, showSuccess }: StartPopups,
  isVisible: () => boolean,
): Promise<void> {
  const { id, _syntheticDraft: draft } = card
  const plan = await withLoading('strategy_index_pages_text86', () =>
    draft ? planAiStart(draft) : planLibraryStart(card, showSuccess),
  ).catch((error: unknown) => showFailure(error, 'strategy_index_pages_text87'))
  // Who has gone elsewhere meanwhile is not followed by a question.
  if (!plan || !isVisible()) return

  const answer = await confirmation.ask(plan)
  if (answer === 'editor') {
    if (plan.isShared) passOnSharedRisk(id)
    if (plan.editor) await open(plan.editor)
  } else if (answer) showSuccess(answer)
}
