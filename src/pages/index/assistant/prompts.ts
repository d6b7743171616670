import { aiApi } from '@/api/ai'
import { fieldsOf } from '@/api/fields'
import { findList } from '@/api/reply'

/** Questions to choose from, by topic. What the user taps is what he asks. */
export interface QuickPromptGroup {
  label: string
  prompts: string[]
}

export interface DefaultPromptItem {
  question: string
  icon: string
}

/** "" if the service has left out what it is about. */
function readPrompt(row: unknown): string {
  const field = fieldsOf(row)
  const content = field.line('content')
  return content && (field.line('title') || content)
}

export async function loadQuickPromptGroups(): Promise<QuickPromptGroup[] | undefined> {
  const groups = findList(await aiApi.getPromptGroups())?.map((row) => {
    const field = fieldsOf(row)
    return { label: field.line('group_name'), prompts: field.list('prompts').map(readPrompt).filter(Boolean) }
  })
  return groups?.filter(({ label, prompts }) => label && prompts.length)
}

export async function loadDefaultPromptItems(): Promise<DefaultPromptItem[] | undefined> {
  const items = findList(await aiApi.getDefaultPrompts({ limit: 5 }))?.map((row) => ({
    question: readPrompt(row),
    icon: fieldsOf(row).line('icon'),
  }))
  return items?.filter(({ question }) => question)
}
