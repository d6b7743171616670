/*
 * Holds the draft of the feedback form and sends it as one text. The same composed string
 * identifies the attempt, is the body of the request and is what a lookup compares with feedback
 * that has already arrived.
 */
import { feedbackApi } from '@/api/feedback'
import { readList } from '@/api/reply'
import { $tr } from '@/locale'
import { formDraft } from '@/session/formDraft'
import { holds } from '@/session/holds'
import { sendOnce } from '@/session/sendOnce'

interface FeedbackForm {
  title: string
  contact: string
  content: string
}

export const feedbackDraft = formDraft(
  '/pages/mine/feedback',
  (): FeedbackForm => ({ title: '', contact: '', content: '' }),
  'mine_feedback_pages_text31',
)

/** The service takes a single text, in the user's own language. */
export function composeFeedbackContent(form: FeedbackForm): string {
  const [title, contact, content] = [form.title.trim(), form.contact.trim(), form.content.trim()]
  // An empty field short-circuits to "" before its label is added, and the filter then drops it,
  // so no blank line or bare label remains.
  return [
    title && $tr('mine_feedback_pages_text26', { title }),
    contact && $tr('mine_feedback_pages_text27', { contact }),
    content,
  ]
    .filter(Boolean)
    .join('\n')
}

export const sendFeedback = () =>
  feedbackDraft.send(async () => {
    const content = composeFeedbackContent(feedbackDraft.typed)
    await sendOnce<unknown>({
      what: ['feedback', content],
      send: () => feedbackApi.create({ content }),
      // Searches only the first 20 entries of the user's own feedback; null means that this
      // content isn't among them.
      find: async () => {
        const sent = readList(await feedbackApi.getMine({ page: 1, size: 20 }))
        return sent.find((row) => holds(row, { content })) ?? null
      },
    })
  })
