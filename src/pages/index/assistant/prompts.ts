import { aiApi } from '@/api/ai'
import { fieldsOf } from '@/api/fields'
import { findList } from '@/api/reply'

/** A question to choose. Its label is short, and says less than what is asked. */
interface Prompt {
  label: string
  question: string
}

/** Questions to choose from, by topic. */
export interface QuickPromptGroup {
  label: string
  prompts: Prompt[]
}

export interface DefaultPromptItem extends Prompt {
  icon: string
}

function readPrompt(row: unknown): Prompt {
  const field = fieldsOf(row)
  const question = field.line('content')
  return { label: question && (field.line('title') || question), question }
}

export async function loadQuickPromptGroups(): Promise<QuickPromptGroup[] | undefined> {
  const groups = findList(await aiApi.getPromptGroups())?.map((row) => {
    const field = fieldsOf(row)
    const prompts = field.list('prompts').map(readPrompt)
    return { label: field.line('group_name'), prompts: prompts.filter(({ label }) => label) }
  })
  return groups?.filter(({ label, prompts }) => label && prompts.length)
}

export async function loadDefaultPromptItems(): Promise<DefaultPromptItem[] | undefined> {
  const items = findList(await aiApi.getDefaultPrompts({ limit: 5 }))?.map((row) => ({
    ...readPrompt(row),
    icon: fieldsOf(row).line('icon'),
  }))
  return items?.filter(({ label }) => label)
}
