import { toast } from './dialogs'

/** Copies a text to the clipboard and says so. Resolves with whether that worked. */
export async function copyText(text: string): Promise<boolean> {
  const isCopied = (await write(text)) || copySelected(text)
  if (isCopied) toast('mine_index_pages_copied')
  return isCopied
}

async function write(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return false
  }
}

/** The only way if the app is served without encryption, and in older web views. */
function copySelected(text: string): boolean {
  const field = document.createElement('textarea')
  field.value = text
  // Keeps the keyboard from opening.
  field.readOnly = true
  field.style.cssText = 'position: fixed; opacity: 0'
  document.body.append(field)
  field.select()
  try {
    return document.execCommand('copy')
  } catch {
    return false
  } finally {
    field.remove()
  }
}
