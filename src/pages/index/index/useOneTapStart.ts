import { $tr } from '@/locale'
import { confirm } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import type { StrategyCard } from '@/strategy/card/card'
import { ensureExchangeConnected } from '@/account/gates'
import { provideStartPopups } from '@/strategy/start/startPopups'

/** Starts a recommended strategy with its own settings after one question. The section places `StartPopups`. */
export function useOneTapStart(ended: () => unknown) {
  const { visible } = usePage()
  const { whileStarting, confirmRisk, showSuccess: onSuccessData } = provideStartPopups()

  return (card: StrategyCard) =>
    whileStarting(card, async () => {
      // Who has gone elsewhere during the check is not followed by questions.
      if (!(await ensureExchangeConnected()) || !visible.value) return
      if (!(await confirmRisk(card)) || !(await confirmStart(card))) return
      const { id, title, _syntheticDraft: draft } = card
      if (draft) {
        const { startAiStrategy } = await import('@/strategy/ai/aiStart')
        await startAiStrategy(draft, { checkLeverage: true, onSuccessData })
      } else {
        const { quickStartStrategy } = await import('@/strategy/start/quickStart')
        await quickStartStrategy({
          strategyId: id,
          fallbackName: title,
          navigateToMine: false,
          onSuccessData,
        })
      }
      // Also after a failure: the service may have gone further than its answer.
      void ended()
    })
}

const confirmStart = ({ title, _syntheticDraft: draft }: StrategyCard) =>
  confirm({
    title: 'index_index_pages_text17',
    content: $tr(draft ? 'index_index_pages_text18' : 'index_index_pages_text25', { title }),
  })
