import { aiApi } from '@/api/ai'
import { fieldsOf } from '@/api/fields'
import { findList } from '@/api/reply'

/** Questions to choose from, by topic. */
export interface QuickPromptGroup {
  label: string
  /** The questions that are sent. */
  options: string[]
}

export interface DefaultPromptItem {
  label: string
  icon: string
}

export async function loadQuickPromptGroups(): Promise<QuickPromptGroup[] | undefined> {
  const groups = findList(await aiApi.getPromptGroups())?.map((row) => {
    const field = fieldsOf(row)
    const options = field.list('prompts').map((prompt) => fieldsOf(prompt))
    return {
      label: field.line('group_name'),
      options: options
        .filter((it) => it.line('content'))
        .map((it) => it.line('title'))
        .filter(Boolean),
    }
  })
  return groups?.filter(({ label, options }) => label && options.length)
}

export async function loadDefaultPromptItems(): Promise<DefaultPromptItem[] | undefined> {
  const items = findList(await aiApi.getDefaultPrompts({ limit: 5 }))?.map((row) => {
    const field = fieldsOf(row)
    const content = field.line('content')
    return { label: content && (field.line('title') || content), icon: field.line('icon') }
  })
  return items?.filter(({ label }) => label)
}
