import { computed, reactive, ref, shallowRef } from 'vue'
import { ensureSurveyCompleted } from '@/account/gates'
import { ReplyError, showFailure } from '@/api/failure'
import { toast } from '@/platform/dialogs'
import { useLatest } from '@/ui/useLatest'
import { fetchAiProposal, type AiProposal, type AiWish } from './aiProposal'

const NO_PROPOSAL = 'strategy_index_pages_text87'

export const STEPS = ['wish', 'wait', 'proposal'] as const

/** The user's wish, the wait for the AI, and its proposal. */
export function useAiProposal() {
  const wish = reactive<AiWish>({ symbol: 'BTCUSDT', direction: 'long', period: '1h', extra: '' })
  const proposal = shallowRef<AiProposal | null>(null)
  /** Already set while it is being checked whether the user may ask. */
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

  /** Returns to the wish as it was. An answer that is on its way no longer counts. */
  function askAnew(): void {
    latest()
    doing.value = 'nothing'
    proposal.value = null
  }

  return { wish, proposal, doing, step, ask, askAnew }
}

/** The assessment may have expired since it was checked, and the service then wants a new one. */
async function explain(error: unknown): Promise<void> {
  if (!(error instanceof ReplyError) || (await ensureSurveyCompleted())) showFailure(error, NO_PROPOSAL)
}
