import { computed, ref } from 'vue'
import { ensureSurveyCompleted } from '@/account/gates'
import { ReplyError, showFailure } from '@/api/failure'
import { toast } from '@/platform/dialogs'
import { belongsToUser } from '@/session/userState'
import { useIsLeft, useLatest } from '@/ui/useLatest'
import { fetchAiProposal } from './aiProposal'
import { begun } from './begun'

const NO_PROPOSAL = 'strategy_index_pages_text87'

export const STEPS = ['wish', 'wait', 'proposal'] as const

/** Already set while it is being checked whether the user may ask. */
const doing = ref<'nothing' | 'checking' | 'asking'>('nothing')
const latest = useLatest()
/** Of the screen that shows it now. Users who aren't there needn't know that there is no proposal. */
let isLeft = () => true

/** Where the user is with the AI, whether he is looking or not. */
export const aiStep = computed((): (typeof STEPS)[number] => {
  if (begun.proposal) return 'proposal'
  return doing.value === 'asking' ? 'wait' : 'wish'
})

async function ask(): Promise<void> {
  if (doing.value !== 'nothing') return
  const wanted = latest()
  doing.value = 'checking'
  if ((await ensureSurveyCompleted()) && wanted()) {
    doing.value = 'asking'
    try {
      const answer = await fetchAiProposal(begun.wish)
      if (!wanted()) return
      begun.proposal = answer
      if (!answer && !isLeft()) toast(NO_PROPOSAL)
    } catch (error) {
      if (wanted() && !isLeft()) await explain(error)
    }
  }
  if (wanted()) doing.value = 'nothing'
}

/** Returns to the wish as it was. An answer that is on its way no longer counts. */
function askAnew(): void {
  latest()
  doing.value = 'nothing'
  begun.proposal = begun.names.ai = null
}
belongsToUser(askAnew)

/** The user's wish, the wait for the AI, and its proposal. */
export function useAiProposal() {
  isLeft = useIsLeft()
  return { doing, ask, askAnew }
}

/** The assessment may have expired since it was checked, and the service then wants a new one. */
async function explain(error: unknown): Promise<void> {
  if (!(error instanceof ReplyError) || (await ensureSurveyCompleted())) showFailure(error, NO_PROPOSAL)
}
