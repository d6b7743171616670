import { formDraft } from '@/session/formDraft'

/** The text stays until it has been sent. */
export const { typed } = formDraft('/pages/index/assistant', () => ({ text: '' }), '')
