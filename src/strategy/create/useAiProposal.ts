import { computed, reactive, ref, shallowRef } from 'vue'
import { ensureSurveyCompleted } from '@/account/gates'
import { ReplyError, showFailure } from '@/api/failure'
import { toast } from '@/platform/dialogs'
import { useLatest } from '@/ui/useLatest'
import { fetchAiProposal, type AiProposal, type AiWish } from './aiProposal'

const NO_PROPOSAL = 'strategy_index_pages_text87'

export const STEPS = ['wish', 'wait', 'proposal'] as const

/** A wish, the wait for the AI, and what it proposes. */
export function useAiProposal() {
  const wish = reactive<AiWish>({ symbol: 'BTCUSDT', direction: 'long', period: '1h', extra: '' })
  const proposal = shallowRef<AiProposal | null>(null)
  /** Also while it is still being looked up whether the user may ask. */
  const doing = ref<'nothing' | 'checking' | 'asking'>('nothing')
  const latest = useLatest()

  const step = computed((): (typeof STEPS)[number] => {
    if (proposal.value) return 'proposal'
    return doing.value === 'asking' ? 'wait' : 'wish'
  })

  async function ask(): Promise<void> {
    if (doing.value !== 'nothing') return
    const wanted = latest()
    doing.value = 'checking'
    if ((await ensureSurveyCompleted()) && wanted()) {
      doing.value = 'asking'
      try {
        const answer = await fetchAiProposal(wish)
        if (!wanted()) return
        proposal.value = answer
        if (!answer) toast(NO_PROPOSAL)
      } catch (error) {
        if (wanted()) await explain(error)
      }
    }
    if (wanted()) doing.value = 'nothing'
  }

  /** Back to the wish, as it was. An answer on its way is no longer wanted. */
  function askAnew(): void {
    latest()
    doing.value = 'nothing'
    proposal.value = null
  }

  return { wish, proposal, doing, step, ask, askAnew }
}

/** The service may want an assessment that has run out since it was looked up. */
async function explain(error: unknown): Promise<void> {
  if (!(error instanceof ReplyError) || (await ensureSurveyCompleted())) showFailure(error, NO_PROPOSAL)
}
