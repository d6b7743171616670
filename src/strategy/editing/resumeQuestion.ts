import type { ConfirmOptions } from '@/platform/dialogs'

/** What a strategy is asked about that was paused for an edit, once that is saved. */
export const RESUME_QUESTION = {
  title: 'strategy_edit_resume_ask_title',
  content: 'strategy_edit_resume_ask_content',
  confirmText: 'strategy_edit_resume_ask_confirm',
  cancelText: 'strategy_edit_resume_ask_cancel',
  steady: true,
} satisfies ConfirmOptions
