import { storeForUser } from '@/account/userState'
import { switchTab } from '@/platform/pages'

/** Read once by the assistant, as soon as it shows with a signed-in user. */
export const LAUNCH_PROMPT = 'assistant_pending_launch_prompt'

/** Brings the assistant forward with a question of the user's; `about` travels with it. */
export function askAssistant(question: string, about: { source: string; [name: string]: unknown }): void {
  const prompt = question.trim()
  if (!prompt) return
  storeForUser(LAUNCH_PROMPT, { ...about, prompt, createdAt: Date.now() })
  void switchTab('/pages/index/assistant')
}

export interface Briefing {
  title: string
  summary: string
  content: string
  points: unknown[]
  briefingDate: string
}

/** Brings the assistant forward with a text that it begins with. */
export function showBriefing(briefing: Briefing): void {
  storeForUser(LAUNCH_PROMPT, { type: 'briefing', ...briefing })
  void switchTab('/pages/index/assistant')
}
