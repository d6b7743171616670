import { storeForUser } from '@/session/userState'
import { fieldsOf, readJson } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { switchTab } from '@/platform/pages'
import { storage } from '@/platform/storage'

/** The assistant takes it once, as soon as it shows to a signed-in user. */
const LAUNCH_PROMPT = 'assistant_pending_launch_prompt'

/** Opens the assistant with a question from the user. `about` goes along with it. */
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

/** Opens the assistant with a text that begins the chat. */
export function showBriefing(briefing: Briefing): void {
  storeForUser(LAUNCH_PROMPT, { type: 'briefing', ...briefing })
  void switchTab('/pages/index/assistant')
}

/** What another page has handed over: a question to ask or a text to show. */
export type Launch = { question: string } | { briefing: string }

export function readLaunchPrompt(): Launch | null {
  const stored = storage.get(LAUNCH_PROMPT)
  // A text that isn't JSON is the question itself.
  const given = readJson(stored) ?? stored
  const field = fieldsOf(given)
  if (field.line('type') === 'briefing') {
    const body = field.line('content', 'summary')
    const title = field.line('title')
    const date = field.line('briefing_date')
    const parts = [title && `## ${title}`, date && `> ${date}`, body]
    return body ? { briefing: parts.filter(Boolean).join('\n\n') } : null
  }
  const question = isPlainObject(given) ? field.line('prompt') : typeof given === 'string' ? given.trim() : ''
  return question ? { question } : null
}

export const forgetLaunchPrompt = () => storage.remove(LAUNCH_PROMPT)
