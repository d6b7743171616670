import { ref } from 'vue'
import { useWeexConnection } from '@/account/weexConnection'
import { showFailure } from '@/api/failure'
import { sendOrFind } from '@/api/lostAnswer'
import { toast } from '@/platform/dialogs'
import { useLoaded, type Loaded } from '@/ui/useLoaded'
import { fetchReview, writeReview, type DailyReview } from './review'

/** The review of the day. The user decides when the AI writes it. */
export function useDailyReview() {
  const weex = useWeexConnection()
  let written = 0
  const writing = ref(false)

  const review: Loaded<DailyReview> = useLoaded(
    async () => {
      const asked = written
      const answer = await fetchReview()
      // This answer was asked for before the review was written, so it doesn't include it.
      return asked === written ? answer : review.data
    },
    { about: () => weex.changes },
  )

  async function write() {
    if (writing.value) return
    writing.value = true
    try {
      const answer = await sendOrFind(writeReview, findWritten)
      written++
      review.data = answer
      toast('mine_pnl_analysis_pages_text39')
    } catch (error) {
      showFailure(error, 'mine_pnl_review_failed')
      // It may have been written anyway, even from another phone.
      void review.reload()
    } finally {
      writing.value = false
    }
  }

  return { review, writing, write }
}

async function findWritten(): Promise<DailyReview | null> {
  const review = await fetchReview()
  return review?.isWritten ? review : null
}
