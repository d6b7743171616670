import { ref, shallowRef, watch } from 'vue'
import { $tr } from '@/locale'
import { confirm, toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { notePopup } from '@/platform/pageStack'
import type { StrategyCard } from '@/strategy/card/card'
import { ensureExchangeConnected } from '@/account/gates'
import type { StartSuccessSummary } from '@/strategy/start/startSave'
import { useRiskConfirm } from '@/strategy/risk/useRiskConfirm'

/** Starts a recommended strategy with its own settings. One at a time: until it has ended, another tap does nothing. */
export function useOneTapStart(ended: () => unknown) {
  const { id: pageId, visible } = usePage()
  const starting = shallowRef<StrategyCard | null>(null)
  const summary = shallowRef<StartSuccessSummary | null>(null)
  const succeeded = ref(false)
  const { asking, accept, confirmRisk } = useRiskConfirm()

  // From the first check to the last word nothing else may open by itself, also between two questions.
  watch(
    () => starting.value !== null || succeeded.value,
    (busy, _before, onCleanup) => {
      if (busy) onCleanup(notePopup(pageId))
    },
  )

  async function start(card: StrategyCard): Promise<void> {
    if (starting.value) return
    starting.value = card
    try {
      // Who has gone elsewhere during the check is not followed by questions.
      if (!(await ensureExchangeConnected()) || !visible.value) return
      if (!(await confirmRisk(card)) || !(await confirmStart(card))) return
      const onSuccessData = (data: StartSuccessSummary) => {
        summary.value = data
        succeeded.value = true
        // Who looks at another tab finds the popup when he comes back.
        if (!visible.value) toast('strategy_start_success_title')
      }
      const { id, title, _syntheticDraft: draft } = card
      if (draft) {
        const { startAiStrategy } = await import('@/strategy/ai/aiStart')
        await startAiStrategy(draft, { onSuccessData })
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
    } finally {
      starting.value = null
    }
  }

  return { starting, start, asking, accept, succeeded, summary }
}

const confirmStart = ({ title, _syntheticDraft: draft }: StrategyCard) =>
  confirm({
    title: 'index_index_pages_text17',
    content: $tr(draft ? 'index_index_pages_text18' : 'index_index_pages_text25', { title }),
  })
