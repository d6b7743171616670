import { formDraft } from '@/session/formDraft'

/** What was typed stays until it has been sent. */
export const { typed } = formDraft('/pages/index/assistant', () => ({ text: '' }), '')
